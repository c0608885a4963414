/*
 * Draws the fields of a quotation and reports each change as a part of the form; it keeps no state
 * of its own. The line items and the payment schedule share one component for rows, which hands
 * back a whole new list at every change. Sums are taken from the typed text at each render, so the
 * totals and the colour of the schedule's sum follow the typing. The schedule appears only for
 * milestone-based terms, and its rows stay in the form when the terms change back.
 */
import type { ReactNode } from "react";
import { Choice } from "../../ui/fields/Choice";
import { SelectField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { fieldsOf } from "../../ui/fields/useEntry";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { formatMinorMoney } from "../../ui/formats/moneyText";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import type { ProjectMilestone } from "../workspace/books/corporateBookRecords";
import styles from "./quotation.module.css";
import {
  type LineItem,
  NEW_LINE,
  NEW_TRANCHE,
  PAYMENT_TERMS,
  type QuotationForm,
  quotationSums,
  type Tranche,
} from "./quotationForm";

interface QuotationFieldsProps {
  form: QuotationForm;
  /**
   * Takes only the members that changed; the rest of the form is left to the owner.
   */
  change: (changed: Partial<QuotationForm>) => void;
  /**
   * Must hold the currency in use, or the select would have no option for its value. The composer
   * adds the chosen and the automatic one to the House's list for that reason.
   */
  currencies: readonly string[];
  /** The currency for this member, unless the officer chooses another. */
  automatic: string;
  /**
   * May be empty, which leaves a tranche only the choice without a milestone.
   */
  milestones: readonly ProjectMilestone[];
}

interface RowsProps<Row> {
  legend: string;
  rows: readonly Row[];
  /**
   * Gets the complete new list, never a single row. The rows given are left unchanged.
   */
  onRows: (rows: readonly Row[]) => void;
  /**
   * Appended as it is by the add button. The same object may stand in the list several times,
   * which is harmless because a change replaces a row by a copy.
   */
  fresh: Row;
  addLabel: string;
  /** What a row is. */
  what: "line" | "tranche";
  children: (row: Row, change: (changed: Partial<Row>) => void, name: string) => ReactNode;
}

/** Rows of a kind, of which there is always one. */
function Rows<Row extends object>({ legend, rows, onRows, fresh, addLabel, what, children }: RowsProps<Row>) {
  // Removing a row takes the pressed button off the page, and the focus with it. The row count
  // lets the hook notice that; the fieldset has `tabIndex={-1}` so that it can receive the focus
  // without becoming a tab stop.
  const place = useFocusKept<HTMLFieldSetElement>(rows.length);
  return (
    <fieldset ref={place} tabIndex={-1} className={styles.rows}>
      <legend>{legend}</legend>
      {rows.map((row, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row has no other name than its place
        <div key={at} className={classNames(styles.row, styles[what])}>
          {children(
            row,
            (changed) => onRows(rows.map((each, place) => (place === at ? { ...each, ...changed } : each))),
            `${what} ${at + 1}`,
          )}
          {rows.length > 1 ? (
            <SignButton
              sign="close"
              label={`Remove ${what} ${at + 1}`}
              onClick={() => onRows(rows.filter((_, place) => place !== at))}
            />
          ) : null}
        </div>
      ))}
      <WordButton onClick={() => onRows([...rows, fresh])}>{addLabel}</WordButton>
    </fieldset>
  );
}

/** What a quotation holds. Every figure is the officer's. */
export function QuotationFields({ form, change, currencies, automatic, milestones }: QuotationFieldsProps) {
  // Binds a text member of the form by its name, so that typing in the field calls `change` with
  // that member alone.
  const field = fieldsOf(form, change);
  // The same rule as in the composer, which sends the quotation: both must agree, or the figures
  // would be shown in one currency and sent in another.
  const currency = form.currency || automatic;
  // Takes hundredths, as `quotationSums` gives them, not the typed amounts.
  const money = (amount: number) => formatMinorMoney(amount, currency);
  const { subtotal, tax, total, scheduled } = quotationSums(form);
  // Compares the currencies, not whether one was chosen. An officer who picks AED while AED is
  // automatic sees AUTO; if the automatic one then turns out to be CHF, the form still holds AED
  // and it counts as overridden. Resetting stores "", which follows the automatic one again.
  const isOverridden = currency !== automatic;
  // Shared by the amounts of lines, tranches and the tax. It is spread before a field's own props,
  // so the tax can replace the placeholder.
  const amount = { labelHidden: true, fils: true, currency, placeholder: "0.00" };

  return (
    <>
      <TextField label="QUOTE TITLE" {...field("title")} />
      <div className={styles.currency}>
        <SelectField
          label={`CURRENCY · ${isOverridden ? "OVERRIDDEN" : `AUTO (${automatic})`}`}
          options={currencies.map((code) => ({ value: code, label: code }))}
          value={currency}
          onChange={({ target }) => change({ currency: target.value })}
        />
        {isOverridden ? <WordButton onClick={() => change({ currency: "" })}>RESET TO {automatic}</WordButton> : null}
        <p>defaults to the client's location; override if they asked for another</p>
      </div>
      <Rows<LineItem>
        legend={`LINE ITEMS (${currency})`}
        rows={form.lines}
        onRows={(lines) => change({ lines })}
        fresh={NEW_LINE}
        addLabel="+ ADD LINE"
        what="line"
      >
        {(line, changeLine, name) => (
          <>
            <TextField
              label={`Description of ${name}`}
              labelHidden
              placeholder="Description"
              {...fieldsOf(line, changeLine)("description")}
            />
            <FigureField label={`Amount of ${name}`} {...amount} {...fieldsOf(line, changeLine)("amount")} />
          </>
        )}
      </Rows>
      <div className={classNames(styles.row, styles.line)}>
        <TextField label="Tax label" labelHidden placeholder="Tax label (e.g. VAT 5%)" {...field("taxLabel")} />
        <FigureField label="Tax" {...amount} placeholder="Tax 0.00" {...field("tax")} />
      </div>
      <p className={styles.sums}>
        <FactLine>{factLine([`SUBTOTAL ${money(subtotal)}`, `TAX ${money(tax)}`, `TOTAL ${money(total)}`])}</FactLine>
      </p>
      <div className={styles.terms}>
        <h3>PAYMENT TERMS</h3>
        <Choice
          label="Payment terms"
          choices={PAYMENT_TERMS}
          chosen={form.terms}
          onChoose={(terms) => change({ terms })}
          framed
        />
      </div>
      {form.terms === "milestone" ? (
        <>
          <Rows<Tranche>
            legend="SCHEDULE (must sum to the total)"
            rows={form.schedule}
            onRows={(schedule) => change({ schedule })}
            fresh={NEW_TRANCHE}
            addLabel="+ ADD TRANCHE"
            what="tranche"
          >
            {(tranche, changeTranche, name) => (
              <>
                <TextField
                  label={`Label of ${name}`}
                  labelHidden
                  placeholder="Label"
                  {...fieldsOf(tranche, changeTranche)("label")}
                />
                <SelectField
                  label={`Milestone of ${name}`}
                  labelHidden
                  options={[
                    { value: "", label: "— deposit / no milestone —" },
                    ...milestones.map(({ id, title }) => ({ value: id, label: title })),
                  ]}
                  {...fieldsOf(tranche, changeTranche)("milestoneId")}
                />
                <FigureField label={`Amount of ${name}`} {...amount} {...fieldsOf(tranche, changeTranche)("amount")} />
              </>
            )}
          </Rows>
          <p className={scheduled === total ? styles.valid : styles.open}>
            SCHEDULED {money(scheduled)} / TOTAL {money(total)}
          </p>
        </>
      ) : null}
    </>
  );
}

/*
 * Holds the shape of a quotation in writing, works out its sums and turns it into what the House
 * is sent. Amounts stay as typed text in the form and are parsed to hundredths whenever they are
 * needed, so the sums on the screen and in the request come from the same function.
 * `quotationBody` doesn't check the form: callers must look at `isValid` first.
 */
import { parseAedToMinor } from "../../ui/formats/moneyText";
import { sendToMember } from "./sendToMember";

export interface LineItem {
  description: string;
  /** As it is typed. */
  amount: string;
}

export interface Tranche {
  label: string;
  amount: string;
  /** "" for a deposit. */
  milestoneId: string;
}

/** A quotation while an officer writes it. */
export interface QuotationForm {
  title: string;
  /** The one that the officer has chosen; "" for the automatic one. */
  currency: string;
  lines: readonly LineItem[];
  taxLabel: string;
  tax: string;
  terms: "full_advance" | "milestone";
  schedule: readonly Tranche[];
}

/**
 * The ids are the values of `terms`. The first entry must stay the payment in advance, because
 * `quotationBody` takes its label for the single tranche.
 */
export const PAYMENT_TERMS = [
  { id: "full_advance", label: "Full payment in advance" },
  { id: "milestone", label: "Milestone-based" },
] as const;

export const NEW_LINE: LineItem = { description: "", amount: "" };
/**
 * Shared by all new rows, so a row must be replaced by a changed copy and never written to.
 */
export const NEW_TRANCHE: Tranche = { label: "", amount: "", milestoneId: "" };

/**
 * Starts with one line and one tranche, as the rows on the screen expect.
 */
export const newQuotation = (projectTitle: string): QuotationForm => ({
  title: projectTitle ? `${projectTitle} — quote` : "quote",
  currency: "",
  lines: [NEW_LINE],
  taxLabel: "",
  tax: "",
  terms: "full_advance",
  schedule: [{ ...NEW_TRANCHE, label: "Deposit" }],
});

/**
 * Adds hundredths, not the typed decimals: "1200.5" and "300" give 120,050 + 30,000 = 150,050.
 */
const sumOf = (rows: readonly { amount: string }[]) =>
  rows.reduce((sum, { amount }) => sum + parseAedToMinor(amount), 0);

/** What it comes to, in hundredths of its currency, and whether it can be sent. */
export function quotationSums({ lines, tax: typedTax, terms, schedule }: QuotationForm) {
  const subtotal = sumOf(lines);
  const tax = parseAedToMinor(typedTax);
  const total = subtotal + tax;
  // In advance, whatever is left in the schedule is ignored, and the comparison with the total
  // below holds by itself.
  const scheduled = terms === "full_advance" ? total : sumOf(schedule);
  const isPriced = (name: string, amount: string) => name.trim() !== "" && parseAedToMinor(amount) > 0;
  const isValid =
    lines.length > 0 &&
    lines.every(({ description, amount }) => isPriced(description, amount)) &&
    total > 0 &&
    scheduled === total &&
    (terms === "full_advance" || schedule.every(({ label, amount }) => isPriced(label, amount)));
  return { subtotal, tax, total, scheduled, isValid };
}

/** A quotation as the House takes it. */
export function quotationBody(form: QuotationForm, currency: string) {
  const { title, lines, taxLabel, terms, schedule } = form;
  const { tax, total } = quotationSums(form);
  // Members set to undefined are left out of the JSON, so an empty tax label or a tranche without
  // a milestone isn't sent as "".
  return {
    currency,
    title: title.trim() || "Project quote",
    line_items: lines.map(({ description, amount }) => ({
      description: description.trim(),
      amount_minor: parseAedToMinor(amount),
    })),
    tax_label: taxLabel.trim() || undefined,
    tax_minor: tax,
    terms,
    schedule:
      terms === "full_advance"
        ? [{ label: PAYMENT_TERMS[0].label, amount_minor: total }]
        : schedule.map(({ label, amount, milestoneId }) => ({
            label: label.trim(),
            amount_minor: parseAedToMinor(amount),
            milestone_id: milestoneId || undefined,
          })),
  };
}

/** Prices a project for its member; answers the quotation's id. */
export const sendProjectQuote = (projectId: string, form: QuotationForm, currency: string): Promise<string> =>
  sendToMember({
    kind: "quotes",
    path: `/corporate/projects/${encodeURIComponent(projectId)}/quotes`,
    body: quotationBody(form, currency),
    unconfirmed: "The House did not confirm the quotation, so it wasn't sent. Please try again.",
  });

/*
 * Draws the payment schedule of one property as a table and lets another milestone be added
 * through a form that opens above it. The rows come from `state.property`, and both saving and
 * marking as paid go through actions of `state`, whose `busy` flag locks the buttons meanwhile.
 * The typed text lives in the `milestone` entry handed in from outside; only whether the form is
 * open is kept here.
 */
import { useState } from "react";
import { NumberField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { whenReadable } from "../../ui/fields/isReadable";
import type { useEntry } from "../../ui/fields/useEntry";
import { formatPortfolioAed } from "../../ui/formats/moneyText";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { FigureTable } from "../../ui/tables/FigureTable";
import type { SpaMilestone } from "../book/managedPropertyRecords";
import styles from "./dossier.module.css";
import type { ManagedPropertyState } from "./useManagedProperty";

/**
 * Figures start as text because they are edited as text and become numbers only on saving. The
 * entry's type is derived from this object, so a key added here can be bound with `field` at once.
 */
export const NO_MILESTONE = {
  milestone_name: "",
  percentage_of_spa: "10",
  amount_aed: "",
  due_date: "",
  construction_trigger: "",
};

interface MilestonesTabProps {
  state: ManagedPropertyState;
  /** What is typed outlives the tab. */
  milestone: ReturnType<typeof useEntry<typeof NO_MILESTONE>>;
  /**
   * Handed on as the `after` of the action, so it runs once the request has succeeded and not when
   * it fails.
   */
  onSaved: () => void;
}

/**
 * The order must match the cells that `rowOf` returns.
 */
const COLUMNS = ["MILESTONE", "% SPA", "AMOUNT", "DUE DATE", "STATUS", "ACTION"];
/**
 * A status without an entry gives undefined, and the row then falls back to gold, as "upcoming"
 * does.
 */
const TONES: Readonly<Record<string, string | undefined>> = { paid: styles.green, overdue: styles.red };

function MilestoneForm({ state, milestone: { entry, field }, onSaved }: MilestonesTabProps) {
  // Empty or unreadable figures become 0: "10" is sent as 10, "" as 0. A blank trigger is sent as
  // undefined, not as an empty string.
  const save = () =>
    state.addSpaMilestone(
      {
        milestone_name: entry.milestone_name.trim(),
        percentage_of_spa: Number(entry.percentage_of_spa) || 0,
        amount_aed: Number(entry.amount_aed) || 0,
        due_date: entry.due_date,
        construction_trigger: entry.construction_trigger.trim() || undefined,
        status: "upcoming",
      },
      onSaved,
    );
  return (
    <form aria-label="Milestone" className={styles.form} onSubmit={whenReadable(save)}>
      <div className={styles.fields}>
        <TextField
          label="Milestone Name"
          placeholder="e.g. 50% Construction"
          required
          focusOnOpen
          autoComplete="off"
          {...field("milestone_name")}
        />
        <NumberField
          label="% of SPA"
          placeholder="e.g. 10"
          min={0}
          max={100}
          step="any"
          {...field("percentage_of_spa")}
        />
        <FigureField label="Amount (AED)" {...field("amount_aed")} />
        <TextField label="Due date" type="date" {...field("due_date")} />
        <TextField
          label="Construction Trigger"
          placeholder="e.g. Roof Slab Complete"
          autoComplete="off"
          {...field("construction_trigger")}
        />
      </div>
      <PortalButton small type="submit" disabled={state.busy}>
        Save Milestone
      </PortalButton>
    </form>
  );
}

/** What an off-plan home costs until it is handed over, step by step. */
export function MilestonesTab({ state, milestone, onSaved }: MilestonesTabProps) {
  // Starts closed each time the tab is mounted, while the typed text survives in `milestone`.
  const [isWriting, setWriting] = useState(false);
  // Elements carry keys because the cells are an array. A paid step yields null in the last place,
  // which keeps the row at six cells.
  const rowOf = (step: SpaMilestone) => [
    <span key="name" className={styles.step}>
      {step.milestone_name}
      {step.construction_trigger ? <small>{step.construction_trigger}</small> : null}
    </span>,
    `${step.percentage_of_spa}%`,
    formatPortfolioAed(step.amount_aed),
    step.due_date || "—",
    <span key="status" className={classNames(TONES[step.status] ?? styles.gold)}>
      {step.status.toUpperCase()}
    </span>,
    step.status === "paid" ? null : (
      <WordButton key="paid" disabled={state.busy} onClick={() => state.markMilestonePaid(step.id)}>
        Mark Paid
      </WordButton>
    ),
  ];
  // Cancel only hides the form; the typed text is still there when it is opened again. Until the
  // property has loaded, the table gets an empty list of rows.
  return (
    <Part
      title="SPA PAYMENT MILESTONE SCHEDULE"
      actions={
        <WordButton aria-expanded={isWriting} onClick={() => setWriting(!isWriting)}>
          {isWriting ? "Cancel" : "+ Add Milestone"}
        </WordButton>
      }
    >
      <p className={styles.note}>Track developer stage disbursements against DLD construction progress.</p>
      {isWriting ? (
        <MilestoneForm
          state={state}
          milestone={milestone}
          onSaved={() => {
            // Reached only after a successful save, so a failed one leaves the form open with its
            // text.
            setWriting(false);
            onSaved();
          }}
        />
      ) : null}
      <FigureTable label="Payment milestones" headings={COLUMNS} rows={(state.property?.milestones ?? []).map(rowOf)} />
    </Part>
  );
}

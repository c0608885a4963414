/*
 * Shows the next payment of an off-plan home in a card that is marked as unverified.
 */
import type { OffplanValuation } from "../../../chat/directives/offplanValuation";
import { Card } from "../../../ui/panels/Card";
import styles from "./UpcomingMilestone.module.css";

interface UpcomingMilestoneProps {
  /**
   * Callers have to check for a missing milestone first, as null isn't accepted here.
   */
  milestone: NonNullable<OffplanValuation["next_milestone"]>;
}

/** The next payment for an off-plan home, as the conversation has it. */
export function UpcomingMilestone({ milestone: { name, due_date, amount_aed, escrow } }: UpcomingMilestoneProps) {
  // Only a null amount reads as unavailable: 0 is a figure and gives "AED 0". An empty due date
  // falls back to the construction notice.
  return (
    <Card title="Upcoming Milestone" state="Unverified chat details">
      <p className={styles.name}>{name}</p>
      <div className={styles.due}>
        <span>Due: {due_date || "Upon Construction Notice"}</span>
        <span className={styles.amount}>
          {amount_aed === null ? "Amount unavailable" : `AED ${amount_aed.toLocaleString()}`}
        </span>
      </div>
      {escrow ? <p className={styles.escrow}>Escrow Account: {escrow}</p> : null}
    </Card>
  );
}

import { AedValue } from "../../ui/primitives/AedValue";
import { StatusChip } from "../../ui/primitives/StatusChip";
import type { PrivateInvitation } from "./invitationRecords";
import styles from "./invitations.module.css";

/** What a home costs and how it is paid for, as far as the desk has released that. */
export function ReleasedTerms({ presentation: { price, payment_plan } }: Pick<PrivateInvitation, "presentation">) {
  return (
    <>
      {price === undefined ? null : (
        <div className={styles.line}>
          <AedValue v={price} size={16} />
          <StatusChip tone="dim">INDICATIVE</StatusChip>
        </div>
      )}
      {payment_plan ? (
        <p className={styles.plan}>
          <span>Payment plan</span> {payment_plan}
        </p>
      ) : null}
    </>
  );
}

import { portalLabel } from "../../shell/portalNames";
import { useFocusWhen } from "../../ui/focus/useFocusWhen";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import type { SeatChoice } from "../identity/identityRecords";
import styles from "./signIn.module.css";

interface DeskPickerProps {
  seats: readonly SeatChoice[];
  busy: boolean;
  onChoose: (seat: SeatChoice) => void;
}

/** Asks a member with several desks which one to enter. */
export function DeskPicker({ seats, busy, onChoose }: DeskPickerProps) {
  // Not the first desk: a second press of Enter would choose it unseen.
  const heading = useFocusWhen<HTMLHeadingElement>(true);
  return (
    <>
      <h2 ref={heading} tabIndex={-1} className={styles.heading}>
        Choose Authorised Desk
      </h2>
      <ul className={styles.desks}>
        {seats.map((seat) => (
          <li key={seat.account_id}>
            <button type="button" className={styles.desk} disabled={busy} onClick={() => onChoose(seat)}>
              <span className={styles.deskName}>{portalLabel(seat.portal)}</span>
              <span className={styles.seat}>
                {seat.org_name ? `${seat.org_name} · ` : ""}
                {seat.role}
              </span>
              <span className={styles.enter}>
                Enter <SignGlyph sign="arrowRight" size={10} />
              </span>
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}

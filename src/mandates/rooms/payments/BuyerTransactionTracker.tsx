/*
 * Shows a purchase's steps by pairing each name in TRACKER_STEPS with the state at the same index,
 * and adds a sentence below them when the room's status counts as on hold.
 */
import { type StepState, Steps } from "../../../ui/records/Steps";
import { ON_HOLD_ROOM_STATUSES, ROOM_STATUS_LABELS, TERMINAL_ROOM_STATUSES } from "../roomStatuses";
import styles from "./payments.module.css";
import { TRACKER_STEPS } from "./trackerStates";

/** Where a purchase stands on its way to completion. */
export function BuyerTransactionTracker({ status, states }: { status: string; states: readonly StepState[] }) {
  const onHold = ON_HOLD_ROOM_STATUSES.has(status);
  return (
    <>
      <Steps
        label="Your purchase, step by step"
        onHold={onHold}
        steps={TRACKER_STEPS.map((name, at) => {
          // Steps beyond the end of `states` count as upcoming.
          const state = states[at] ?? "upcoming";
          const number = at + 1;
          // An unfinished third step gets the mark 3 beside the name "3. House Acceptance", hence
          // `isMarkRepeated`.
          const mark = state === "done" ? "✓" : number;
          return { key: name, mark, isMarkRepeated: mark === number, name: `${number}. ${name}`, state };
        })}
      />
      {onHold ? (
        <p className={styles.hold}>
          This transaction is {ROOM_STATUS_LABELS.get(status) ?? status}
          {TERMINAL_ROOM_STATUSES.has(status) ? "" : " — progress is on hold"}.
        </p>
      ) : null}
    </>
  );
}

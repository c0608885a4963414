import { Fragment } from "react";
import { PENDING_PLACEHOLDER } from "./contractRecords";
import styles from "./contracts.module.css";

export const PendingMark = () => <strong className={styles.pending}>{PENDING_PLACEHOLDER}</strong>;

/** A text in which every detail that the House has yet to record stands out. */
export function PendingText({ children }: { children?: string | null }) {
  return children?.split(PENDING_PLACEHOLDER).map((piece, position) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces are told apart by their place alone
    <Fragment key={position}>
      {position > 0 ? <PendingMark /> : null}
      {piece}
    </Fragment>
  ));
}

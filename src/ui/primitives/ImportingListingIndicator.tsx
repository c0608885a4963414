import { classNames } from "../classNames";
import styles from "./ImportingListingIndicator.module.css";

interface ImportingListingIndicatorProps {
  label?: string;
  /** A second line. */
  detail?: string;
  compact?: boolean;
}

/** A listing is on its way into the House's inventory. */
export function ImportingListingIndicator({
  label = "Importing listing...",
  detail,
  compact = false,
}: ImportingListingIndicatorProps) {
  return (
    <div role="status" className={classNames(styles.indicator, compact && styles.compact)}>
      <span aria-hidden="true" className={styles.ring} />
      <span>{label}</span>
      <span aria-hidden="true" className={styles.dots}>
        <i />
        <i />
        <i />
      </span>
      {detail ? <small>{detail}</small> : null}
    </div>
  );
}

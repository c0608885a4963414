import { classNames } from "../styles/classNames";
import styles from "./ImportingListingIndicator.module.css";

interface ImportingListingIndicatorProps {
  label?: string;
  detail?: string;
  compact?: boolean;
}

/** Tells that a listing is on its way into the House. */
export function ImportingListingIndicator({
  label = "Importing listing...",
  detail,
  compact = false,
}: ImportingListingIndicatorProps) {
  return (
    <div role="status" className={classNames(styles.indicator, compact && styles.compact)}>
      <span aria-hidden="true" className={styles.ring} />
      <strong className={styles.label}>
        {label}
        <span aria-hidden="true" className={styles.dots}>
          <i />
          <i />
          <i />
        </span>
      </strong>
      {detail ? <span className={styles.detail}>{detail}</span> : null}
    </div>
  );
}

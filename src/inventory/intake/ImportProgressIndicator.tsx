import styles from "./intake.module.css";

interface ImportProgressIndicatorProps {
  label?: string;
  detail?: string;
}

/** Tells that a listing is being read and its pictures fetched. */
export function ImportProgressIndicator({
  label = "Importing listing & verifying photographs...",
  detail = "Extracting property particulars, checking provider access & staging media",
}: ImportProgressIndicatorProps) {
  return (
    <div role="status" className={styles.progress}>
      <span aria-hidden="true" className={styles.ring} />
      <strong>{label}</strong>
      {detail ? <span className={styles.detail}>{detail}</span> : null}
    </div>
  );
}

/*
 * Draws a status message from a label, an optional detail and a ring hidden from screen readers,
 * with the host's colours applied as inline style on the outer element.
 */
import { lookProperties } from "../../ui/styles/themeColours";
import styles from "./intake.module.css";

interface ImportProgressIndicatorProps {
  label?: string;
  /**
   * An empty string leaves the line out, while undefined brings the default words.
   */
  detail?: string;
  /** Its host's own colours. */
  theme?: Partial<Record<"gold" | "bone" | "mut", string>>;
}

/** Tells that a listing is being read and its pictures fetched. */
export function ImportProgressIndicator({
  label = "Importing listing & verifying photographs...",
  detail = "Extracting property particulars, checking provider access & staging media",
  theme = {},
}: ImportProgressIndicatorProps) {
  return (
    <div role="status" className={styles.progress} style={lookProperties(theme)}>
      <span aria-hidden="true" className={styles.ring} />
      <strong>{label}</strong>
      {detail ? <span className={styles.detail}>{detail}</span> : null}
    </div>
  );
}

/*
 * Renders a label, a value and an optional note as one dt and dd pair, which the caller must place
 * inside a dl.
 */
import { displayListingValue } from "./displayListingValue";
import styles from "./PropertyIntelligenceDossier.module.css";

interface IntelMetricCardProps {
  label: unknown;
  value: unknown;
  sub?: unknown;
  accent?: "gold" | "green" | "muted";
}

/** One figure of the evidence, with what it rests on. */
export function IntelMetricCard({ label, value, sub, accent }: IntelMetricCardProps) {
  // The empty fallback lets a missing note vanish, whereas a missing value shows a dash.
  const note = displayListingValue(sub, "");
  return (
    <div className={styles.metric}>
      <dt>{displayListingValue(label, "")}</dt>
      <dd data-accent={accent}>
        {displayListingValue(value)}
        {note ? <small>{note}</small> : null}
      </dd>
    </div>
  );
}

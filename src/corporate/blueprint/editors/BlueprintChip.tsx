import { SignButton } from "../../../ui/primitives/WordButton";
import styles from "./BlueprintChip.module.css";

/** A word or two in a frame, such as a service. */
export function BlueprintChip({ label, onRemove }: { label: string; onRemove?: () => void }) {
  return (
    <span className={styles.chip}>
      {label}
      {onRemove ? <SignButton sign="close" size={8} label={`Remove ${label}`} onClick={onRemove} /> : null}
    </span>
  );
}

/** Such words that are only read. */
export function LabelChips({ labels }: { labels: readonly string[] }) {
  return (
    <ul className={styles.chips}>
      {labels.map((label) => (
        <li key={label}>
          <BlueprintChip label={label} />
        </li>
      ))}
    </ul>
  );
}

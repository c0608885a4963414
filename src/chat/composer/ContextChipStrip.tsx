import { SignGlyph } from "../../ui/primitives/SignGlyph";
import styles from "./ContextChipStrip.module.css";
import { type ContextChip, contextBadge } from "./contextChips";

interface ContextChipStripProps {
  items: readonly ContextChip[];
  onRemove: (key: string) => void;
  onRetry?: (key: string) => void;
}

const STATES = { uploading: "UPLOADING…", error: "UPLOAD FAILED", ready: "" };

/** What the member attached to the next message. */
export function ContextChipStrip({ items, onRemove, onRetry }: ContextChipStripProps) {
  if (!items.length) return null;
  return (
    <ul className={styles.strip}>
      {items.map(({ key, kind, title, badge, status, error, file }) => (
        <li key={key} aria-label={`${badge || "CONTEXT"} ${title}`} className={styles.chip} data-status={status}>
          <span aria-live="polite" className={styles.tag}>
            {STATES[status] || badge || contextBadge(kind)}
          </span>
          <span className={styles.title} title={error || title}>
            {title}
          </span>
          {status === "error" && file && onRetry ? (
            <button
              type="button"
              className={styles.retry}
              aria-label={`Retry upload ${title}`}
              onClick={() => onRetry(key)}
            >
              RETRY
            </button>
          ) : null}
          <button type="button" className={styles.remove} aria-label={`Remove ${title}`} onClick={() => onRemove(key)}>
            <SignGlyph sign="close" size={10} />
          </button>
        </li>
      ))}
    </ul>
  );
}

import { ErrorStrip } from "../../ui/ErrorStrip";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import styles from "./sharing.module.css";

interface ChosenRecipientsProps {
  label: string;
  chosen: readonly { id: string; text: string }[];
  onRemove: (id: string) => void;
}

/** Who was chosen so far; a press on a name takes it back. */
export function ChosenRecipients({ label, chosen, onRemove }: ChosenRecipientsProps) {
  return (
    <div className={styles.chosen}>
      <SpacedLabel>{label}</SpacedLabel>
      {chosen.map(({ id, text }) => (
        <button key={id} type="button" title="Remove" className={styles.chip} onClick={() => onRemove(id)}>
          {text} <SignGlyph sign="close" size={9} />
        </button>
      ))}
    </div>
  );
}

interface RecipientRow {
  id: string;
  text: string;
  about: string;
  disabled?: boolean;
  chosen?: boolean;
  onChoose: () => void;
}

interface RecipientRowsProps {
  heading?: string;
  waiting?: string;
  error?: string;
  nothing?: string;
  rows: readonly RecipientRow[];
}

/** Whom the member may choose. */
export function RecipientRows({ heading, waiting, error, nothing, rows }: RecipientRowsProps) {
  return (
    <div className={styles.results}>
      {heading ? <SpacedLabel>{heading}</SpacedLabel> : null}
      <p role="status" className={styles.note}>
        {waiting || nothing}
      </p>
      <ErrorStrip>{error}</ErrorStrip>
      {rows.map(({ id, text, about, disabled, chosen, onChoose }) => (
        <button
          key={id}
          type="button"
          className={styles.row}
          disabled={disabled}
          aria-pressed={chosen}
          onClick={onChoose}
        >
          <span>{text}</span>
          <small>{about}</small>
        </button>
      ))}
    </div>
  );
}

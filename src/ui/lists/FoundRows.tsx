import { goOnNearby } from "../focus/goOnNearby";
import { ErrorStrip } from "../primitives/ErrorStrip";
import { SignGlyph, type SignName } from "../primitives/SignGlyph";
import { SpacedLabel } from "../primitives/SpacedLabel";
import styles from "./FoundRows.module.css";

interface FoundRow {
  id: string;
  /** Tells its kind at a glance. */
  sign?: SignName;
  text: string;
  /** A second word about it, at the row's end. */
  about: string;
  disabled?: boolean;
  chosen?: boolean;
  onChoose: () => void;
  "data-testid"?: string;
}

interface FoundRowsProps {
  heading?: string;
  waiting?: string;
  error?: string;
  /** Says that nothing was found, once that is known. */
  nothing?: string;
  rows: readonly FoundRow[];
}

/** What a search has found, to choose from. */
export function FoundRows({ heading, waiting, error, nothing, rows }: FoundRowsProps) {
  return (
    <div className={styles.results}>
      {heading ? <SpacedLabel>{heading}</SpacedLabel> : null}
      <p role="status" className={styles.note}>
        {waiting || nothing}
      </p>
      <ErrorStrip>{error}</ErrorStrip>
      {rows.map(({ id, sign, text, about, disabled, chosen, onChoose, "data-testid": testId }) => (
        <button
          key={id}
          data-testid={testId}
          type="button"
          className={styles.row}
          disabled={disabled}
          aria-pressed={chosen}
          onClick={(event) => {
            goOnNearby(event);
            onChoose();
          }}
        >
          <span>
            {sign ? <SignGlyph sign={sign} /> : null} {text}
          </span>
          <small>{about}</small>
        </button>
      ))}
    </div>
  );
}

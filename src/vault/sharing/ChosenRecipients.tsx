import { goOnNearby } from "../../ui/focus/goOnNearby";
import { SignGlyph, type SignName } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import styles from "./sharing.module.css";

interface ChosenRecipientsProps {
  label: string;
  chosen: readonly { id: string; text: string; sign?: SignName }[];
  onRemove: (id: string) => void;
}

/** Who was chosen so far; a press on a name takes it back. */
export function ChosenRecipients({ label, chosen, onRemove }: ChosenRecipientsProps) {
  return (
    <div className={styles.chosen}>
      <SpacedLabel>{label}</SpacedLabel>
      {chosen.map(({ id, text, sign }) => (
        <button
          key={id}
          type="button"
          title="Remove"
          className={styles.chip}
          onClick={(event) => {
            goOnNearby(event);
            onRemove(id);
          }}
        >
          {sign ? <SignGlyph sign={sign} /> : null} {text} <SignGlyph sign="close" size={9} />
        </button>
      ))}
    </div>
  );
}

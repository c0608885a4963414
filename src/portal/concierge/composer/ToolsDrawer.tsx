/*
 * Shows tiles and a row of export words in a bottom sheet. It keeps no state: the caller supplies
 * every entry with its action, and each press runs through one wrapper that closes the sheet
 * before acting.
 */
import { Dialog } from "../../../ui/dialogs/Dialog";
import { SignGlyph, type SignName } from "../../../ui/primitives/SignGlyph";
import { WordButton } from "../../../ui/primitives/WordButton";
import styles from "./ToolsDrawer.module.css";

export interface DrawerTile {
  /**
   * Serves as the React key as well, so two tiles in one drawer must not share a label.
   */
  label: string;
  sign: SignName;
  onClick: () => void;
}

interface ToolsDrawerProps {
  tiles: readonly DrawerTile[];
  /** What can be done with the whole conversation. */
  exports: readonly { label: string; onClick: () => void }[];
  onClose: () => void;
}

/** On a phone, everything that a wide screen has around the composer. Each choice closes it first. */
export function ToolsDrawer({ tiles, exports, onClose }: ToolsDrawerProps) {
  // Returns the press handler for an action. The order matters where an action sets the same state
  // as `onClose`: the action runs last, so its change stands.
  const choose = (act: () => void) => () => {
    onClose();
    act();
  };
  return (
    <Dialog label="HOUSE TOOLS" placement="sheet" onClose={onClose}>
      <div className={styles.tiles}>
        {tiles.map(({ label, sign, onClick }) => (
          <button key={label} type="button" className={styles.tile} onClick={choose(onClick)}>
            <SignGlyph sign={sign} size={18} />
            {label}
          </button>
        ))}
      </div>
      <div className={styles.exports}>
        {exports.map(({ label, onClick }) => (
          <WordButton key={label} onClick={choose(onClick)}>
            {label}
          </WordButton>
        ))}
      </div>
    </Dialog>
  );
}

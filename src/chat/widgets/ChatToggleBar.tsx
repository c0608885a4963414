/*
 * Draws a row of word buttons from plain data, with an optional note after them. It keeps no
 * state: the caller owns which toggles are active and passes new items after a click. Title, or
 * else label, is also the React key, so it must be unique within one bar.
 */
import type { SignName } from "../../ui/primitives/SignGlyph";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import styles from "./ChatToggleBar.module.css";

export interface ChatToggle {
  label: string;
  onClick: () => void;
  sign?: SignName;
  /** Told on hovering; the label unless given. */
  title?: string;
  /**
   * Becomes aria-pressed; left undefined, the attribute is absent and the button isn't announced
   * as a toggle.
   */
  active?: boolean;
}

interface ChatToggleBarProps {
  items: readonly ChatToggle[];
  /** A word after the buttons. */
  note?: string;
  align?: "left" | "right";
}

/** The row of buttons under the composer. */
export function ChatToggleBar({ items, note, align = "left" }: ChatToggleBarProps) {
  return (
    <div className={classNames(styles.bar, align === "right" && styles.right)}>
      {items.map(({ label, title, active, sign, onClick }) => (
        <WordButton
          key={title || label}
          quiet
          sign={sign}
          title={title || label}
          aria-pressed={active}
          className={styles.toggle}
          onClick={onClick}
        >
          {label}
        </WordButton>
      ))}
      {note ? <span className={styles.note}>{note}</span> : null}
    </div>
  );
}

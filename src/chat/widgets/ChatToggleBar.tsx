import { classNames } from "../../ui/classNames";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./ChatToggleBar.module.css";

interface ChatToggle {
  label: string;
  onClick: () => void;
  /** Told on hovering; the label unless given. */
  title?: string;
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
      {items.map(({ label, title, active, onClick }) => (
        <PortalButton
          key={label}
          small
          title={title || label}
          aria-pressed={active}
          className={styles.toggle}
          onClick={onClick}
        >
          {label}
        </PortalButton>
      ))}
      {note ? <span className={styles.note}>{note}</span> : null}
    </div>
  );
}

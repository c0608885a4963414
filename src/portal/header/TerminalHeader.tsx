/*
 * Renders the terminal's top line purely from its props and keeps no state of its own. The
 * conversations button is drawn just when `onHistory` is given. The member's name and seat appear
 * twice, in the line and again at the head of the menu. Opening the menu is left to the browser's
 * popover mechanism, so there is no click handler or open flag to keep in step.
 */
import { useId } from "react";
import { Menu, MenuItem } from "../../ui/Menu";
import { BrandWordmark } from "../../ui/primitives/BrandWordmark";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import styles from "./TerminalHeader.module.css";

interface TerminalHeaderProps {
  member: string;
  /** The seat, in a few words. */
  seat: string;
  /** Opens the conversations, where there are any. */
  onHistory?: () => void;
  /**
   * The label is also the React key of its entry, so labels have to differ within one menu.
   */
  menu: readonly { label: string; onChoose: () => void }[];
}

function MemberName({ member, seat }: Pick<TerminalHeaderProps, "member" | "seat">) {
  return (
    <div className={styles.member}>
      <span>{member}</span>
      <small>{seat}</small>
    </div>
  );
}

/** The terminal's top line: the House's name, the conversations, and the member's menu. */
export function TerminalHeader({ member, seat, onHistory, menu }: TerminalHeaderProps) {
  // Links the button's `popoverTarget` to the menu's `id`. Being generated, it stays unique even
  // if two headers are on one page.
  const menuId = useId();
  return (
    <header className={styles.top}>
      {onHistory ? (
        <button type="button" className={styles.icon} aria-label="Conversations" onClick={onHistory}>
          <SignGlyph sign="conversations" size={17} />
        </button>
      ) : null}
      <h1 className={styles.name}>
        <BrandWordmark size={15} />
      </h1>
      <div className={styles.right}>
        <MemberName member={member} seat={seat} />
        <button type="button" className={styles.icon} aria-label="Menu" popoverTarget={menuId}>
          <SignGlyph sign="menu" size={17} />
        </button>
        <Menu id={menuId} aria-label="Menu" className={styles.menu}>
          <MemberName member={member} seat={seat} />
          {menu.map(({ label, onChoose }) => (
            <MenuItem key={label} onChoose={onChoose}>
              {label}
            </MenuItem>
          ))}
        </Menu>
      </div>
    </header>
  );
}

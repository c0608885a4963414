import { type ReactNode, type RefObject, useId } from "react";
import { Menu, MenuItem } from "../../ui/dialogs/Menu";
import { SignButton } from "../../ui/primitives/WordButton";
import styles from "./HeaderMenu.module.css";

/** An entry of the header's menu. The owner's takes the place of the header's own with the same id. */
export interface HeaderMenuItem {
  id: string;
  label: string;
  onClick: () => void;
  disabled?: boolean;
  /** How much waits there. A view of its own may follow it, and draws nothing while it is 0. */
  count?: ReactNode;
}

/** Who is signed in. */
export interface HeaderMember {
  name: string;
  /** The seat, in a few words. */
  seat: string;
}

interface HeaderMenuProps {
  ref: RefObject<HTMLDivElement | null>;
  member?: HeaderMember;
  /** The terminal's own controls, where the header has no room for them. */
  slot?: ReactNode;
  items: readonly HeaderMenuItem[];
}

/** Everything of the header that has no place in its line. */
export function HeaderMenu({ ref, member, slot, items }: HeaderMenuProps) {
  const menuId = useId();
  return (
    <>
      <SignButton
        sign="dots"
        size={16}
        label="Workspace tools and export options"
        title="More workspace tools & actions"
        popoverTarget={menuId}
        aria-haspopup="menu"
        className={styles.trigger}
        data-testid="command-overflow-trigger"
      />
      <Menu
        ref={ref}
        id={menuId}
        aria-label="Workspace tools"
        className={styles.menu}
        data-testid="command-overflow-menu"
      >
        {member?.name ? (
          <div className={styles.member}>
            <span>{member.name}</span>
            <small>{member.seat}</small>
          </div>
        ) : null}
        {slot ? (
          // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: hears what its buttons do
          <div
            className={styles.slot}
            onClick={({ target }) => {
              if ((target as Element).closest("button")) ref.current?.hidePopover();
            }}
          >
            {slot}
          </div>
        ) : null}
        {items.map(({ id, label, onClick, disabled, count }) => (
          <MenuItem key={id} disabled={disabled} onChoose={onClick}>
            {label}
            {count ? <span className={styles.count}>{count}</span> : null}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}

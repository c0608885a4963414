import {
  type ComponentPropsWithRef,
  type KeyboardEvent,
  type ReactNode,
  type ToggleEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { moveFocusByArrows } from "../focus/focusKeys";
import { usePageSteps } from "../panels/usePageSteps";
import { classNames } from "../styles/classNames";
import styles from "./Menu.module.css";

interface MenuProps extends ComponentPropsWithRef<"div"> {
  id: string;
  "aria-label": string;
  "data-testid"?: string;
}

/** Some of a menu's controls have no room in a narrow window, and a hidden one takes no focus. */
const choicesIn = (menu: HTMLElement) =>
  Array.from(menu.querySelectorAll("button")).filter((button) => button.checkVisibility());

/**
 * Choices that a button opens by its `popoverTarget`: the arrow keys go round them; Tab, Escape and the browser's way back
 * close.
 */
export function Menu({ ref, className, ...menu }: MenuProps) {
  const element = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => element.current as HTMLDivElement, []);
  // In a hidden place, as new terms make the workspace one, Safari 26.0 never comes to an end with
  // "position-try-fallbacks". So that stands under `:popover-open`, and an open menu closes there.
  useLayoutEffect(() => () => element.current?.hidePopover(), []);
  const [isOpen, setOpen] = useState(false);
  usePageSteps(element, isOpen ? 1 : 0, () => element.current?.hidePopover());
  const onToggle = ({ newState, currentTarget }: ToggleEvent<HTMLElement>) => {
    if (newState === "open") choicesIn(currentTarget)[0]?.focus();
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === "Tab" || event.key === "Escape") {
      event.currentTarget.hidePopover();
      // The browser would close it too, but what lies behind would take the key for its own.
      if (event.key === "Escape") event.preventDefault();
    } else moveFocusByArrows(event, choicesIn(event.currentTarget));
  };
  return (
    <div
      {...menu}
      ref={element}
      popover="auto"
      role="menu"
      className={classNames(styles.menu, className)}
      // The browser tells of the toggle itself only once the menu has been seen.
      onBeforeToggle={({ newState }) => setOpen(newState === "open")}
      onToggle={onToggle}
      onKeyDown={onKeyDown}
    />
  );
}

interface MenuItemProps {
  onChoose?: () => void;
  /** The menu stays open behind what the choice leads to. */
  stays?: boolean;
  /** It can be read, but not chosen. */
  disabled?: boolean;
  children: ReactNode;
}

export function MenuItem({ onChoose, stays = false, disabled = false, children }: MenuItemProps) {
  return (
    <button
      type="button"
      role="menuitem"
      tabIndex={-1}
      aria-disabled={disabled || undefined}
      className={styles.item}
      onClick={({ currentTarget }) => {
        if (disabled) return;
        if (!stays) currentTarget.closest<HTMLElement>("[popover]")?.hidePopover();
        onChoose?.();
      }}
    >
      {children}
    </button>
  );
}

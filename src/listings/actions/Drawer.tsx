import type { ReactNode } from "react";
import { whenReadable } from "../../ui/fields/isReadable";
import { useIntoView } from "../../ui/focus/useIntoView";
import styles from "./ListingActionCenter.module.css";

interface DrawerProps {
  open: boolean;
  caption: ReactNode;
  onSubmit?: () => void;
  children: ReactNode;
}

/** What one of the actions asks for. It stays mounted, so that closing it loses no word. */
export function Drawer({ open, caption, onSubmit, children }: DrawerProps) {
  const form = useIntoView<HTMLFormElement>(open);
  return (
    <form
      ref={form}
      tabIndex={-1}
      hidden={!open}
      className={styles.drawer}
      noValidate
      onSubmit={whenReadable(() => onSubmit?.())}
    >
      <h3 className={styles.caption}>{caption}</h3>
      {children}
    </form>
  );
}

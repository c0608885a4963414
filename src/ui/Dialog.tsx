import { type MouseEvent, type ReactNode, type SyntheticEvent, useLayoutEffect, useRef } from "react";
import { classNames } from "./classNames";
import styles from "./Dialog.module.css";

/** Open notices that nothing may cover. */
const notices = new Set<HTMLDialogElement>();
/** What opens the dialogs that wait for a notice to go. */
const waiting = new Set<() => void>();

/**
 * Opens a dialog and returns what closes it. The browser lays what opens last on top, so a dialog that comes while a
 * notice is up waits for its end: to open the notice anew would take the focus and the caret from whoever types in it.
 */
function openInTurn(dialog: HTMLDialogElement, above: boolean): () => void {
  const open = () => {
    waiting.delete(open);
    dialog.showModal();
    // The browser goes to the first control, which may lie at the end of a long text.
    if (dialog.scrollTop > 0) {
      dialog.focus();
      dialog.scrollTop = 0;
    }
  };
  const covers = !above && [...notices].some((notice) => !notice.contains(dialog));
  if (covers) waiting.add(open);
  else open();
  if (above) notices.add(dialog);
  return () => {
    waiting.delete(open);
    notices.delete(dialog);
    dialog.close();
    if (above && notices.size === 0) for (const openNext of [...waiting]) openNext();
  };
}

interface DialogProps {
  /** The dialog's name for assistive technology. */
  label: string;
  /** Called by Escape and by a press beside the dialog. Without it the member must choose one of its buttons. */
  onClose?: () => void;
  role?: "dialog" | "alertdialog";
  /** "sheet" rises from the bottom edge, "left" lies below the header at the left one, "screen" covers the window. */
  placement?: "centre" | "sheet" | "left" | "screen";
  /** A notice that stays above everything: dialogs that mount later wait until it is gone. */
  above?: boolean;
  /** The widest it grows, in pixels. */
  width?: number;
  className?: string;
  children: ReactNode;
  "data-testid"?: string;
}

/** A modal dialog: keeps the focus inside, gives it back on closing, and lies above everything opened before it. */
export function Dialog({
  label,
  onClose,
  role = "dialog",
  placement = "centre",
  above = false,
  width = 480,
  className,
  children,
  "data-testid": testId,
}: DialogProps) {
  const element = useRef<HTMLDialogElement>(null);
  const pressedBeside = useRef(false);

  useLayoutEffect(() => {
    if (element.current?.isConnected) return openInTurn(element.current, above);
  }, [above]);

  const onCancel = (event: SyntheticEvent) => {
    event.preventDefault();
    onClose?.();
  };
  // Older browsers close a dialog on a second Escape whatever the page says; one that must stay opens again.
  const onClosed = (event: SyntheticEvent<HTMLDialogElement>) => {
    if (event.target !== element.current || !element.current.isConnected || element.current.open) return;
    element.current.showModal();
    onClose?.();
  };
  const isBeside = (event: MouseEvent) => event.target === element.current;

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape is the keyboard's way out
    <dialog
      ref={element}
      closedby={onClose ? undefined : "none"}
      role={role}
      aria-label={label}
      data-testid={testId}
      className={classNames(styles.dialog, styles[placement], className)}
      style={placement === "screen" ? undefined : { maxWidth: `min(${width}px, calc(100vw - 24px))` }}
      onCancel={onCancel}
      onClose={onClosed}
      onMouseDown={(event) => {
        pressedBeside.current = isBeside(event);
      }}
      onClick={(event) => {
        if (pressedBeside.current && isBeside(event)) onClose?.();
      }}
    >
      <div className={styles.panel}>{children}</div>
    </dialog>
  );
}

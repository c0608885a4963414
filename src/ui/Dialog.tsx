import { type MouseEvent, type ReactNode, type SyntheticEvent, useLayoutEffect, useRef } from "react";
import { classNames } from "./classNames";
import styles from "./Dialog.module.css";

interface DialogProps {
  /** The dialog's name for assistive technology. */
  label: string;
  /** Called by Escape and by a press beside the dialog. Without it the member must choose one of its buttons. */
  onClose?: () => void;
  role?: "dialog" | "alertdialog";
  /** "sheet" rises from the bottom edge, "left" lies below the header at the left one, "screen" covers the window. */
  placement?: "centre" | "sheet" | "left" | "screen";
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
  width = 480,
  className,
  children,
  "data-testid": testId,
}: DialogProps) {
  const element = useRef<HTMLDialogElement>(null);
  const pressedBeside = useRef(false);

  useLayoutEffect(() => {
    const dialog = element.current;
    if (!dialog?.isConnected) return;
    dialog.showModal();
    // The browser goes to the first control, which may lie at the end of a long text.
    if (dialog.scrollTop > 0) {
      dialog.focus();
      dialog.scrollTop = 0;
    }
    return () => dialog.close();
  }, []);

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

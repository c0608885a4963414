import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef } from "react";
import styles from "./ConfirmBox.module.css";
import { classNames } from "./classNames";
import { PortalButton } from "./primitives/PortalButton";

interface ConfirmBoxProps {
  /** The question. */
  children: ReactNode;
  confirmLabel: string;
  cancelLabel?: string;
  danger?: boolean;
  /** The answer is being carried out. */
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
  "data-testid"?: string;
}

/** Asks before something that can't be taken back, in its place: below the row or the head that it is about. */
export function ConfirmBox({
  children,
  confirmLabel,
  cancelLabel = "Cancel",
  danger = false,
  busy = false,
  onConfirm,
  onCancel,
  "data-testid": testId,
}: ConfirmBoxProps) {
  const question = useId();
  const box = useRef<HTMLDivElement>(null);
  const cancel = useRef<HTMLButtonElement>(null);

  useLayoutEffect(() => {
    const asked = box.current;
    const opener = document.activeElement;
    cancel.current?.focus();
    return () => {
      const isLeft = document.activeElement === document.body || asked?.contains(document.activeElement);
      if (isLeft && opener instanceof HTMLElement) opener.focus();
    };
  }, []);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return;
    // The dialog around it stays open.
    event.preventDefault();
    event.stopPropagation();
    if (!busy) onCancel();
  };

  return (
    <div
      ref={box}
      role="alertdialog"
      aria-labelledby={question}
      data-testid={testId}
      className={classNames(styles.box, danger && styles.danger)}
      onKeyDown={onKeyDown}
    >
      <div id={question} className={styles.question}>
        {children}
      </div>
      <div className={styles.choices}>
        <PortalButton ref={cancel} small disabled={busy} onClick={onCancel}>
          {cancelLabel}
        </PortalButton>
        <PortalButton small danger={danger} disabled={busy} onClick={onConfirm}>
          {confirmLabel}
        </PortalButton>
      </div>
    </div>
  );
}

import { type KeyboardEvent, type ReactNode, type Ref, useId, useLayoutEffect, useRef, useState } from "react";
import { TextField } from "../fields/Field";
import { isFocusLost } from "../focus/isFocusLost";
import { PortalButton } from "../primitives/PortalButton";
import { classNames } from "../styles/classNames";
import styles from "./ConfirmBox.module.css";

interface QuestionBoxProps {
  /** The question. */
  children: ReactNode;
  /** Its name for assistive technology, where the question itself isn't one. */
  label?: string;
  /** The buttons that answer it. The one that takes `first` changes nothing, and has the focus when the box opens. */
  choices: (first: Ref<HTMLButtonElement>) => ReactNode;
  /** What the member may write with the answer. */
  word?: { placeholder: string; value: string; onChange: (value: string) => void };
  danger?: boolean;
  /** The answer is being carried out. */
  busy?: boolean;
  onCancel: () => void;
  "data-testid"?: string;
}

/** The button that the member has pressed, drawn anew in the place where a question has stood for it. */
function sameButton(place: HTMLElement | null | undefined, pressed: Element): HTMLElement | undefined {
  const buttons = Array.from(place?.querySelectorAll("button") ?? []);
  return buttons.find((each) => each.textContent === pressed.textContent && each.ariaLabel === pressed.ariaLabel);
}

/** A question in the place that it is about; Escape takes it back. */
export function QuestionBox({
  children,
  label,
  choices,
  word,
  danger = false,
  busy = false,
  onCancel,
  "data-testid": testId,
}: QuestionBoxProps) {
  const question = useId();
  const box = useRef<HTMLDivElement>(null);
  const first = useRef<HTMLButtonElement>(null);

  // The question may take the place of the button that was pressed for it.
  const [opener] = useState(() => document.activeElement);

  useLayoutEffect(() => {
    const asked = box.current;
    const place = asked?.parentElement;
    first.current?.focus();
    return () => {
      const isLeft = document.activeElement === document.body || asked?.contains(document.activeElement);
      if (!isLeft || !(opener instanceof HTMLElement)) return;
      if (opener.isConnected) opener.focus();
      // The button is back only after the box has gone, or never, if the matter was settled meanwhile.
      else
        queueMicrotask(() => {
          if (!isFocusLost(place)) return;
          const button = sameButton(place, opener);
          if (button) button.focus();
          else place?.closest<HTMLElement>("[tabindex]")?.focus({ preventScroll: true });
        });
    };
  }, [opener]);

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
      aria-label={label}
      aria-labelledby={label ? undefined : question}
      data-testid={testId}
      className={classNames(styles.box, danger && styles.danger)}
      onKeyDown={onKeyDown}
    >
      <div id={question} className={styles.question}>
        {children}
      </div>
      {word ? (
        <div className={styles.word}>
          <TextField
            label={word.placeholder}
            labelHidden
            placeholder={word.placeholder}
            value={word.value}
            readOnly={busy}
            onChange={({ target }) => word.onChange(target.value)}
          />
        </div>
      ) : null}
      <div className={styles.choices}>{choices(first)}</div>
    </div>
  );
}

interface ConfirmBoxProps extends Omit<QuestionBoxProps, "label" | "choices"> {
  confirmLabel: string;
  cancelLabel?: string;
  onConfirm: () => void;
}

/** Asks before something that can't be taken back, in its place: below the row or the head that it is about. */
export function ConfirmBox({ confirmLabel, cancelLabel = "Cancel", onConfirm, ...question }: ConfirmBoxProps) {
  const { danger, busy, onCancel } = question;
  return (
    <QuestionBox
      {...question}
      choices={(cancel) => (
        <>
          <PortalButton ref={cancel} small disabled={busy} onClick={onCancel}>
            {cancelLabel}
          </PortalButton>
          <PortalButton
            small
            danger={danger}
            disabled={busy}
            // The box may have opened under the second half of a double press, which answers nothing.
            onClick={({ detail }) => {
              if (detail < 2) onConfirm();
            }}
          >
            {confirmLabel}
          </PortalButton>
        </>
      )}
    />
  );
}

import { type MouseEvent, type ReactNode, type SyntheticEvent, useLayoutEffect, useRef, useState } from "react";
import { UNREPEATABLE, UNREPEATABLE_ELEMENT } from "../../shell/startup/unrepeatable";
import { usePageSteps } from "../panels/usePageSteps";
import { DiamondGlyph } from "../primitives/DiamondGlyph";
import { SignButton } from "../primitives/WordButton";
import { classNames } from "../styles/classNames";
import { ConfirmBox } from "./ConfirmBox";
import styles from "./Dialog.module.css";
import { LINE_PLACE } from "./DialogLine";
import { isToBeOpen, openInTurn, showDialog } from "./openDialogs";

interface DialogProps {
  /** The dialog's name for assistive technology. */
  label: string;
  /** What its head says in place of the name; null for a view that brings a head and edges of its own. */
  title?: ReactNode;
  /** A small line above the title. */
  overline?: ReactNode;
  /** Stands in the head, before the way out. */
  tools?: ReactNode;
  /** Stays in sight below the head, however far the content is scrolled. */
  notice?: ReactNode;
  /** The content reaches the frame, as rows and pictures do. */
  flush?: boolean;
  /** Called by ✕, Escape, the browser's way back and a press beside the dialog. Without it the member must choose one of its buttons. */
  onClose?: () => void;
  closeLabel?: string;
  /** A press beside it doesn't close it. */
  holds?: boolean;
  /** Closing would lose what the member has typed, so they are asked first. */
  unsaved?: boolean;
  role?: "dialog" | "alertdialog";
  /** "sheet" rises from the bottom edge, "left" lies below the header, "right" has the window's height, "screen" covers it. */
  placement?: "centre" | "sheet" | "left" | "right" | "screen";
  /** A notice that stays above everything: dialogs that mount later wait until it is gone. */
  above?: boolean;
  /** The widest it grows, in pixels. */
  width?: number;
  className?: string;
  children: ReactNode;
  "data-testid"?: string;
}

const questions = {
  typed: {
    children: "What you have written here isn't saved.",
    cancelLabel: "Keep writing",
    confirmLabel: "Discard",
  },
  "shown once": {
    children: "What stands here is shown only once. Have you kept it?",
    cancelLabel: "Stay",
    confirmLabel: "Close",
  },
};

/** The dialog's own scroll bar isn't beside it. */
function isBeside({ target, currentTarget, clientX, clientY }: MouseEvent<HTMLDialogElement>): boolean {
  const { left, right, top, bottom } = currentTarget.getBoundingClientRect();
  return target === currentTarget && (clientX < left || clientX > right || clientY < top || clientY > bottom);
}

/** A modal dialog: keeps the focus inside, gives it back on closing, and lies above everything opened before it. */
export function Dialog({
  label,
  title = label,
  overline,
  tools,
  notice,
  flush = false,
  onClose,
  closeLabel = "Close",
  holds = false,
  unsaved = false,
  role = "dialog",
  placement = "centre",
  above = false,
  width = 480,
  className,
  children,
  "data-testid": testId,
}: DialogProps) {
  const element = useRef<HTMLDialogElement>(null);
  const head = useRef<HTMLDivElement>(null);
  const pressedBeside = useRef(false);
  const [asking, setAsking] = useState<"typed" | "shown once">();

  useLayoutEffect(() => {
    if (element.current?.isConnected) return openInTurn(element.current, head.current, above);
  }, [above]);

  const leave = () => {
    if (unsaved) setAsking("typed");
    else if (element.current?.querySelector(UNREPEATABLE_ELEMENT)) setAsking("shown once");
    else onClose?.();
  };
  usePageSteps(element, onClose ? 1 : 0, leave);
  const onCancel = (event: SyntheticEvent) => {
    // A file chooser in the dialog tells in the same way that nothing was chosen.
    if (event.target !== element.current) return;
    event.preventDefault();
    leave();
  };
  // Older browsers close a dialog on a second Escape whatever the page says; one that must stay opens again.
  const onClosed = (event: SyntheticEvent<HTMLDialogElement>) => {
    if (event.target !== element.current || !isToBeOpen(element.current) || element.current.open) return;
    showDialog(element.current, head.current);
    leave();
  };

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape is the keyboard's way out
    <dialog
      ref={element}
      closedby={onClose ? undefined : "none"}
      role={role}
      aria-label={label}
      data-testid={testId}
      {...(unsaved && UNREPEATABLE)}
      className={classNames(styles.dialog, styles[placement], className)}
      style={placement === "screen" ? undefined : { maxWidth: `min(${width}px, calc(100vw - var(--beside)))` }}
      onCancel={onCancel}
      onClose={onClosed}
      onMouseDown={(event) => {
        pressedBeside.current = isBeside(event);
        // The field being written in keeps the focus.
        if (pressedBeside.current) event.preventDefault();
      }}
      onClick={(event) => {
        if (!holds && pressedBeside.current && isBeside(event)) leave();
      }}
    >
      <div className={styles.panel}>
        <div ref={head} className={styles.top}>
          <div {...{ [LINE_PLACE]: "" }} />
          {title === null ? null : (
            <div className={styles.head}>
              <div className={styles.naming}>
                {overline ? <p className={styles.overline}>{overline}</p> : null}
                <DiamondGlyph size={5} />
                <h2 className={styles.title}>{title}</h2>
              </div>
              {tools}
              {onClose ? <SignButton sign="close" label={closeLabel} onClick={leave} /> : null}
            </div>
          )}
          {asking === "shown once" || (asking && unsaved) ? (
            <ConfirmBox
              danger
              {...questions[asking]}
              onConfirm={() => onClose?.()}
              onCancel={() => setAsking(undefined)}
            />
          ) : null}
          {notice}
        </div>
        {title === null ? children : <div className={classNames(styles.body, flush && styles.flush)}>{children}</div>}
      </div>
    </dialog>
  );
}

/*
 * Draws a reminder with two states: a button that resumes the saved project, and the choices to
 * dismiss, discard or cancel. SavedBlueprintControl shortens the title and sets the key; Reminder
 * keeps in `asking` which state is shown, while useAction tells whether a deletion is running and
 * what came of it. Resuming and dismissing are passed on at once, but a deletion has to succeed
 * before the choices close. The reminder doesn't remove itself: that is up to whoever renders it.
 */
import { useEffect, useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { useAction } from "../../session/actions/useAction";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import styles from "./SavedBlueprintControl.module.css";

const LONGEST_TITLE = 24;

interface ReminderProps {
  onResume: () => void;
  /** Hides the reminder; the draft stays. */
  onDismiss: () => void;
  /** Deletes the draft, or fails with what the member reads. */
  onDiscard?: () => Promise<unknown>;
}

interface SavedBlueprintControlProps extends ReminderProps {
  title?: string;
  draftId?: string | null;
}

/** Reminds the member of a project that they have saved and not submitted. */
export function SavedBlueprintControl({ title, draftId = null, ...ways }: SavedBlueprintControlProps) {
  // An empty title counts as none. Trimming comes after the cut, which can fall just behind a word
  // and leave a space.
  const label = (title || "DRAFT").slice(0, LONGEST_TITLE).trimEnd().toUpperCase();
  // Another draft begins with its own reminder, whatever was asked about the last.
  return <Reminder key={`${draftId} ${title}`} label={label} {...ways} />;
}

function Reminder({ label, onResume, onDismiss, onDiscard }: ReminderProps & { label: string }) {
  const [asking, setAsking] = useState(false);
  const { run, busy: discarding, told } = useAction();
  const opener = useFocusKept<HTMLButtonElement>(asking);
  // `discarding` is part of the value because the buttons are disabled during a deletion, and one
  // that fails leaves the choices open.
  const first = useFocusKept<HTMLButtonElement>(`${asking} ${discarding}`);
  // While a deletion runs, Escape isn't listened for, just as CANCEL is disabled.
  const isOpen = asking && !discarding;
  useEffect(() => {
    if (!isOpen) return;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== "Escape") return;
      event.preventDefault();
      event.stopPropagation();
      setAsking(false);
    };
    // Listening on the window in the capture phase comes before the handlers of elements further
    // in. As the event is stopped there, one Escape closes these choices and not also what lies
    // around them. The removal needs the same `true`, or the listener would stay.
    window.addEventListener("keydown", onKeyDown, true);
    return () => window.removeEventListener("keydown", onKeyDown, true);
  }, [isOpen]);

  const discard = () =>
    run(async () => {
      // When this fails, the next line is skipped: the choices stay open for another try, with the
      // outcome beside them.
      await onDiscard?.();
      setAsking(false);
      return undefined;
    }, "Unable to discard draft.");
  const dismiss = () => {
    // Goes back to the first state, so that a reminder that stays mounted doesn't still show the
    // choices.
    setAsking(false);
    onDismiss();
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame
    <span
      role="group"
      aria-label={asking ? "Saved blueprint actions" : "Saved blueprint reminder"}
      className={styles.row}
    >
      {asking ? (
        <>
          <span className={styles.label}>{label}:</span>
          <WordButton
            ref={first}
            disabled={discarding}
            title="Hide this reminder for the current session (keeps saved draft in My projects)"
            onClick={dismiss}
          >
            DISMISS
          </WordButton>
          {onDiscard ? (
            <WordButton
              disabled={discarding}
              title="Permanently delete this unsubmitted blueprint draft"
              onClick={discard}
            >
              {discarding ? "DISCARDING…" : "DISCARD DRAFT"}
            </WordButton>
          ) : null}
          <WordButton quiet disabled={discarding} onClick={() => setAsking(false)}>
            CANCEL
          </WordButton>
          <Outcome told={told} />
        </>
      ) : (
        <>
          <WordButton onClick={onResume}>RESUME SAVED BLUEPRINT: {label}</WordButton>
          <SignButton
            ref={opener}
            sign="close"
            size={10}
            label="Dismiss or discard saved blueprint"
            title="Dismiss reminder or discard draft"
            onClick={() => setAsking(true)}
          />
        </>
      )}
    </span>
  );
}

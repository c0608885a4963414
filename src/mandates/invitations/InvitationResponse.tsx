/*
 * Shows where an invitation stands and, while it is pending, takes the client's answer to it. The
 * pane state picks one of three boxes or, when null, the row of buttons that open them. Each box
 * ends in the same answer function, which sends the request, tidies up on success and then has the
 * invitation read again through onAnswered. What is drawn afterwards follows from the status in
 * the fresh invitation, not from a local guess. One typed word, kept per invitation id, serves
 * both the question and the pass.
 */
import { type ReactNode, useId, useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { useAction } from "../../session/actions/useAction";
import { useKeptText } from "../../session/keptText/useKeptText";
import { ConfirmBox, QuestionBox } from "../../ui/dialogs/ConfirmBox";
import { SelectField, TextField } from "../../ui/fields/Field";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { isPending, PASS_REASONS, type PrivateInvitation, passNote } from "./invitationRecords";
import { answerInvitation, type InvitationAnswer } from "./invitationRequests";
import styles from "./invitations.module.css";

export type InvitationPane = "interest" | "info" | "pass";

/**
 * Statuses that get a fixed sentence. The pending ones, sent, viewed and information_requested,
 * have no entry here, because for them the choices are drawn instead.
 */
const STANDING: Readonly<Record<string, string>> = {
  stale: "This opportunity is being refreshed by the desk — responses reopen once it is reissued.",
  interested: "Your interest is on record. The private desk will contact you.",
  passed: "You passed on this invitation. The desk has been informed.",
  expired: "This invitation has expired.",
  revoked: "This invitation was withdrawn by the desk.",
};

interface InvitationResponseProps {
  invitation: PrivateInvitation;
  /** What the client has come to say. */
  initialPane?: InvitationPane;
  /** Reads the invitation again. */
  onAnswered: () => Promise<void>;
}

/** How an invitation stands, and the client's answer to it. */
export function InvitationResponse({ invitation, initialPane, onAnswered }: InvitationResponseProps) {
  const { id, status, interest_note } = invitation;
  // initialPane counts on the first render only. A later change of the prop would not move the
  // pane, so a caller that wants another pane must mount the component anew, as the panel does
  // with a key made of id and pane.
  const [pane, setPane] = useState<InvitationPane | null>(initialPane ?? null);
  const [reason, setReason] = useState("");
  // A look at the list, or at another invitation, costs nothing of it.
  const [word, setWord, clearWord] = useKeptText(`zq_invitation_word ${id}`);
  const { run, busy, told, clear } = useAction();
  // The text given here changes whenever the pane or the status does, for example from "null
  // viewed" to "pass viewed". The ref goes to the outer div, whose tabIndex of -1 lets a script
  // focus it without making it a tab stop.
  const response = useFocusKept<HTMLDivElement>(`${pane} ${status}`);
  const questionId = useId();

  // Every change of pane by hand goes through here, so that the outcome of an earlier attempt does
  // not linger beside a newly opened box. The word and the reason are left alone: going back and
  // opening again finds them as they were.
  const open = (next: InvitationPane | null) => {
    clear();
    setPane(next);
  };
  const answer = (given: InvitationAnswer) =>
    run(async () => {
      // The order matters: the lines after the await run only once the answer is accepted. A
      // refusal throws past them, so the box stays open with the typed word and reason, ready to
      // be sent again. The finally block runs either way, and the task ends only when the new
      // reading has.
      try {
        const note = await answerInvitation(id, given);
        setPane(null);
        clearWord();
        setReason("");
        return note;
      } finally {
        // Also after a refusal or a lost answer: the House knows how it stands.
        await onAnswered();
      }
    }, "The desk could not record the response just now.");

  const isInterested = status === "interested";
  // Right after interest is recorded, the note that came back takes the place of the fixed
  // sentence; that is why the outcome below then blanks its done text, or the note would appear
  // twice. Object.hasOwn keeps a status such as "toString" from finding an inherited member. A
  // status without a sentence gives false, and no paragraph is drawn.
  const standing = (isInterested && told.done) || (Object.hasOwn(STANDING, status) && STANDING[status]);
  let choices: ReactNode = null;
  // Pending is checked before the pane, so a pane left open vanishes as soon as a reading shows
  // that the invitation was, say, revoked.
  if (isPending(invitation)) {
    if (pane === "interest") {
      choices = (
        <ConfirmBox
          confirmLabel={busy ? "Recording…" : "Confirm — I'm interested"}
          cancelLabel="Go back"
          busy={busy}
          onConfirm={() => answer({ action: "interested", confirm: true })}
          onCancel={() => open(null)}
        >
          <strong>Before you confirm</strong>
          <p className={styles.said}>{interest_note}</p>
        </ConfirmBox>
      );
    } else if (pane === "info") {
      choices = (
        <QuestionBox
          label="Request information"
          busy={busy}
          onCancel={() => open(null)}
          choices={() => (
            <>
              <PortalButton small disabled={busy} onClick={() => open(null)}>
                Go back
              </PortalButton>
              <PortalButton small type="submit" form={questionId} disabled={busy || !word.trim()}>
                {busy ? "Sending…" : "Send request"}
              </PortalButton>
            </>
          )}
        >
          <form
            id={questionId}
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and load a page. The send
              // button stands outside the form and is tied to it by questionId, so the check for a
              // blank word is made here as well as on the button.
              event.preventDefault();
              if (word.trim()) answer({ action: "information_requested", note: word.trim() });
            }}
          >
            <TextField
              label="What would you like to know?"
              placeholder="Your question for the desk"
              focusOnOpen
              value={word}
              readOnly={busy}
              onChange={({ target }) => setWord(target.value)}
            />
          </form>
        </QuestionBox>
      );
    } else if (pane === "pass") {
      // The word is the same kept text as the question, so a question begun but not sent appears
      // here too. With no reason and a blank word the note is "", and the spread then leaves the
      // member out of the answer altogether.
      const note = passNote(reason, word);
      choices = (
        <ConfirmBox
          danger
          confirmLabel={busy ? "Recording…" : "Confirm pass"}
          cancelLabel="Keep it open"
          busy={busy}
          word={{ placeholder: "A word to the desk, if you wish", value: word, onChange: setWord }}
          onConfirm={() => answer({ action: "passed", ...(note && { note }) })}
          onCancel={() => open(null)}
        >
          <SelectField
            label="Reason (optional)"
            options={PASS_REASONS}
            value={reason}
            disabled={busy}
            onChange={({ target }) => setReason(target.value)}
          />
        </ConfirmBox>
      );
    } else {
      // A request already with the desk closes only the second request; interest and pass stay
      // open, since information_requested still counts as pending.
      const isAsked = status === "information_requested";
      choices = (
        <>
          <div className={styles.answers}>
            <PortalButton primary disabled={busy} onClick={() => open("interest")}>
              I'm interested
            </PortalButton>
            <PortalButton disabled={busy || isAsked} onClick={() => open("info")}>
              Request information
            </PortalButton>
            <PortalButton danger disabled={busy} onClick={() => open("pass")}>
              Pass
            </PortalButton>
          </div>
          {isAsked ? (
            <p className={styles.note}>
              Your information request is with the desk. You may still record interest or pass at any time.
            </p>
          ) : null}
        </>
      );
    }
  }
  return (
    <div ref={response} tabIndex={-1} className={styles.response}>
      {standing ? (
        <p className={status === "stale" ? styles.waiting : styles.said} role="status">
          {standing}
        </p>
      ) : null}
      {choices}
      <Outcome told={isInterested && told.done ? { ...told, done: "" } : told} />
    </div>
  );
}

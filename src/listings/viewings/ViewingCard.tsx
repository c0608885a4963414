/*
 * Draws one viewing request with its status, its times and the actions open to the member. The
 * status and the member's role decide which buttons appear. Proposing, rescheduling and cancelling
 * first open an editor, whose draft is held by the parent, so that changes go out through one
 * callback and come back as a prop. Confirming a proposed slot needs no editor and is sent at
 * once. In both cases the card hands the parent the kind of update, its body and the success
 * message, and then follows only the busy flag.
 */
import { useState } from "react";
import { TextField } from "../../ui/fields/Field";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { OpenCalendar } from "./OpenCalendar";
import styles from "./ViewingTracker.module.css";
import type { ViewingRequest, ViewingUpdate } from "./viewingRequests";
import { buildViewingWindow, formatViewingWindow, splitDubaiDateTime } from "./viewingTimes";

interface ViewingStatus {
  label: string;
  tone: string;
}

/**
 * Keyed by the status as the record holds it. A status missing here still gets a chip, made from
 * its own name.
 */
const STATUSES: Readonly<Record<string, ViewingStatus>> = {
  received: { label: "RECEIVED — PENDING HOUSE REVIEW", tone: "gold" },
  acknowledged: { label: "ACKNOWLEDGED — RECEIPT CONFIRMED (PENDING SLOT CONFIRMATION)", tone: "gold" },
  pending_confirmation: { label: "ALTERNATIVE SLOT PROPOSED", tone: "blue" },
  accepted: { label: "ACCEPTED — CONFIRMED IN CALENDAR", tone: "green" },
  rescheduled: { label: "RESCHEDULED — UPDATED IN CALENDAR", tone: "green" },
  cancelled: { label: "CANCELLED", tone: "red" },
  completed: { label: "COMPLETED", tone: "dim" },
};

const inWords = (value: string) => value.replaceAll("_", " ").toUpperCase();

/**
 * Only own keys count, so a name that every object inherits is not taken for a status. An unknown
 * "no_show" reads "NO SHOW" in gold.
 */
export const viewingStatusStyle = (status: string): ViewingStatus =>
  (Object.hasOwn(STATUSES, status) ? STATUSES[status] : undefined) ?? { label: inWords(status), tone: "gold" };

/** Whether this seat may accept the time that somebody else has put forward. */
function mayConfirm({ proposed_by_role: proposer }: ViewingRequest, role: string): boolean {
  // With no proposer on record, nobody is kept from confirming.
  if (!proposer) return true;
  // An agent may accept a time from anyone but an agent. Every other role may accept one only from
  // the house or an agent, so a proposal by any other role leaves it waiting.
  return role === "agent" ? proposer !== "agent" : proposer === "house" || proposer === "agent";
}

/**
 * "propose" is offered to agents on new requests, "reschedule" on confirmed viewings, and "cancel"
 * until the viewing is over.
 */
type EditMode = "propose" | "reschedule" | "cancel";
export interface ViewingEditDraft {
  /**
   * The viewing that the draft belongs to, needed because all cards share one draft.
   */
  id: string;
  mode: EditMode;
  day: string;
  time: string;
  /**
   * Doubles as the reason when the mode is "cancel".
   */
  note: string;
}

const SEND_LABELS: Readonly<Record<EditMode, string>> = {
  propose: "Send Slot",
  reschedule: "Confirm Reschedule",
  cancel: "Confirm Cancel",
};

/** What an editor sends to the House, and what the member reads once it has arrived. */
function updateOf({ mode, day, time, note: written }: ViewingEditDraft): [ViewingUpdate, object, string] {
  // A note of spaces alone becomes empty, and its member is then left out of the body instead of
  // being sent blank.
  const note = written.trim();
  // Returns before the window is built, since a cancellation has no date or time to read.
  if (mode === "cancel") return ["cancel", note ? { reason: note } : {}, "Viewing cancelled."];
  const { start, end } = buildViewingWindow(day, time);
  const proposed = { proposed_start_at: start, proposed_end_at: end, ...(note && { note }) };
  if (mode === "propose") return ["propose-slot", proposed, "Alternative slot proposed."];
  // A reschedule sends the same start and end as both confirmed and proposed times; the note comes
  // along with the proposed part.
  const confirmed = { confirmed_start_at: start, confirmed_end_at: end, ...proposed };
  return ["reschedule", confirmed, "Viewing rescheduled and updated in Calendar."];
}

interface ViewingCardProps {
  viewing: ViewingRequest;
  /**
   * Only "agent" is told apart by name; all other roles are treated alike.
   */
  role: string;
  /** The one open editor of all viewings, when it is this one's. */
  draft: ViewingEditDraft | null;
  /**
   * Null closes the editor.
   */
  onDraft: (draft: ViewingEditDraft | null) => void;
  /** An update of some viewing is under way. */
  busy: boolean;
  /**
   * Gives nothing back, so the card does not learn here whether the update succeeded.
   */
  onUpdate: (viewing: ViewingRequest, update: ViewingUpdate, body: object, success: string) => void;
}

/** One request for a viewing: how it stands, and what the member can do about it. */
export function ViewingCard({ viewing, role, draft, onDraft, busy, onUpdate }: ViewingCardProps) {
  const { id, status, proposed_start_at, requested_start_at, confirmed_start_at } = viewing;
  /** Which button is at work. */
  const [pressed, setPressed] = useState("");
  // The three groups below leave out "pending_confirmation", which is tested by itself, and any
  // unknown status. An unknown one is left with the Cancel button alone.
  const isNew = status === "received" || status === "acknowledged";
  const isConfirmed = status === "accepted" || status === "rescheduled";
  const isOver = status === "cancelled" || status === "completed";
  const { label, tone } = viewingStatusStyle(status);

  // Pressing the button of the open mode closes the editor. Another mode replaces the draft, and a
  // note already typed is lost. The start time passed in fills the date and time; cancelling
  // passes none.
  const toggle = (mode: EditMode, from?: string) =>
    onDraft(draft?.mode === mode ? null : { id, mode, ...splitDubaiDateTime(from), note: "" });
  // The name is noted before the parent is called, so that the pressed button can change its
  // wording as soon as busy turns true.
  const update = (name: string, kind: ViewingUpdate, body: object, success: string) => {
    setPressed(name);
    onUpdate(viewing, kind, body, success);
  };
  // Both are needed: busy may stem from another viewing, and the pressed name is not cleared when
  // an update ends.
  const isAtWork = (name: string) => busy && pressed === name;

  return (
    <li className={styles.viewing}>
      <div className={styles.head}>
        <StatusChip tone={tone}>{label}</StatusChip>
        <span className={styles.label}>
          <FactLine>{factLine([inWords(viewing.viewing_format), id])}</FactLine>
        </span>
        {viewing.appointment_id ? <span className={styles.label}>CALENDAR {viewing.appointment_id}</span> : null}
      </div>
      <dl className={styles.times}>
        {confirmed_start_at ? (
          <div>
            <dt>CONFIRMED WINDOW: </dt>
            <dd>
              {formatViewingWindow(confirmed_start_at, viewing.confirmed_end_at)}
              {viewing.location ? ` · ${viewing.location}` : ""}
            </dd>
          </div>
        ) : null}
        {proposed_start_at && status === "pending_confirmation" ? (
          <div>
            <dt>PROPOSED WINDOW: </dt>
            <dd>{formatViewingWindow(proposed_start_at, viewing.proposed_end_at)}</dd>
          </div>
        ) : null}
        <div>
          <dt>REQUESTED: </dt>
          <dd>{formatViewingWindow(requested_start_at, viewing.requested_end_at)}</dd>
        </div>
        {viewing.house_note ? (
          <div>
            <dt>House note: </dt>
            <dd>{viewing.house_note}</dd>
          </div>
        ) : null}
        {status === "cancelled" && viewing.cancel_reason ? (
          <div>
            <dt>Reason: </dt>
            <dd>{viewing.cancel_reason}</dd>
          </div>
        ) : null}
      </dl>
      <div className={styles.acts}>
        {status !== "pending_confirmation" ? null : mayConfirm(viewing, role) ? (
          <WordButton
            disabled={busy}
            onClick={() =>
              update("confirm", "confirm-slot", {}, "Proposed slot confirmed — appointment added to your Calendar.")
            }
          >
            {isAtWork("confirm") ? "Confirming…" : "Confirm Proposed Slot"}
          </WordButton>
        ) : (
          <span className={styles.label}>AWAITING COUNTERPARTY CONFIRMATION</span>
        )}
        {isNew && role === "agent" ? (
          <WordButton
            disabled={busy}
            aria-expanded={draft?.mode === "propose"}
            onClick={() => toggle("propose", proposed_start_at ?? requested_start_at)}
          >
            Propose Slot
          </WordButton>
        ) : null}
        {isConfirmed ? (
          <>
            <OpenCalendar />
            <WordButton
              disabled={busy}
              aria-expanded={draft?.mode === "reschedule"}
              onClick={() => toggle("reschedule", confirmed_start_at ?? proposed_start_at ?? requested_start_at)}
            >
              Reschedule
            </WordButton>
          </>
        ) : null}
        {isOver ? null : (
          <WordButton quiet disabled={busy} aria-expanded={draft?.mode === "cancel"} onClick={() => toggle("cancel")}>
            Cancel
          </WordButton>
        )}
      </div>
      {draft ? (
        <form
          className={styles.editor}
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // No second update starts while one is running. The three results of updateOf fill the
            // remaining parameters by position, so their order must match: kind, body, message.
            if (!busy) update("send", ...updateOf(draft));
          }}
        >
          {draft.mode === "cancel" ? null : (
            <div className={styles.when}>
              <TextField
                label="New viewing date"
                type="date"
                required
                value={draft.day}
                onChange={(event) => onDraft({ ...draft, day: event.target.value })}
              />
              <TextField
                label="New viewing time"
                type="time"
                required
                value={draft.time}
                onChange={(event) => onDraft({ ...draft, time: event.target.value })}
              />
            </div>
          )}
          <TextField
            label="Viewing update note"
            labelHidden
            placeholder={
              draft.mode === "cancel" ? "Reason for cancellation (optional)…" : "Note for Zorv Qent (optional)…"
            }
            value={draft.note}
            onChange={(event) => onDraft({ ...draft, note: event.target.value })}
          />
          <div className={styles.acts}>
            <PortalButton small type="submit" disabled={busy} danger={draft.mode === "cancel"}>
              {isAtWork("send") ? "Updating…" : SEND_LABELS[draft.mode]}
            </PortalButton>
            <WordButton quiet onClick={() => onDraft(null)}>
              Dismiss
            </WordButton>
          </div>
        </form>
      ) : null}
    </li>
  );
}

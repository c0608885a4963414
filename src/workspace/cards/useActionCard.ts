/*
 * Keeps the state of one action card on screen: the values the member adds, and how far the chosen
 * action has got. The state starts from the card and then lives beside it; when the host passes
 * another card object, the two are reconciled during rendering. A choice either cancels, opens a
 * panel, sends a prompt or has the House execute the action, after which the host gets the
 * confirmed card and further panels may open. Notes and lead moves have requests of their own and
 * report through the same state.
 */
import { useState } from "react";
import { failureText } from "../../session/requests/replyFailure";
import { asRecord, asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import { addNote } from "../../vault/notes/noteRequests";
import {
  actionFailure,
  type CardAction,
  carryOut,
  isCancel,
  operationOf,
  panelsAfter,
  referenceIn,
  tellOfInventory,
} from "./cardActions";
import { askAccepted, confirmationTime } from "./cardExecution";
import { stripCardMarkers } from "./cardText";
import type { InlineCard, InlineCardStatus } from "./inlineCard";
import { fieldsOfCard, withFields } from "./normalizeInlineCard";

/**
 * Only the card is required. Without onSendPrompt, a compare_yield action is executed like an
 * ordinary one.
 */
export interface ActionCardHost {
  card: InlineCard;
  /** The member cancelled the card; the host takes it away. */
  onDismiss?: (card: InlineCard) => void;
  /** The House has done what the card proposed; gives the card as it stands by then. */
  onConfirm?: (card: InlineCard) => void;
  /** Sends a text as the member's next message. */
  onSendPrompt?: (text: string) => void;
}

interface CardState {
  status: InlineCardStatus;
  error: string;
  /** What was done, when, and what the House calls it. */
  done: string;
  doneAt: string;
  reference: string;
  targetDesk: string;
  /** What the member has added, by field. */
  added: Record<string, string>;
}

/**
 * Used for the first render only; later cards go through followCard. An audit_id is preferred as
 * the reference here, while followCard looks at entity_id and ref alone.
 */
const stateOf = (card: InlineCard): CardState => ({
  status: card.status,
  error: card.error ?? "",
  done: firstText(card, "action_taken"),
  doneAt: card.confirmed_at ?? "",
  reference: firstId(card, "audit_id", "entity_id", "ref"),
  targetDesk: card.target_desk ?? "",
  added: {},
});

/** The state after the host has changed the card. What the member added stays, unless the House now says otherwise. */
function followCard(state: CardState, card: InlineCard, before: InlineCard): CardState {
  const fields = fieldsOfCard(card);
  const known = fieldsOfCard(before);
  // A typed value gives way only to one that is both new and not blank. If the member typed a
  // budget and the host then changes just the brief, the budget stays; a new budget from the host
  // replaces it.
  const isReplaced = (name: string) => stripCardMarkers(fields[name]) !== "" && fields[name] !== known[name];
  const isNews = card.status !== before.status || card.error !== before.error;
  // Only a fresh outcome is taken over. A card that merely gets new fields, still pending, doesn't
  // undo a confirmation or an error that this hook has reached by itself.
  const isSettled = isNews && (card.status === "confirmed" || card.status === "error");
  return {
    ...state,
    added: Object.fromEntries(Object.entries(state.added).filter(([name]) => !isReplaced(name))),
    targetDesk: card.target_desk || state.targetDesk,
    reference: firstId(card, "entity_id", "ref") || state.reference,
    ...(isSettled && { status: card.status, error: card.error ?? "" }),
  };
}

const COMPARED = "Compare net yield and 5-year appreciation for";

/** One action card: what the member adds to it, and what becomes of the action they choose. */
export function useActionCard({ card, onDismiss, onConfirm, onSendPrompt }: ActionCardHost) {
  const [state, setState] = useState(() => stateOf(card));
  const [seen, setSeen] = useState(card);
  // Builds on the latest state, so changes made after an await don't bring back values from the
  // render in which the action began.
  const change = (changes: Partial<CardState>) => setState((now) => ({ ...now, ...changes }));
  // React renders again at once when state is set here, before anything outdated is shown. `seen`
  // has to be set too, or the condition would hold on every pass.
  if (seen !== card) {
    setSeen(card);
    setState(followCard(state, card, seen));
  }
  const fields: ReplyRecord = { ...fieldsOfCard(card), ...state.added };
  const title = stripCardMarkers(card.title);

  // Works with the fields of the render in which the action was chosen: what the member adds while
  // the request runs is neither sent nor handed to onConfirm.
  async function execute(action: CardAction): Promise<void> {
    change({ status: "processing", error: "" });
    try {
      const reply = await carryOut(card, action, fields);
      const reference = referenceIn(reply, card) || state.reference;
      const desk = firstText(reply, "target_desk") || firstText(asRecord(reply.record), "target_desk");
      const doneAt = confirmationTime();
      const targetDesk = desk || state.targetDesk;
      change({ status: "confirmed", done: action.label, doneAt, reference, targetDesk });
      // An empty reference spreads to nothing, so the card's own entity_id and ref survive.
      onConfirm?.({
        ...card,
        ...withFields(fields),
        status: "confirmed",
        action_taken: action.label,
        confirmed_at: doneAt,
        ...(reference && { entity_id: reference, ref: reference }),
      });
      const operation = operationOf(card, action);
      tellOfInventory(reply, card, operation);
      for (const request of panelsAfter(reply, card, { operation, fields, reference })) raise("zq:open-panel", request);
    } catch (failure) {
      change({ status: "error", error: failureText(failure, "Action could not be completed.") });
    }
  }

  // Leaves the state alone, so the card can still be acted on afterwards. The panel id and the
  // record each go out under two names.
  function openPanel(fallback: string): void {
    const id = asText(card.target_panel_id) || fallback;
    const record = firstId(card, "entity_id");
    raise("zq:open-panel", {
      id,
      panel_id: id,
      title: title || "Dossier",
      filters: asRecord(card.target_panel_filters),
      entity_id: record,
      focus_id: record,
      event_type: asText(card.event_type),
      entity_type: asText(card.entity_type),
      notif: card,
    });
  }

  return {
    state,
    fields,
    add: (name: string, text: string) => setState((now) => ({ ...now, added: { ...now.added, [name]: text } })),

    choose(action: CardAction): void {
      if (isCancel(action)) {
        change({ status: "cancelled", done: "Cancelled" });
        onDismiss?.(card);
      } else if (action.id === "open_dossier") openPanel("zqlistings");
      else if (action.id === "open_lead") openPanel("agent_clients");
      else if (action.id === "compare_yield" && onSendPrompt) {
        // With no title and an entity_id of 12, the prompt ends in "appreciation for 12."
        onSendPrompt(`${COMPARED} ${title || firstId(card, "entity_id") || "this property"}.`);
      } else void execute(action);
    },

    /** Keeps what came of a call as a note; a failed one leaves the card as it was. */
    async logNote(note: string): Promise<void> {
      change({ status: "processing", error: "" });
      try {
        const body = { title: asText(card.title) || "Follow-up Note", body: note };
        // The request is passed as a function, so nothing is sent until that is called.
        const reply = await addNote("/notes", body, () =>
          askAccepted("/notes", body, { otherwise: actionFailure("Could not save note.") }),
        );
        change({
          status: "confirmed",
          done: `Logged note: ${note}`,
          doneAt: confirmationTime(),
          reference: firstId(reply, "id") || firstId(card, "entity_id"),
        });
      } catch (failure) {
        change({ status: "pending_confirmation", error: failureText(failure, "Could not save note.") });
      }
    },

    /** Moves the card's lead on; answers whether the House did so. */
    async moveLead(stage: string): Promise<boolean> {
      // The card's own entity_id goes before a lead_id among the fields, which may be one that the
      // member added.
      const lead = firstId(card, "entity_id") || firstId(fields, "lead_id");
      change({ error: lead ? "" : "Lead reference is required." });
      if (!lead) return false;
      try {
        const body = { operation_id: "agent.lead.update_status", arguments: { lead_id: lead, status: stage } };
        await askAccepted("/ai/capabilities/execute", { ...body, confirmed: true }, { otherwise: actionFailure() });
        // The status isn't touched: moving a lead doesn't settle the card, and the caller goes by
        // the answer.
        return true;
      } catch (failure) {
        change({ error: failureText(failure, "Action could not be completed.") });
        return false;
      }
    },
  };
}

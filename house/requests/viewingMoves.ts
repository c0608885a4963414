/*
 * Moves a viewing from a wish to an agreed time, a cancellation or its end, with one table of
 * moves for the Desk and one for the member. Both work on the same records and share the lists of
 * statuses a move may start from. Their effects set times through proposeWindow and
 * confirmViewing, then keep the bell in step: a House proposal puts a card there, and confirming,
 * cancelling or a newer House proposal closes it. Pressing that card runs the member's own
 * confirm-slot. cancelViewingsOf goes round the tables and sets the status itself.
 */
import { formatViewingWindow } from "../../src/listings/viewings/viewingTimes";
import { asRecord, asText, firstText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Domain } from "../domain";
import type { Kept } from "../jsonRecords";
import { makeMove, movesOf } from "../moves";
import { type Notification, notifications, readNow, tell } from "../notifications/notifications";
import { Refusal } from "../refusal";
import { homeIn } from "../rooms/shownRoom";
import type { House } from "../sessions";
import type { Store } from "../store";
import { tellOfHome } from "./homeNews";
import { agreedWindow, confirmViewing, proposeWindow, readWindow, type Viewing, viewings } from "./viewings";

/** Its time has yet to be agreed on. */
export const unsettled: readonly Viewing["status"][] = ["received", "acknowledged", "pending_confirmation"];
/**
 * These have a confirmed time, so they can be moved or completed; a change of time leads back to
 * "rescheduled", from which it can be moved again.
 */
const settled: Viewing["status"][] = ["accepted", "rescheduled"];
/**
 * Leaves out "cancelled" and "completed", so neither can be cancelled afterwards.
 */
const open = [...unsettled, ...settled];

/**
 * Reads back the id that viewingProposal puts into the card; both must use the key viewing_id.
 */
const viewingIn = (card: Notification["action_card"]) => firstText(asRecord(card?.data), "viewing_id");

/** The bell offers to agree with the House's time. */
export const viewingProposal = ({ id }: Pick<Kept<Viewing>, "id">) => ({
  event_type: "viewing.proposed",
  action_required: true,
  action_card: { actions: [{ id: "confirm", label: "Confirm" }], data: { viewing_id: id } },
});

/** The bell no longer asks whether a proposed time suits. */
function closeProposals(store: Store, viewing: Kept<Viewing>, ending: Partial<Notification>): void {
  // A member may have several viewings, so the card's id decides which notices belong to this one.
  // Those already answered keep their answer.
  const asked = notifications
    .of(store, viewing)
    .filter(({ action_card, action_taken }) => !action_taken && viewingIn(action_card) === viewing.id);
  for (const { id } of asked) notifications.change(store, id, { ...readNow(), ...ending });
}

/** What was proposed doesn't hold any more, and nobody is asked about it. */
const dropProposals = (store: Store, viewing: Kept<Viewing>) =>
  closeProposals(store, viewing, { action_required: false, action_card: undefined });

/** Whoever confirms the time that was proposed last. */
function confirmProposed(store: Store, viewing: Kept<Viewing>): void {
  // Goes first because agreedWindow reads the time anew and refuses one that has passed meanwhile;
  // the bell's question then stays open. With nothing proposed, the time the member asked for is
  // taken.
  confirmViewing(store, viewing, agreedWindow(viewing));
  closeProposals(store, viewing, { action_taken: "confirm" });
}

/** Whoever cancels it. */
function cancelViewing(store: Store, viewing: Kept<Viewing>, reason: unknown): void {
  viewings.change(store, viewing.id, { cancel_reason: asText(reason).trim() });
  // Otherwise the bell would go on offering to confirm a cancelled viewing.
  dropProposals(store, viewing);
}

/** Nobody goes to see a home that can't be had any more, but for whoever has bought it. */
export function cancelViewingsOf(store: Store, ref: string, why: string, buyer?: string): void {
  for (const viewing of viewings.all(store)) {
    // Without a confirmed time this parses "" to NaN, and NaN < Date.now() is false, so a viewing
    // still being arranged counts as not past and is cancelled too.
    const isPast = Date.parse(viewing.confirmed_start_at ?? "") < Date.now();
    if (viewing.ref !== ref || viewing.account_id === buyer || !open.includes(viewing.status) || isPast) continue;
    // No move runs here, so the status has to be set by hand before the reason is kept.
    cancelViewing(store, viewings.change(store, viewing.id, { status: "cancelled" }), why);
    tell({ store }, viewing.account_id, {
      title: "Your viewing has been cancelled",
      body: `${homeIn(store, viewing)}: ${why}.`,
      event_type: "viewing.answered",
      category: "leads_viewings",
      // The home's own page may be gone.
      target_panel_id: "calendar",
    });
  }
}

/** Keeps the Desk's note and tells the member. */
function answer(
  house: House,
  viewing: Kept<Viewing>,
  title: string,
  given: ReplyRecord,
  more: Partial<Notification> = {},
): void {
  const house_note = asText(given.note).trim();
  // An empty note leaves the earlier house_note standing.
  if (house_note) viewings.change(house.store, viewing.id, { house_note });
  // What comes in more is spread last, so a body from namesTime replaces the plain note.
  tellOfHome(house, viewing, {
    title,
    body: house_note || `Viewing ${viewing.id} of ${viewing.ref}.`,
    event_type: "viewing.answered",
    category: "leads_viewings",
    ...more,
  });
}

/** Names a new time in the bell, where the member may agree with it at once. */
const namesTime = (start: string | undefined, end: string | undefined, { note }: ReplyRecord) => ({
  body: [formatViewingWindow(start, end), asText(note).trim()].filter(Boolean).join(" · "),
});

/** Keeps for the Desk what a member writes as they choose another time. */
const keepNote = (store: Store, { id }: Kept<Viewing>, { note }: ReplyRecord) =>
  viewings.change(store, id, { moving_note: asText(note).trim() });

export const viewingMoves = movesOf({
  path: "viewings",
  title: "Viewings",
  records: viewings,
  // Times that aren't set yet are shown to the Desk as "".
  entry: (viewing) => ({
    title: viewing.id,
    line: `${viewing.viewing_format} · ${viewing.ref}`,
    facts: {
      asked: viewing.requested_start_at,
      proposed: viewing.proposed_start_at ?? "",
      confirmed: viewing.confirmed_start_at ?? "",
      answer: viewing.rsvp_status ?? "",
      notes: viewing.notes,
      "as they moved it": viewing.moving_note ?? "",
    },
  }),
  moves: {
    acknowledge: {
      from: ["received"],
      to: "acknowledged",
      effect: (house, viewing, given) => answer(house, viewing, "The House has your wish for a viewing", given),
    },
    propose: {
      from: unsettled,
      to: "pending_confirmation",
      asks: { proposed_start_at: "Begins, in House time", note: "Note to the member" },
      effect: (house, viewing, given) => {
        // A time that can't be read or has passed is refused here, before the older proposal is
        // dropped.
        const { proposed_start_at, proposed_end_at } = proposeWindow(house.store, viewing, given, "house");
        // Has to come before answer: the new notice carries the same viewing id, so dropping
        // afterwards would take away the new question along with the old.
        dropProposals(house.store, viewing);
        answer(house, viewing, "The House proposes another time for your viewing", given, {
          ...viewingProposal(viewing),
          ...namesTime(proposed_start_at, proposed_end_at, given),
        });
      },
    },
    confirm: {
      from: unsettled,
      to: "accepted",
      effect: (house, viewing, given) => {
        // Nobody agrees with their own proposal. Where the member proposed last, or nothing was
        // proposed, the House may confirm.
        if (viewing.proposed_by_role === "house") throw new Refusal(409, "The member has yet to confirm your time.");
        confirmProposed(house.store, viewing);
        answer(house, viewing, "Your viewing is confirmed", given);
      },
    },
    reschedule: {
      from: settled,
      to: "rescheduled",
      asks: { confirmed_start_at: "Begins, in House time", note: "Note to the member" },
      effect: (house, viewing, given) => {
        // Without an end the viewing lasts an hour: a start of 16:00 ends at 17:00.
        const { start, end } = readWindow(given.confirmed_start_at, given.confirmed_end_at);
        // The "" takes back the member's earlier yes, as they haven't agreed to this time; left
        // out, it would default to "accepted".
        confirmViewing(house.store, viewing, { start, end }, "");
        answer(house, viewing, "Your viewing has been moved", given, namesTime(start, end, given));
      },
    },
    complete: {
      from: settled,
      to: "completed",
      effect: (house, viewing, given) => answer(house, viewing, "Your viewing has taken place", given),
    },
    cancel: {
      from: open,
      to: "cancelled",
      asks: { note: "Reason" },
      // The reason is kept as cancel_reason, not as house_note, which is why answer gets an empty
      // reply and the text goes in as body. Without a reason the body names the viewing and its
      // home.
      effect: (house, viewing, given) => {
        cancelViewing(house.store, viewing, given.note);
        const body = asText(given.note).trim();
        answer(house, viewing, "Your viewing has been cancelled", {}, body ? { body } : {});
      },
    },
  },
});

/** What a member does about a viewing of their own, as the Desk does with its moves. */
export const viewingSteps: Parameters<typeof makeMove<Viewing>>[1] = {
  records: viewings,
  moves: {
    "confirm-slot": {
      from: ["pending_confirmation"],
      to: "accepted",
      effect: ({ store }, viewing) => {
        // The status alone doesn't tell whose turn it is, since a member's own proposal is
        // "pending_confirmation" too.
        if (viewing.proposed_by_role !== "house") throw new Refusal(409, "The House has yet to confirm that time.");
        confirmProposed(store, viewing);
      },
    },
    "propose-slot": {
      from: unsettled,
      to: "pending_confirmation",
      effect: ({ store }, viewing, given) => {
        // Proposing as "client" turns the roles round: now the Desk's confirm goes through and
        // confirm-slot is refused.
        proposeWindow(store, viewing, given, "client");
        keepNote(store, viewing, given);
      },
    },
    reschedule: {
      from: settled,
      to: "rescheduled",
      effect: ({ store }, viewing, given) => {
        // The member chose this time, so the default answer "accepted" holds. It counts at once,
        // without the House confirming it.
        confirmViewing(store, viewing, readWindow(given.confirmed_start_at, given.confirmed_end_at));
        keepNote(store, viewing, given);
      },
    },
    cancel: {
      from: open,
      to: "cancelled",
      // Members send the reason as reason, the Desk as note.
      effect: ({ store }, viewing, { reason }) => cancelViewing(store, viewing, reason),
    },
  },
};

/**
 * The key must match the event_type in viewingProposal. The viewing comes from the notice's own
 * card.
 */
export const viewingAnswers: Domain["answers"] = {
  "viewing.proposed": (house, { action_card }) => makeMove(house, viewingSteps, viewingIn(action_card), "confirm-slot"),
};

/*
 * Lists what the Desk can do with a transaction room: each move names the statuses it may start
 * from, the words it asks for and its effect. The effects are wrapped in `told`, which runs the
 * effect first and then tells the client, so an effect that throws a `Refusal` tells nobody.
 * Asking for papers and judging them is worked out here, while terms, deposits and endings are
 * handed to their own modules. An effect receives the room as it stood before the move.
 */
import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { tellOfRoom, writeLetter } from "./letters";
import { complete, concludeRoom, stepTowards } from "./nextStep";
import { confirmDeposit, issuePayment, refuseReceipt } from "./payments";
import { type AskedPaper, moveRoom, type Room, type RoomStatus, rooms, statusLabelOf } from "./rooms";
import { homeIn } from "./shownRoom";
import { issueTerms, recallTerms, requestContract } from "./terms";

const beforeTerms: RoomStatus[] = ["pending_house_acceptance", "qualification", "under_offer"];
/**
 * "paused" is left out because `pause` starts from this list: pausing twice would overwrite the
 * remembered status in `paused_at` with "paused".
 */
const underway: RoomStatus[] = [
  ...beforeTerms,
  ...(["terms_issued", "terms_acknowledged", "signing", "signed"] as const),
  ...(["deposit_pending", "deposit_confirmed", "closing"] as const),
];
/**
 * Ended rooms, such as "completed", "declined" or "cancelled", are missing on purpose: the moves
 * that start from here don't apply to them.
 */
const open: RoomStatus[] = [...underway, "paused"];

const words = (given: ReplyRecord, name: string) => asText(given[name]).trim();

/** Judges the papers that the client has sent. */
function judgePapers({ store }: House, room: Kept<Room>, verdict: Partial<AskedPaper>): void {
  // Without this check a verdict on nothing would change no paper, yet the client would still be
  // told of one.
  if (!room.papers.some(({ state }) => state === "received")) throw new Refusal(409, "No paper waits to be read.");
  // The verdict falls on every received paper at once. Of one accepted, two received and one
  // requested, the two change and the others stay as they are.
  const papers = room.papers.map((paper) => (paper.state === "received" ? { ...paper, ...verdict } : paper));
  rooms.change(store, room.id, { papers });
}

type Effect = (house: House, room: Kept<Room>, given: ReplyRecord) => void;

/** A step of the Desk that its client hears of. */
const told =
  (title: string, effect: Effect, action_required = false): Effect =>
  (house, room, given) => {
    // Has to come first: a `Refusal` thrown here skips the lines below, so the client hears only
    // of steps that took place.
    effect(house, room, given);
    // The effect wrote to the store, while `room` still holds the old status; without reading
    // again the message would name the status before the move.
    const now = rooms.require(house.store, room.id);
    // The Desk's own note wins, then the label of a paper. Asking for “Bank letter” without a note
    // sends just that label; with neither, the home and its new status are named.
    const said = words(given, "note") || words(given, "label");
    tellOfRoom(house, room, title, said || `${homeIn(house.store, room)}: ${statusLabelOf(now)}`, { action_required });
  };

export const roomMoves = movesOf({
  path: "rooms",
  title: "Transaction rooms",
  records: rooms,
  // The number of entries in `terms` serves as the current version: two entries read "version 2",
  // and an empty list shows nothing.
  entry: (room) => ({
    title: `${room.id} · ${room.ref}`,
    line: statusLabelOf(room),
    facts: {
      papers: room.papers.map(({ label, state }) => `${label} (${state})`).join(", "),
      terms: room.terms.length > 0 ? `version ${room.terms.length}` : "",
    },
  }),
  moves: {
    next: {
      from: open,
      asks: { until: "As far as this status (none: one step)" },
      effect: told("Your transaction has moved on", ({ store }, { id }, given) =>
        stepTowards(store, id, words(given, "until").toLowerCase().replaceAll(" ", "_")),
      ),
    },
    write: {
      from: open,
      asks: { note: "A word to the client" },
      effect: told("The Desk has written to you", ({ store }, room, given) => {
        const body = words(given, "note");
        // Thrown inside the effect, so neither a letter nor a message about one goes out.
        if (!body) throw new Refusal(400, "Write what the client reads.");
        writeLetter(store, room, { author_kind: "desk", body });
      }),
    },
    ask_paper: {
      from: open,
      asks: { label: "The paper, such as “Source of funds letter”", category: "What it is for" },
      effect: told(
        "The Desk needs a document from you",
        ({ store }, room, given) => {
          const label = words(given, "label") || "Source of funds letter";
          // What was refused and is asked for again is the same paper.
          const refused = room.papers.find((each) => each.label === label && each.state === "rejected");
          // A new paper is numbered by the count: with two papers in the room the next ends in
          // "-D3". A refused paper that is replaced is put back in the same list, so the count
          // never falls here and no number comes twice.
          const id = refused?.id ?? `${room.id}-D${room.papers.length + 1}`;
          // Built anew rather than copied from the refused paper, so the old file and the note on
          // what was wrong with it don't carry over.
          const paper = { id, label, state: "requested" as const, category: words(given, "category") || "funding" };
          // Takes out the refused entry and appends the new one, so a paper asked for again moves
          // to the end. When nothing was refused, the filter keeps the whole list.
          const papers = [...room.papers.filter((each) => each !== refused), paper];
          rooms.change(store, room.id, { papers });
          // `takeLetter` looks for the kind "request": a file sent in reply to such a letter
          // counts as the answer to it.
          writeLetter(store, room, { author_kind: "desk", kind: "request", body: `Please send us: ${label}.` });
        },
        true,
      ),
    },
    accept_papers: {
      from: open,
      effect: told("Your documents are accepted", (house, room) => judgePapers(house, room, { state: "accepted" })),
    },
    refuse_papers: {
      from: open,
      asks: { note: "What is wrong with them" },
      effect: told(
        "Please send another document",
        (house, room, given) => judgePapers(house, room, { state: "rejected", client_note: words(given, "note") }),
        true,
      ),
    },
    issue_terms: {
      from: ["qualification", "under_offer", "terms_issued", "terms_acknowledged"],
      effect: told("Terms are ready for you", ({ store }, room) => void issueTerms(store, room), true),
    },
    recall_terms: {
      from: ["terms_issued", "terms_acknowledged", "signing"],
      effect: told("Your terms are being reissued", ({ store }, room) => recallTerms(store, room)),
    },
    request_signature: {
      from: ["under_offer", "terms_issued", "terms_acknowledged", "signing"],
      effect: told("Your contract is ready to be signed", ({ store }, room) => void requestContract(store, room), true),
    },
    issue_payment: {
      from: ["signed", "deposit_pending"],
      effect: told("Your deposit is due", ({ store }, room) => void issuePayment(store, room), true),
    },
    confirm_deposit: {
      from: ["deposit_pending"],
      effect: told("Your deposit is confirmed", ({ store }, room) => confirmDeposit(store, room)),
    },
    refuse_receipt: {
      from: ["deposit_pending"],
      asks: { note: "What is wrong with the receipt" },
      effect: told(
        "Your receipt was not accepted",
        ({ store }, room, given) => refuseReceipt(store, room, words(given, "note")),
        true,
      ),
    },
    complete: {
      from: ["deposit_confirmed", "closing"],
      effect: told("Your purchase is complete", ({ store }, room) => void complete(store, room)),
    },
    pause: {
      from: underway,
      effect: told("Your transaction is paused", ({ store }, room) => {
        // Remembers where the room stood, as its status itself becomes "paused".
        moveRoom(store, room, "paused", { paused_at: room.status });
      }),
    },
    decline: {
      from: open,
      asks: { note: "Note to the client" },
      effect: told("The House can't go on with this purchase", ({ store }, room, given) =>
        concludeRoom(store, room, "declined", words(given, "note")),
      ),
    },
  },
});

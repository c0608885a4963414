/*
 * Serves what clients read and do in their own rooms. The actions registered through `inRoom`
 * first require that the room is open and belongs to the seat, and then run inside one store
 * transaction. Messages take another way, because an upload must be awaited: `takeLetter` checks
 * the room before reading, before filing and again when it writes. Offers are kept as versions of
 * a room, and `makeOffer` sees to it that no more than one of them is open after a client has bid.
 */
import { asList, asNumber, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { readUploadForm } from "../files/uploadForm";
import { listingBehind } from "../homes/listings";
import type { Kept } from "../jsonRecords";
import { requireOwnClient } from "../ownClient";
import { Refusal } from "../refusal";
import { acceptOffer, addVersion, isOpen, type Offer, offers, versionsOf } from "../requests/offers";
import { givenFigure, readOfferTerms } from "../requests/offerTerms";
import type { Asked, Routes } from "../routes";
import type { SignedIn } from "../sessions";
import { isoNow, type Store } from "../store";
import { fileUpload, ownVisibility } from "../vault/filing/filing";
import { lettersOf, writeLetter } from "./letters";
import { concludeRoom } from "./nextStep";
import { takeEvidence } from "./payments";
import { type AskedPaper, type Room, requireOpenRoom, rooms } from "./rooms";
import { roomRow, shownRoom } from "./shownRoom";
import { acknowledgeTerms } from "./terms";

const LARGEST = 20 * 1024 * 1024;

/** The asked paper that a file is: the one it names, else one to send again, else the only one, if that is answered. */
function paperFor({ papers }: Room, id: string, isAnswer: boolean): AskedPaper | undefined {
  if (!id) {
    // Only a lone requested paper can be meant without being named. With two of them the file
    // stays a plain attachment, while a refused paper takes the file whether or not it came as an
    // answer.
    const asked = papers.filter(({ state }) => state === "requested");
    return papers.find(({ state }) => state === "rejected") ?? (isAnswer && asked.length === 1 ? asked[0] : undefined);
  }
  const paper = papers.find((each) => each.id === id);
  if (!paper) throw new Refusal(404, "The desk no longer asks for that document.");
  if (paper.state !== "requested") throw new Refusal(409, `The desk already has “${paper.label}”.`);
  return paper;
}

async function takeLetter(store: Store, asked: Asked & SignedIn): Promise<void> {
  const { seat, id } = asked;
  // Asked before the form is read, so a closed or foreign room is refused without taking in the
  // upload.
  const before = requireOpenRoom(store, id, seat);
  const form = await readUploadForm(asked.request, LARGEST);
  // One letter carries one file; further files in the form are ignored.
  const [file] = form.files;
  const body = form.text("body").trim();
  if (!file && !body) throw new Refusal(422, "Write a word to the desk, or attach a file.");
  const reply_to = form.text("reply_to") || undefined;
  // A file without words counts as an answer, and so does a reply to a letter of kind "request". A
  // file with words that replies to no request is only attached: it may be about something else.
  const isAnswer = !body || lettersOf(store, before).some(({ id, kind }) => id === reply_to && kind === "request");
  // A function rather than a value, because the choice is made twice: once to refuse an unwanted
  // file before filing, and once more on the room as it stands afterwards.
  const paperIn = (room: Room) => paperFor(room, form.text("checklist_id"), isAnswer);
  // What is read may only begin once it is certain that the file is wanted.
  if (file) paperIn(requireOpenRoom(store, id, seat));
  const filed =
    file && (await fileUpload(store, asked, { ...file, folderId: "F-deals", visibility: ownVisibility(store, seat) }));
  // Filing was awaited, so the room may have been closed or its papers changed meanwhile. The room
  // is read again, and the letter and the paper are written together.
  store.inTransaction(() => {
    const room = requireOpenRoom(store, id, seat);
    writeLetter(store, room, { author_kind: "client", body, reply_to, attachment_node: filed?.id });
    const paper = filed && paperIn(room);
    // Leaves the callback only; the letter written above stays, with its attachment if there is
    // one.
    if (!paper) return;
    // Drops the Desk's note about the earlier file, which would otherwise stand beside the new
    // one.
    const sent = { ...paper, state: "received" as const, node_id: filed.id, client_note: undefined };
    rooms.change(store, id, { papers: room.papers.map((each) => (each.id === paper.id ? sent : each)) });
  });
}

/** A version of the room that its client may still decide about. */
function requireVersion(store: Store, room: Kept<Room>, id: string, side: Offer["side"]): Kept<Offer> {
  const offer = versionsOf(store, room).find((each) => each.id === id);
  // A version of the other side is answered like a missing one. This keeps clients from accepting
  // their own offer or withdrawing the House's.
  if (!offer || offer.side !== side) throw new Refusal(404, "That offer is no longer there.");
  if (!isOpen(offer)) throw new Refusal(409, `That offer is already ${offer.status.replaceAll("_", " ")}.`);
  return offer;
}

/**
 * An incentive without a figure is allowed: `givenFigure` then yields null, which becomes
 * undefined, so the label stands alone.
 */
const readIncentives = (given: unknown) =>
  asList(given).map((each) => {
    const { label, value_minor } = asRecord(each);
    return { label: asText(label).trim(), value_minor: givenFigure(value_minor, "the incentive") ?? undefined };
  });

function makeOffer(store: Store, room: Kept<Room>, given: ReplyRecord): object {
  if (listingBehind(store, room.ref).availability === "Sold") throw new Refusal(410, "This home has been sold.");
  const terms = { ...readOfferTerms(given), incentives: readIncentives(given.incentives) };
  const expires_at = asText(given.expires_at);
  // Written as a negation because an unreadable date parses to NaN, and NaN is greater than
  // nothing: such a date is refused together with those in the past. An empty one passes and sets
  // no end.
  if (expires_at && !(Date.parse(expires_at) > Date.now()))
    throw new Refusal(422, "The offer has to stand for a while.");
  const open = versionsOf(store, room).filter(isOpen);
  // An offer can answer a proposal of the House, or revise the client's own offer about which the
  // Desk has asked something. Naming any other version counts as answering nothing.
  const answered = open.find(
    ({ id, side, status }) => id === given.reply_to_offer && (side === "house" || status === "clarification_requested"),
  );
  // With nothing answered, a single open version is enough to refuse. With one answered, only that
  // one may be open.
  if (open.some((each) => each !== answered))
    throw new Refusal(409, "offer_pending: an offer is already with the desk.");
  // An accepted version is no longer open, so the check above doesn't see it; without this one a
  // client could bid again after the price is agreed.
  if (versionsOf(store, room).some(({ status }) => status === "accepted")) {
    throw new Refusal(409, "An offer in this room has been accepted.");
  }
  // Closes the answered version before the new one joins, so that two never stand open. The
  // House's becomes "countered", the client's own "withdrawn".
  if (answered) offers.change(store, answered.id, { status: answered.side === "house" ? "countered" : "withdrawn" });
  addVersion(store, room, { ...terms, kind: "offer", expires_at: expires_at || undefined });
  return { note: answered?.side === "house" ? "Your counter-offer is with the desk." : "Your offer is with the desk." };
}

/** Where a client's purchases take their course. */
export const roomRoutes: Routes = ({ members }, { store }) => {
  // The client in the path is only checked against the seat; the rooms themselves are looked up by
  // the seat.
  members.get("/client/rooms/:client", ({ given, seat }) => {
    requireOwnClient(seat, given.client);
    return rooms.of(store, seat).map((room) => roomRow(store, room));
  });

  // Uses `rooms.require` rather than `requireOpenRoom`, so a client can still read a room that has
  // ended.
  members.get("/client/room/:id", ({ seat, id }) => shownRoom(store, { seat }, rooms.require(store, id, seat)));

  // Not registered through `inRoom`, whose action runs inside a transaction from start to end and
  // can't wait for an upload.
  members.post("/client/room/:id/messages", async (asked) => {
    await takeLetter(store, asked);
    return {};
  });

  /** What a client does in a room of theirs that is still open. */
  const inRoom = (path: string, act: (asked: Asked & SignedIn, room: Kept<Room>) => object | undefined) =>
    members.post(`/client/room/:id/${path}`, (asked) =>
      store.inTransaction(() => act(asked, requireOpenRoom(store, asked.id, asked.seat)) ?? {}),
    );

  inRoom("terms/:version/acknowledge", ({ given }, room) => {
    // Only the literal true will do: a string such as "true", or a missing field, isn't a
    // confirmation.
    if (given.confirm !== true) throw new Refusal(422, "Confirm that you acknowledge these terms.");
    const { execution_policy } = acknowledgeTerms(store, room, asNumber(given.version) ?? 0);
    const next =
      execution_policy === "execution" ? "The contract binds once it is signed." : "The desk prepares the contract.";
    return { note: `Acknowledged. ${next}` };
  });

  inRoom("withdraw", ({ given }, room) => {
    concludeRoom(store, room, "cancelled", asText(given.reason).trim() || "Interest withdrawn");
    return undefined;
  });

  inRoom("offers", ({ given }, room) => makeOffer(store, room, given));

  inRoom("offers/:offer/withdraw", ({ given }, room) => {
    // The side `undefined` stands for the client's own versions; "house" marks those of the House.
    const { id, status } = requireVersion(store, room, asText(given.offer), undefined);
    // A referred offer still counts as open, so `requireVersion` lets it through and it has to be
    // held back here.
    if (status === "referred") throw new Refusal(409, "The desk is reviewing this offer with the seller.");
    offers.change(store, id, { status: "withdrawn" });
    rooms.change(store, room.id, {});
    return undefined;
  });

  inRoom("offers/:offer/accept", ({ given }, room) => {
    if (given.confirm !== true) throw new Refusal(422, "Confirm that you accept this offer.");
    acceptOffer(store, requireVersion(store, room, asText(given.offer), "house"));
    return undefined;
  });

  inRoom("offers/:offer/reject", ({ given }, room) => {
    // Checked before the note is used, so no letter goes out about an offer that can't be rejected
    // any more.
    const { id } = requireVersion(store, room, asText(given.offer), "house");
    const note = asText(given.note).trim();
    offers.change(store, id, { status: "rejected" });
    if (note) writeLetter(store, room, { author_kind: "client", body: note });
    else rooms.change(store, room.id, {});
    return undefined;
  });

  inRoom("offers/:offer/clarify-reply", ({ given }, room) => {
    const { id, status } = requireVersion(store, room, asText(given.offer), undefined);
    const body = asText(given.body).trim();
    if (status !== "clarification_requested") throw new Refusal(409, "The desk has no question about this offer.");
    if (!body) throw new Refusal(422, "Enter your clarification for the desk.");
    // Leaves "clarification_requested", so a second reply to the same question meets the refusal
    // above.
    offers.change(store, id, { status: "acknowledged", acknowledged_at: isoNow() });
    writeLetter(store, room, { author_kind: "client", body });
    return undefined;
  });

  inRoom("escrow-instructions/:instruction/evidence", ({ seat, given }, room) => {
    takeEvidence(store, seat, room, asText(given.instruction), given);
    return undefined;
  });
};

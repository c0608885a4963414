import { sendIntoList, sendOnce } from "../../session/actions/sendOnce";
import { LETTERS, readKeptText, sendingOf } from "../../session/keptText/useKeptText";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { houseTimeOf } from "../../session/requests/houseTime";
import { replyFailureText } from "../../session/requests/replyFailure";
import {
  asRecord,
  asText,
  firstId,
  isRecord,
  parsedRecord,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { holdsAll, isSame } from "../../session/requests/sameFields";
import { holdPage } from "../../shell/leaveReasons";
import { isFiledAs } from "../../vault/sharedDocApi";
import { type ChecklistItem, type DealRoomRecord, readRoom } from "./roomRecords";

const pathOf = (roomId: string) => `/client/room/${encodeURIComponent(roomId)}`;

export async function loadRoom(roomId: string, signal?: AbortSignal): Promise<DealRoomRecord> {
  return readRoom(await askHouse(pathOf(roomId), { signal }), roomId);
}

/** What a refusal is called by, wherever it says so. */
export function roomErrorCode(reply: ReplyRecord): string {
  const { detail } = reply;
  if (typeof detail === "string") return detail;
  return firstId(isRecord(detail) ? detail : reply, "code", "error", "detail");
}

/** The refusal's own sentence. */
const plain = (_status: number, reply: ReplyRecord, otherwise: string) =>
  replyFailureText(reply, otherwise, ["detail", "message"]);

export function mapRoomActionError(status: number, reply: ReplyRecord, otherwise: string): string {
  const code = status === 409 ? roomErrorCode(reply) : "";
  if (code.includes("offer_pending")) {
    return "An offer is already with the desk. Withdraw it, or wait for the desk's reply, before submitting another.";
  }
  if (code.includes("room_closed")) return "This room has concluded — it no longer accepts offers or messages.";
  return plain(status, reply, otherwise);
}

/** Answers the reply, which may have a `note` for the member. */
async function post(path: string, body: object, otherwise: string, worded = plain): Promise<ReplyRecord> {
  try {
    return asRecord(await askHouse(path, { body, mayBeEmpty: true, otherwise: () => otherwise }));
  } catch (failure) {
    if (!(failure instanceof HouseRefusal && failure.status)) throw failure;
    const { status, reply } = failure;
    throw new HouseRefusal(worded(status, reply, otherwise), status, reply);
  }
}

/** Where the words for a room are kept until they are sent. */
export const roomWords = (roomId: string) => `${LETTERS.roomMessage}${roomId}`;

interface RoomLetter {
  body: string;
  file?: File;
  /** The message that it answers. */
  replyTo?: string;
  /** What the desk has asked for, which the file is. */
  checklistId?: string;
}

/** Writes into the room's private line. After a lost answer the same letter goes out again only if the room hasn't got it. */
async function writeToRoom(
  roomId: string,
  letter: RoomLetter,
  otherwise: string,
  worded?: typeof plain,
): Promise<void> {
  const { body, file, replyTo, checklistId } = letter;
  const form = new FormData();
  form.set("body", body);
  if (file) form.set("file", file, file.name);
  if (replyTo) form.set("reply_to", replyTo);
  if (checklistId) form.set("checklist_id", checklistId);
  const path = `${pathOf(roomId)}/messages`;
  const content = { words: [body, replyTo], file: file && [file.name, file.size, file.lastModified] };
  const send = () => post(path, form, otherwise, worded);
  if (checklistId) {
    // Several papers may be on their way, and a message doesn't say which one it brought.
    const hasIt = ({ id, state }: ChecklistItem) => id === checklistId && state !== "requested";
    const arrived = async () => (await loadRoom(roomId)).checklist.find(hasIt);
    await sendOnce<unknown>(`${path} ${checklistId}`, content, { send, arrived });
    return;
  }
  const from = body ? roomWords(roomId) : path;
  const last = parsedRecord(asText(parsedRecord(readKeptText(sendingOf(from))).content));
  // After a reload the form has lost its file, but its words are the same letter.
  const isLast = !file && isSame(last.words, content.words);
  const sent = sendIntoList(from, isLast ? last : content, {
    send,
    read: async () => (await loadRoom(roomId)).messages,
    isIt: async (message) =>
      holdsAll(message, { author_kind: "client", body, reply_to: replyTo }) &&
      (!file || (await isFiledAs(message.attachment_node, file))),
  });
  // The room is read before it leaves.
  await (file ? sent.finally(holdPage("A file is on its way into a deal room")) : sent);
}

export const sendRoomMessage = (
  roomId: string,
  { body, file, replyTo }: Omit<RoomLetter, "checklistId">,
): Promise<void> =>
  writeToRoom(
    roomId,
    { body: body.trim(), file, replyTo },
    "The desk could not record the message just now.",
    mapRoomActionError,
  );

const NO_DOCUMENT = "The desk could not receive the document just now.";

export const uploadRoomDocument = (roomId: string, file: File): Promise<void> =>
  writeToRoom(roomId, { body: "", file }, NO_DOCUMENT);

/** Sends what an entry of the checklist asks for. */
export const uploadChecklistDocument = (roomId: string, checklistId: string, file: File): Promise<void> =>
  writeToRoom(roomId, { body: "", file, checklistId }, NO_DOCUMENT);

const noteOf = (reply: ReplyRecord) => asText(reply.note).trim();

/** Answers what the desk says to it, "" for nothing. */
export async function acknowledgeRoomTerms(roomId: string, version: number): Promise<string> {
  const path = `${pathOf(roomId)}/terms/${version}/acknowledge`;
  return noteOf(await post(path, { confirm: true }, "The desk could not record the acknowledgement just now."));
}

/** Ends the client's interest, with a word to the desk if they have one. */
export async function withdrawFromRoom(roomId: string, word: string): Promise<void> {
  const reason = word.trim();
  await post(
    `${pathOf(roomId)}/withdraw`,
    reason ? { reason } : {},
    "The desk could not record the withdrawal just now.",
  );
}

/** Answers what the desk says to it, else `done`. */
export async function postRoomAction(
  roomId: string,
  subPath: string,
  { body = {}, done, otherwise }: { body?: object; done: string; otherwise: string },
): Promise<string> {
  return noteOf(await post(pathOf(roomId) + subPath, body, otherwise, mapRoomActionError)) || done;
}

/** What the client fills in to make an offer. Amounts are whole dirhams, null for none. */
export interface OfferEntry {
  price: number | null;
  /** One of `OFFER_FUNDING_METHODS`, "" for cash. */
  financing: string;
  incentives: readonly { label: string; value: number | null }[];
  deposit: string;
  closing: string;
  conditions: string;
  /** How many days it stands. */
  validDays: number;
  /** The version that it answers: the desk's, which it counters, or the client's own, which it revises. */
  answers?: string;
}

const A_DAY = 86_400_000;

function offerBody(entry: OfferEntry & { price: number }): object {
  const { price, financing, incentives, deposit, closing, conditions, validDays, answers } = entry;
  const deposit_pct = deposit.trim() ? Number(deposit) : Number.NaN;
  const [target_closing_date, said] = [closing.trim(), conditions.trim()];
  return {
    price_minor: Math.round(price * 100),
    currency: "AED",
    financing_type: financing || "cash",
    incentives: incentives
      .map(({ label, value }) => ({
        label: label.trim(),
        ...(value !== null && { value_minor: Math.round(value * 100) }),
      }))
      .filter(({ label }) => label),
    ...(Number.isFinite(deposit_pct) && { deposit_pct }),
    ...(target_closing_date && { target_closing_date }),
    ...(answers && { reply_to_offer: answers }),
    ...(said && { conditions: said }),
    ...(validDays > 0 && { expires_at: new Date(houseTimeOf(Date.now()) + validDays * A_DAY).toISOString() }),
  };
}

export async function submitRoomOffer(roomId: string, entry: OfferEntry): Promise<string> {
  const { price } = entry;
  if (price === null || price <= 0) throw new Error("Enter the price you are offering.");
  return postRoomAction(roomId, "/offers", {
    body: offerBody({ ...entry, price }),
    done: "Your offer is with the desk.",
    otherwise: "The desk could not record the offer just now.",
  });
}

const offerPath = (offerId: string, step: string) => `/offers/${encodeURIComponent(offerId)}/${step}`;

export const withdrawRoomOffer = (roomId: string, offerId: string): Promise<string> =>
  postRoomAction(roomId, offerPath(offerId, "withdraw"), {
    done: "Your offer is withdrawn.",
    otherwise: "The desk could not record the withdrawal just now.",
  });

export const acceptHouseOffer = (roomId: string, offerId: string): Promise<string> =>
  postRoomAction(roomId, offerPath(offerId, "accept"), {
    body: { confirm: true },
    done: "Acceptance is recorded for the desk; it is not a reservation, contract or purchase.",
    otherwise: "The desk could not record the acceptance just now.",
  });

export const rejectHouseOffer = (roomId: string, offerId: string, word: string): Promise<string> =>
  postRoomAction(roomId, offerPath(offerId, "reject"), {
    body: word.trim() ? { note: word.trim() } : {},
    done: "Offer declined — the desk is informed.",
    otherwise: "The desk could not record the response just now.",
  });

export async function replyToClarification(roomId: string, offerId: string, words: string): Promise<string> {
  const body = words.trim();
  if (!body) throw new Error("Enter your clarification for the desk.");
  return postRoomAction(roomId, offerPath(offerId, "clarify-reply"), {
    body: { body },
    done: "Your clarification is recorded with Zorv Qent.",
    otherwise: "The desk could not record your clarification just now.",
  });
}

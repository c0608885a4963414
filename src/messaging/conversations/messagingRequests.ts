import { askHouse, askUnlessRefused, HouseRefusal, type JsonRequest } from "../../session/requests/askHouse";
import { asList, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import { type ConversationMessage, readMessage } from "./conversationRecords";

/** Ids may come from an address: in a path, these would lead elsewhere. */
export const isPathId = (id: string): boolean => !["", ".", ".."].includes(id);

/** The path of a conversation, or of something in it. */
export function conversationPath(cid: string, ...parts: string[]): string {
  const ids = [cid, ...parts];
  if (!ids.every(isPathId)) throw new HouseRefusal("There is no such conversation.", 404);
  return `/messaging/conversations/${ids.map(encodeURIComponent).join("/")}`;
}

/** Asks for something of messaging. A success may say nothing; a refusal speaks in the House's own words. */
export const messagingFetch = (path: string, request: JsonRequest = {}): Promise<unknown> =>
  askHouse(path, { ...request, mayBeEmpty: true });

/** The session has ended, new terms wait, or the House is away: what was sent goes out once that is settled. */
const NOT_ABOUT_IT = [401, 428, 502, 503, 504];

/** Whether the House itself said no: what got no answer may still have arrived, or can be sent later. */
export const isRefusal = (failure: unknown): failure is HouseRefusal =>
  failure instanceof HouseRefusal && (failure.status ?? 0) >= 400 && !NOT_ABOUT_IT.includes(failure.status ?? 0);

/** On a dead line nobody ever answers, and what was sent after it waits. */
const LONGEST_SEND_MS = 60_000;

export async function readMessages(cid: string, signal?: AbortSignal): Promise<ConversationMessage[]> {
  const reply = await askHouse(`${conversationPath(cid, "messages")}?limit=200`, { signal });
  return asList(reply).map(readMessage);
}

/** Sends one part of a message: its text, or a card. */
const sendPart = (cid: string, path: string, body: object, onceKey?: string): Promise<unknown> =>
  messagingFetch(conversationPath(cid, path), { body, onceKey, signal: AbortSignal.timeout(LONGEST_SEND_MS) });

export const postMessage = (cid: string, body: string, onceKey?: string) =>
  sendPart(cid, "messages", { body }, onceKey);
export const shareCard = (cid: string, ctype: string, ref_id: string, onceKey?: string) =>
  sendPart(cid, "share-card", { ctype, ref_id }, onceKey);

/** Whatever came of it, the next message asks again. */
export const markRead = (cid: string): Promise<unknown> =>
  messagingFetch(conversationPath(cid, "read"), { method: "POST" }).catch(() => {});

/** Opens a conversation of the member's own: with the House, their agent, their broker or a client. */
export async function openOwnConversation(path: string): Promise<string> {
  const id = asId(asRecord(await askHouse(path, { method: "POST" })).id);
  if (!id) throw new Error("The House named no conversation.");
  return id;
}

/** The member's own conversation with the House, which begins when it is first asked for. */
export async function startHouseRoom(): Promise<{ id: string; existing: boolean }> {
  const reply = asRecord(await askHouse("/messaging/house", { method: "POST" }));
  return { id: asId(reply.id), existing: reply.existing === true };
}

/** Lets a page into the live database, as the account that it names; without a token where the House offers none. */
export async function askLiveToken(): Promise<{ token: string; account: string }> {
  // It may meet a connection that has died in a sleep.
  const signal = AbortSignal.timeout(20_000);
  const reply = asRecord(await askUnlessRefused("/messaging/live-token", { signal }));
  return { token: asText(reply.token), account: asId(reply.account_id) };
}

/** The member's own account in messaging, and what others may see of them. */
export async function readProfile(signal?: AbortSignal): Promise<ReplyRecord> {
  return asRecord(await askHouse("/messaging/profile", { signal }));
}

import { asRecord, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import type { Seat } from "../../accounts";
import { isoNow, type Store } from "../../store";
import { chatsOf, findChat, membersAround, membersOf } from "../chats";
import { readMessages, shownMessage } from "../messages";
import { tellChange } from "./changes";

interface LiveDocument {
  id: string;
  data: object;
}

/** Who is here and who types, by path. It ages within seconds, so it isn't kept. */
const marks = new WeakMap<Store, Map<string, ReplyRecord>>();

const markAt = (store: Store, path: string) => marks.get(store)?.get(path);

function mark(store: Store, collection: string, id: string, members: ReplyRecord): void {
  const known = marks.get(store) ?? new Map<string, ReplyRecord>();
  marks.set(store, known.set(`${collection}/${id}`, { ...members, at: isoNow() }));
  tellChange(store, collection, [id]);
}

export const markPresence = (store: Store, accountId: string, online: boolean) =>
  mark(store, "presence", accountId, { online });

export const markTyping = (store: Store, chatId: string, accountId: string) =>
  mark(store, `conversations/${chatId}/typing`, accountId, {});

const partOf = (path: string) => /^conversations\/([^/]+)\/(messages|reads|typing)(?:\/([^/]+))?$/.exec(path) ?? [];

/** Marks of the given people, of those who have one. */
const marksOf = (store: Store, collection: string, accountIds: readonly string[]): LiveDocument[] =>
  accountIds.flatMap((id) => {
    const data = markAt(store, `${collection}/${id}`);
    return data ? [{ id, data }] : [];
  });

function conversationDocuments(
  store: Store,
  seat: Seat,
  containing: ReplyRecord,
  ids?: readonly string[],
): LiveDocument[] {
  const chats = ids ? ids.flatMap((id) => findChat(store, seat, id) ?? []) : chatsOf(store, seat);
  const documents = chats.map(({ id, kind, title, revision }) => {
    const members = membersOf(store, { id }).map(({ account_id }) => account_id);
    return { id, data: { kind, title, revision, members } };
  });
  const { field, value } = containing;
  return field === "members" ? documents.filter(({ data }) => data.members.includes(asText(value))) : documents;
}

/**
 * The documents of a collection that a seat may read, in their order; with ids only those. Undefined where the seat may
 * read none: a conversation's belong to its members, and everybody sees only people they share one with.
 */
export function readCollection(
  store: Store,
  seat: Seat,
  { collection, containing }: ReplyRecord,
  ids?: readonly string[],
): LiveDocument[] | undefined {
  const path = asText(collection);
  const wanted = (id: string) => !ids || ids.includes(id);
  if (path === "conversations") return conversationDocuments(store, seat, asRecord(containing), ids);
  if (path === "presence") {
    const around = new Set([seat.account_id, ...membersAround(store, seat).map(({ account_id }) => account_id)]);
    return marksOf(store, path, [...around].filter(wanted));
  }
  const [, chatId = "", part, rest] = partOf(path);
  const chat = rest === undefined ? findChat(store, seat, chatId) : undefined;
  if (!chat) return undefined;
  if (part === "messages") {
    return readMessages(store, chatId, { ids }).map((message) => ({ id: message.id, data: shownMessage(message) }));
  }
  const members = membersOf(store, chat).filter(({ account_id }) => wanted(account_id));
  if (part === "reads") {
    return members.flatMap(({ account_id: id, last_read }) => (last_read ? [{ id, data: { last_read } }] : []));
  }
  return marksOf(
    store,
    path,
    members.map(({ account_id }) => account_id),
  );
}

/** Writes what a seat may write: that it is here, and that it types. Anything else is left as it was. */
export function mergeDocument(store: Store, seat: Seat, path: string, members: ReplyRecord): void {
  if (path === `presence/${seat.account_id}`) markPresence(store, seat.account_id, members.online !== false);
  const [, chatId = "", part, id] = partOf(path);
  if (part === "typing" && id === seat.account_id && findChat(store, seat, chatId)) markTyping(store, chatId, id);
}

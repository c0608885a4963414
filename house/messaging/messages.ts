import { HOUSE_ASSISTANT_SENDER_ID } from "../../src/messaging/conversations/conversationRecords";
import type { ReplyRecord } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";
import { newId, type Store } from "../store";
import { type Chat, touchChat } from "./chats";
import { tellChange } from "./live/changes";

export interface Message {
  id: string;
  chat_id: string;
  /** A seat or the assistant; "" for what the House notes about the conversation. */
  sender_id: string;
  kind: "text" | "image" | "voice" | "file" | "system";
  body: string;
  created: string;
  edited: number;
  deleted: number;
  wa_delivery: string;
  /** A JSON object, "" without one. */
  meta: string;
  /** An attachment's bytes, or what they are made from when they are asked for. */
  file_id: string;
  mime: string;
  /** What could be read from a file or heard in a voice note. */
  words: string;
}

/** What is written, without what the House adds. */
export type NewMessage = Pick<Message, "sender_id" | "body"> &
  Partial<Omit<Message, "chat_id" | "meta">> & { meta?: object };

/** Now, but later than whatever stands in the conversation: no two of its messages are of the same time. */
function nextTime(store: Store, chatId: string): string {
  const last = store.first<{ created: string }>(
    "select created from chat_messages where chat_id = ? order by position desc limit 1",
    chatId,
  );
  return new Date(Math.max(Date.now(), Date.parse(last?.created ?? "") + 1 || 0)).toISOString();
}

/** Adds a message as it stands, and rings nobody. */
export function addMessage(store: Store, { id: chat_id }: Pick<Chat, "id">, given: NewMessage): Message {
  const message: Message = {
    id: newId("message"),
    kind: "text",
    edited: 0,
    deleted: 0,
    wa_delivery: "",
    file_id: "",
    mime: "",
    words: "",
    ...given,
    chat_id,
    created: given.created ?? nextTime(store, chat_id),
    meta: given.meta ? JSON.stringify(given.meta) : "",
  };
  store.insert("chat_messages", message);
  return message;
}

/** What a member reads of a message, also in the realtime database. */
export const shownMessage = ({ sender_id, kind, body, created, edited, deleted, wa_delivery, meta }: Message) => ({
  sender_id,
  kind,
  body: deleted ? "" : body,
  created,
  edited: edited === 1,
  deleted: deleted === 1,
  wa_delivery: wa_delivery || undefined,
  meta: meta && !deleted ? (JSON.parse(meta) as ReplyRecord) : undefined,
});

/** The newest messages of a conversation, or those of the given ids, the oldest first. */
export function readMessages(
  store: Store,
  chatId: string,
  { limit = -1, ids }: { limit?: number; ids?: readonly string[] } = {},
): Message[] {
  const messages = ids
    ? store.all<Message>(
        // The plus sign keeps the database from looking through the whole conversation for them.
        "select * from chat_messages where +chat_id = ? and id in (select value from json_each(?)) order by position desc",
        chatId,
        JSON.stringify(ids),
      )
    : store.all<Message>("select * from chat_messages where chat_id = ? order by position desc limit ?", chatId, limit);
  return messages.reverse();
}

export function requireMessage(store: Store, chatId: string, id: string): Message {
  const [message] = readMessages(store, chatId, { ids: [id] });
  if (!message) throw new Refusal(404, "That message is no longer there.");
  return message;
}

export function changeMessage(
  store: Store,
  { chat_id, id }: Pick<Message, "chat_id" | "id">,
  changes: Partial<Pick<Message, "wa_delivery" | "body" | "edited" | "deleted">>,
): void {
  const names = Object.keys(changes).map((name) => `${name} = ?`);
  store.run(`update chat_messages set ${names.join(", ")} where id = ?`, ...Object.values(changes), id);
  tellChange(store, `conversations/${chat_id}/messages`, [id]);
  touchChat(store, chat_id);
}

/** How lists and notices tell of a message. */
export function previewOf({ kind, body, deleted }: Pick<Message, "kind" | "body" | "deleted">): string {
  if (deleted) return "message deleted";
  return kind === "voice" ? "Voice note" : body;
}

/** What others have written since a member looked; the assistant answers whoever looks. */
export const isUnread = `position > me.read_position and deleted = 0 and sender_id not in ('', '${HOUSE_ASSISTANT_SENDER_ID}', me.account_id)`;

/** How many messages a seat hasn't read, in all its conversations or in one. */
export const unreadOf = (store: Store, accountId: string, chatId = ""): number =>
  store.first<{ unread: number }>(
    `select count(*) as unread from chat_members me join chat_messages using (chat_id)
      where me.account_id = ? and (? = '' or chat_id = ?) and ${isUnread}`,
    accountId,
    chatId,
    chatId,
  )?.unread ?? 0;

/** Puts a new message before whoever follows its conversation. */
export function tellMessage(store: Store, { chat_id, id, created }: Message): void {
  tellChange(store, `conversations/${chat_id}/messages`, [id]);
  touchChat(store, chat_id, { last_at: created });
}

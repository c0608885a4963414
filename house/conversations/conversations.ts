import { allowsPrivate, type Seat } from "../accounts";
import { Refusal } from "../refusal";
import { isoNow, newId, type Store } from "../store";

/** Stored texts end here; a longer one is shortened and marked `clipped`. */
const LONGEST_TEXT = 60_000;
const TITLE_LENGTH = 60;

export interface Conversation {
  id: string;
  account_id: string;
  org_id: string;
  surface: string;
  /** "" until the first words name it. */
  title: string;
  pinned: number;
  visibility: "private" | "firm";
  created_at: string;
  last_at: string;
}

export interface StoredMessage {
  id: string;
  who: "user" | "house";
  text: string;
  partial: number;
  clipped: number;
  account_id: string;
  by_name: string;
  /** A JSON object, "" without one. */
  context: string;
}

export function conversationTables(store: Store): void {
  store.createTables(`
    create table if not exists conversations (
      id text primary key, account_id text not null references seats(account_id), org_id text not null,
      surface text not null, title text not null default '', pinned integer not null default 0,
      visibility text not null default 'private', created_at text not null, last_at text not null, archived_at text);
    create index if not exists conversations_of_seat on conversations(account_id, surface);
    create table if not exists conversations_put_away (
      account_id text not null references seats(account_id), conversation_id text not null references conversations(id),
      primary key (account_id, conversation_id));
    create table if not exists messages (
      position integer primary key autoincrement, id text not null unique,
      conversation_id text not null references conversations(id), who text not null, text text not null,
      partial integer not null default 0, clipped integer not null default 0, account_id text not null,
      by_name text not null default '', context text not null default '', closed integer not null default 0,
      superseded integer not null default 0, created_at text not null);
    create index if not exists messages_of_conversation on messages(conversation_id, position);
  `);
}

const fields = "id, account_id, org_id, surface, title, pinned, visibility, created_at, last_at";
/** A seat's own conversations and its firm's, without those that it put away. Takes the account twice, then the firm. */
const visibleTo = `archived_at is null
  and conversations.id not in (select conversation_id from conversations_put_away where account_id = ?)
  and (conversations.account_id = ?
    or (visibility = 'firm' and conversations.org_id <> '' and conversations.org_id = ?))`;

/** A conversation that a seat may read: its own, or one shared with its firm. */
function findConversation(store: Store, seat: Seat, id: string): Conversation | undefined {
  return store.first(
    `select ${fields} from conversations where id = ? and ${visibleTo}`,
    id,
    seat.account_id,
    seat.account_id,
    seat.org_id,
  );
}

export function requireConversation(store: Store, seat: Seat, id: string): Conversation {
  const conversation = findConversation(store, seat, id);
  if (!conversation) throw new Refusal(404, "That conversation is no longer there.");
  return conversation;
}

/**
 * A console names its conversation itself, and others may use the same name: whatever is kept by it is looked up for one
 * seat alone. No words are stored in it, and no history lists it.
 */
export const isOfConsole = (id: string) => /^cons-[\w-]{1,60}$/.test(id);

/** The conversation that a seat has something done in. */
export const workingConversation = (store: Store, seat: Seat, id: string): string =>
  isOfConsole(id) ? id : requireConversation(store, seat, id).id;

export function openConversation(
  store: Store,
  seat: Seat,
  surface: string,
  { title = "", at = isoNow() }: { title?: string; at?: string } = {},
): Conversation {
  const id = newId("chat");
  store.insert("conversations", {
    id,
    account_id: seat.account_id,
    org_id: seat.org_id,
    surface,
    title,
    visibility: seat.org_id && !allowsPrivate(store, seat.org_id) ? "firm" : "private",
    created_at: at,
    last_at: at,
  });
  return requireConversation(store, seat, id);
}

/** The conversation that a surface opens with: the one it names, else the seat's latest there, else a new one. */
export function currentConversation(store: Store, seat: Seat, surface: string, namedId = ""): Conversation {
  const named = findConversation(store, seat, namedId);
  if (named?.surface === surface) return named;
  const latest = store.first<Conversation>(
    `select ${fields} from conversations where account_id = ? and surface = ? and archived_at is null
      order by last_at desc, rowid desc limit 1`,
    seat.account_id,
    surface,
  );
  return latest ?? openConversation(store, seat, surface);
}

/** A surface's conversations, the pinned ones first, then the latest. Of those without a message only the shown one. */
export function listConversations(
  store: Store,
  seat: Seat,
  surface: string,
  shownId = "",
): (Conversation & { created_by_name: string })[] {
  return store.all(
    `select ${fields
      .split(", ")
      .map((field) => `conversations.${field}`)
      .join(", ")}, members.name as created_by_name
      from conversations join seats using (account_id) join members on members.id = seats.member_id
      where surface = ? and ${visibleTo}
        and (conversations.id = ? or exists (select 1 from messages where conversation_id = conversations.id))
      order by pinned desc, last_at desc, conversations.rowid desc`,
    surface,
    seat.account_id,
    seat.account_id,
    seat.org_id,
    shownId,
  );
}

export function changeConversation(
  store: Store,
  id: string,
  { title, pinned, visibility }: Partial<Pick<Conversation, "title" | "visibility"> & { pinned: boolean }>,
): void {
  if (title !== undefined) store.run("update conversations set title = ? where id = ?", title, id);
  if (pinned !== undefined) store.run("update conversations set pinned = ? where id = ?", pinned ? 1 : 0, id);
  if (visibility !== undefined) store.run("update conversations set visibility = ? where id = ?", visibility, id);
}

/** A colleague's conversation leaves only the history of the seat that archives it. */
export function archiveConversation(store: Store, seat: Seat, { id, account_id }: Conversation): void {
  if (account_id === seat.account_id) {
    store.run("update conversations set archived_at = ? where id = ?", isoNow(), id);
  } else {
    store.insert("conversations_put_away", { account_id: seat.account_id, conversation_id: id });
  }
}

/** A conversation's title from its first message, without the mark-up that views take out. */
const titleFrom = (text: string) => {
  const words = (text.split("§")[0] ?? "").replace(/\s+/g, " ").trim();
  return words.length > TITLE_LENGTH ? `${words.slice(0, TITLE_LENGTH - 1).trimEnd()}…` : words;
};

const clip = (text: string) => ({
  text: text.slice(0, LONGEST_TEXT),
  clipped: text.length > LONGEST_TEXT ? 1 : 0,
});

interface NewMessage {
  who: StoredMessage["who"];
  text: string;
  byName?: string;
  /** A reply that is still to come waits with an empty text. */
  closed?: boolean;
  partial?: boolean;
  context?: object;
  at?: string;
}

/** Adds a message at a conversation's end and tells its id and whether it was shortened. */
export function addMessage(
  store: Store,
  seat: Seat,
  conversation: Conversation,
  { who, text, byName = "", closed = true, partial = false, context, at = isoNow() }: NewMessage,
): { id: string; clipped: boolean } {
  const id = newId("msg");
  const kept = clip(text);
  store.insert("messages", {
    id,
    conversation_id: conversation.id,
    who,
    text: kept.text,
    partial,
    clipped: kept.clipped,
    account_id: seat.account_id,
    by_name: byName,
    context: context ? JSON.stringify(context) : "",
    closed,
    created_at: at,
  });
  store.run("update conversations set last_at = ? where id = ?", at, conversation.id);
  if (who === "user") {
    store.run("update conversations set title = ? where id = ? and title = ''", titleFrom(text), conversation.id);
  }
  return { id, clipped: kept.clipped === 1 };
}

/**
 * Stores a reply's text. The part that a closing page sends may arrive after the whole reply, which it never replaces; and
 * an empty text never replaces words.
 */
export function closeReply(
  store: Store,
  replyId: string,
  { text, partial, context }: { text: string; partial: boolean; context?: object },
): { clipped: boolean } {
  const kept = clip(text);
  const changed = store.run(
    `update messages set text = ?, clipped = ?, partial = ?, context = coalesce(?, context), closed = 1
      where id = ? and not (? and closed = 1 and (partial = 0 or ? = ''))`,
    kept.text,
    kept.clipped,
    partial ? 1 : 0,
    context ? JSON.stringify(context) : null,
    replyId,
    partial ? 1 : 0,
    kept.text,
  );
  return { clipped: changed > 0 && kept.clipped === 1 };
}

/** A reply of a conversation that a seat may read. */
export function findReply(store: Store, seat: Seat, id: string): Pick<StoredMessage, "account_id"> | undefined {
  const message = store.first<{ account_id: string; conversation_id: string }>(
    "select account_id, conversation_id from messages where id = ? and who <> 'user'",
    id,
  );
  return message && findConversation(store, seat, message.conversation_id) && message;
}

/** Takes a seat's own message and everything after it out of its conversation, and tells how many that were. */
export function supersedeFrom(store: Store, seat: Seat, id: string): number {
  const message = store.first<{ position: number; conversation_id: string }>(
    "select position, conversation_id from messages where id = ? and account_id = ?",
    id,
    seat.account_id,
  );
  if (!message || !findConversation(store, seat, message.conversation_id)) return 0;
  return store.run(
    "update messages set superseded = 1 where conversation_id = ? and position >= ? and superseded = 0",
    message.conversation_id,
    message.position,
  );
}

/** The latest messages, or the latest before one, oldest first; also those without a text. */
export function readMessages(
  store: Store,
  conversationId: string,
  { before = "", limit }: { before?: string; limit: number },
): { messages: StoredMessage[]; more: boolean } {
  const rows = store.all<StoredMessage>(
    `select id, who, text, partial, clipped, account_id, by_name, context from messages
      where conversation_id = ? and superseded = 0
        and (? = '' or position < (select position from messages where id = ?))
      order by position desc limit ?`,
    conversationId,
    before,
    before,
    limit + 1,
  );
  return { messages: rows.slice(0, limit).reverse(), more: rows.length > limit };
}

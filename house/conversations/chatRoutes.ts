/*
 * Serves the members' chat: threads are found, renamed and archived, turns are written down and
 * read back, and a briefing counts what changed since the last visit. The seat and the given
 * fields lead to a conversation, by its id or else by its surface, and functions of the
 * conversations module then read or change it. A turn kept in steps begins with a post that stores
 * the member's words beside an open, empty reply, and ends with a patch that closes this reply by
 * its id; chat-log stores both at once. What isn't allowed is thrown as a Refusal with its status.
 */
import { asText, isRecord, parsedRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import { allowsPrivate, type Seat } from "../accounts";
import { askedLimit } from "../askedLimit";
import { findNotes } from "../notes/notes";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { searchDocuments, type VaultDocument } from "../vault/documents";
import {
  addMessage,
  archiveConversation,
  type Conversation,
  changeConversation,
  closeReply,
  conversationTables,
  currentConversation,
  findReply,
  listConversations,
  openConversation,
  readMessages,
  requireConversation,
  type StoredMessage,
  supersedeFrom,
} from "./conversations";

/** A history page without a `limit`, and the longest that can be asked for. */
const PAGE = 100;
const LONGEST_PAGE = 500;

/**
 * Blanks around the name are cut off, and a name that is blank throughout is refused with 400
 * before a conversation is looked up under it.
 */
function readSurface(given: ReplyRecord): string {
  const surface = asText(given.surface).trim();
  if (!surface) throw new Refusal(400, "Say which chat surface asks.");
  return surface;
}

const contextOf = (given: ReplyRecord) => (isRecord(given.context) ? given.context : undefined);

/** The conversation that a request names, else its surface's current one. */
function conversationOf(store: Store, seat: Seat, given: ReplyRecord): Conversation {
  // A given id wins, and the surface then isn't read, so that a request with conv_id may leave it
  // out.
  const id = asText(given.conv_id);
  return id ? requireConversation(store, seat, id) : currentConversation(store, seat, readSurface(given));
}

/** What a member may change: of a colleague's shared conversation all but who sees it. */
function readChange(store: Store, seat: Seat, conversation: Conversation, given: ReplyRecord) {
  const { title, pinned, visibility } = given;
  if (title !== undefined && !asText(title).trim()) throw new Refusal(400, "A conversation needs a name.");
  if (pinned !== undefined && typeof pinned !== "boolean") throw new Refusal(400, "Say whether it is pinned.");
  if (visibility !== undefined && visibility !== "private" && visibility !== "firm") {
    throw new Refusal(400, "A conversation is private or open to your firm.");
  }
  // Whoever sends `visibility` for a colleague's conversation is refused, even with the value that
  // it has already; title and pin stay open to them.
  if (visibility && conversation.account_id !== seat.account_id) {
    throw new Refusal(403, "Only the member who began this conversation can change who sees it.");
  }
  if (visibility === "firm" && !conversation.org_id) {
    throw new Refusal(400, "You belong to no firm that could see this conversation.");
  }
  // Without an org_id there is no firm whose rule could forbid it, so that such a conversation
  // passes.
  if (visibility === "private" && conversation.org_id && !allowsPrivate(store, conversation.org_id)) {
    throw new Refusal(403, "Your firm keeps its conversations open to every member.");
  }
  // A title that wasn't given stays undefined. Blanks go before the cut, so that they don't use up
  // the 200 characters.
  return { title: title === undefined ? undefined : asText(title).trim().slice(0, 200), pinned, visibility } as const;
}

/** Conversations with the House: threads, turns, history and what changed since the last visit. */
export const chatRoutes: Routes = ({ members }, { store }) => {
  conversationTables(store);

  members.get("/workspace/chat-threads/current", ({ seat, given }) => ({
    conv_id: currentConversation(store, seat, readSurface(given), asText(given.current_id)).id,
  }));

  members.get("/workspace/chat-threads", ({ seat, given }) => ({
    threads: listConversations(store, seat, readSurface(given), asText(given.current_id)).map((thread) => ({
      id: thread.id,
      title: thread.title || "New conversation",
      pinned: thread.pinned === 1,
      visibility: thread.visibility,
      last_ts: thread.last_at,
      by_me: thread.account_id === seat.account_id,
      created_by_name: thread.created_by_name,
    })),
  }));

  members.post("/workspace/chat-threads", ({ seat, given }) => ({
    id: openConversation(store, seat, readSurface(given)).id,
  }));

  members.patch("/workspace/chat-threads/:id", ({ seat, id, given }) => {
    const conversation = requireConversation(store, seat, id);
    // The change is read, and refused if need be, before changeConversation is called: one bad
    // field leaves the others unchanged too.
    changeConversation(store, id, readChange(store, seat, conversation, given));
    return {};
  });

  members.delete("/workspace/chat-threads/:id", ({ seat, id }) => {
    archiveConversation(store, seat, requireConversation(store, seat, id));
    return {};
  });

  members.get("/workspace/chat-history", ({ seat, given }) => {
    const conversation = conversationOf(store, seat, given);
    const limit = askedLimit(given.limit, PAGE, LONGEST_PAGE);
    const { messages, more } = readMessages(store, conversation.id, { before: asText(given.before), limit });
    // Where colleagues write in one conversation, their words carry a name and the reader's own an
    // empty one.
    const own = ({ who, account_id }: StoredMessage) => who === "user" && account_id === seat.account_id;
    const shown = (message: StoredMessage) => ({
      id: message.id,
      who: message.who,
      text: message.text,
      partial: message.partial === 1,
      clipped: message.clipped === 1,
      by_name: own(message) ? "" : message.by_name,
      context: message.context ? JSON.parse(message.context) : {},
    });
    return { conv_id: conversation.id, has_more: more, messages: messages.map(shown) };
  });

  members.post("/workspace/chat-turn", ({ seat, member, given }) => {
    const conversation = conversationOf(store, seat, given);
    // Both messages go into one transaction, so that no question is kept without the reply whose
    // id the page needs to close it.
    return store.inTransaction(() => {
      // A turn of attachments alone is remembered by its note.
      const text = asText(given.user_text) || asText(given.note);
      const asked = addMessage(store, seat, conversation, { who: "user", text, byName: member.name });
      const reply = addMessage(store, seat, conversation, { who: "house", text: "", closed: false });
      return { conv_id: conversation.id, user_id: asked.id, reply_id: reply.id, clipped: asked.clipped };
    });
  });

  members.patch("/workspace/chat-turn/:id", ({ seat, id, given }) => {
    const reply = findReply(store, seat, id);
    if (!reply) throw new Refusal(404, "That reply is no longer there.");
    if (reply.account_id !== seat.account_id) {
      throw new Refusal(403, "Only the member whom the House answered can change this reply.");
    }
    // Nothing but a literal true marks a reply as cut short; the string “true” doesn't.
    const partial = given.partial === true;
    return closeReply(store, id, { text: asText(given.assistant_text), partial, context: contextOf(given) });
  });

  members.post("/workspace/chat-turn/:id/supersede", ({ seat, id }) => ({
    superseded: supersedeFrom(store, seat, id),
  }));

  members.post("/workspace/chat-log", ({ seat, member, given }) => {
    const conversation = conversationOf(store, seat, given);
    const reply = { text: asText(given.assistant_text), partial: given.partial === true, context: contextOf(given) };
    store.inTransaction(() => {
      addMessage(store, seat, conversation, { who: "user", text: asText(given.user_text), byName: member.name });
      addMessage(store, seat, conversation, { who: "house", ...reply });
    });
    return {};
  });

  /** What others have filed and written since the member was last here, before this session, and what they keep. */
  members.get("/workspace/briefing", ({ seat, session }) => {
    // Without an earlier session max gives null. The news is then compared with "", which any date
    // exceeds, but both counts are answered as 0.
    const last = store.first<{ at: string | null }>(
      "select max(last_seen_at) as at from sessions where account_id = ? and id <> ? and last_seen_at < ?",
      seat.account_id,
      session.id,
      session.created_at,
    )?.at;
    // The counts of new and of saved documents are taken from these, 200 at most.
    const recent = searchDocuments(store, seat, "", { limit: 200 });
    const news = recent.filter(
      (document) => document.account_id !== seat.account_id && document.created_at > (last ?? ""),
    );
    const rewritten = findNotes(store, seat).filter(
      (note) => note.account_id !== seat.account_id && note.updated_at > (last ?? ""),
    );
    // A document of the member's own counts as saved if its source has a surface or a url; one
    // with neither doesn't.
    const isSaved = ({ account_id, source }: VaultDocument) => {
      const { surface, url } = parsedRecord(source);
      return account_id === seat.account_id && Boolean(surface || url);
    };
    return {
      state: "ok",
      last_seen: last ?? undefined,
      new_docs: last ? news.length : 0,
      activity: last ? news.length + rewritten.length : 0,
      saves: recent.filter(isSaved).length,
    };
  });
};

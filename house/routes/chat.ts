import { asRecord, asText, isRecord, type ReplyRecord } from "../../src/session/replyFields";
import { allowsPrivate } from "../accounts";
import { askedLimit } from "../askedLimit";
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
} from "../records/conversations";
import { searchDocuments } from "../records/documents";
import { Refusal } from "../refusal";
import { type Routes, requireMember, type SignedIn } from "../sessions";

/** A history page without a `limit`, and the longest that can be asked for. */
const PAGE = 100;
const LONGEST_PAGE = 500;

/** Members paste whole documents; the House shortens them itself. */
const pasted = { bodyLimit: 16 * 1024 * 1024 };

function readSurface(given: ReplyRecord): string {
  const surface = asText(given.surface).trim();
  if (!surface) throw new Refusal(400, "Say which chat surface asks.");
  return surface;
}

const contextOf = (given: ReplyRecord) => (isRecord(given.context) ? given.context : undefined);

/** Conversations with the House: threads, turns, history and what changed since the last visit. */
export const chatRoutes: Routes = (app, house) => {
  const { store } = house;
  conversationTables(store);

  /** The conversation that a turn names, else the surface's current one. */
  const conversationOf = ({ seat }: SignedIn, given: ReplyRecord): Conversation => {
    const id = asText(given.conv_id);
    return id ? requireConversation(store, seat, id) : currentConversation(store, seat, readSurface(given));
  };

  const ownConversation = ({ seat }: SignedIn, id: string): Conversation => {
    const conversation = requireConversation(store, seat, id);
    if (conversation.account_id !== seat.account_id) {
      throw new Refusal(403, "Only the member who began this conversation can change it.");
    }
    return conversation;
  };

  app.get("/workspace/chat-threads/current", (request) => {
    const { seat } = requireMember(house, request);
    const asked = asRecord(request.query);
    return { conv_id: currentConversation(store, seat, readSurface(asked), asText(asked.current_id)).id };
  });

  app.get("/workspace/chat-threads", (request) => {
    const { seat } = requireMember(house, request);
    const asked = asRecord(request.query);
    return {
      threads: listConversations(store, seat, readSurface(asked), asText(asked.current_id)).map((thread) => ({
        id: thread.id,
        title: thread.title || "New conversation",
        pinned: thread.pinned === 1,
        visibility: thread.visibility,
        last_ts: thread.last_at,
        by_me: thread.account_id === seat.account_id,
        created_by_name: thread.created_by_name,
      })),
    };
  });

  app.post("/workspace/chat-threads", (request) => {
    const { seat } = requireMember(house, request);
    return { id: openConversation(store, seat, readSurface(asRecord(request.body))).id };
  });

  app.patch<{ Params: { id: string } }>("/workspace/chat-threads/:id", (request) => {
    const conversation = ownConversation(requireMember(house, request), request.params.id);
    const { title, pinned, visibility } = asRecord(request.body);
    if (title !== undefined && !asText(title).trim()) throw new Refusal(400, "A conversation needs a name.");
    if (pinned !== undefined && typeof pinned !== "boolean") throw new Refusal(400, "Say whether it is pinned.");
    if (visibility !== undefined && visibility !== "private" && visibility !== "firm") {
      throw new Refusal(400, "A conversation is private or open to your firm.");
    }
    if (visibility === "firm" && !conversation.org_id) {
      throw new Refusal(400, "You belong to no firm that could see this conversation.");
    }
    if (visibility === "private" && conversation.org_id && !allowsPrivate(store, conversation.org_id)) {
      throw new Refusal(403, "Your firm keeps its conversations open to every member.");
    }
    changeConversation(store, conversation.id, {
      title: title === undefined ? undefined : asText(title).trim().slice(0, 200),
      pinned,
      visibility,
    });
    return {};
  });

  app.delete<{ Params: { id: string } }>("/workspace/chat-threads/:id", (request) => {
    archiveConversation(store, ownConversation(requireMember(house, request), request.params.id).id);
    return {};
  });

  app.get("/workspace/chat-history", (request) => {
    const { seat } = requireMember(house, request);
    const asked = asRecord(request.query);
    const id = asText(asked.conv_id);
    const conversation = id
      ? requireConversation(store, seat, id)
      : currentConversation(store, seat, readSurface(asked));
    const limit = askedLimit(asked.limit, PAGE, LONGEST_PAGE);
    const { messages, more } = readMessages(store, conversation.id, { before: asText(asked.before), limit });
    const shown = (message: StoredMessage) => ({
      id: message.id,
      who: message.who,
      text: message.text,
      partial: message.partial === 1,
      clipped: message.clipped === 1,
      by_name: message.who === "user" && message.account_id === seat.account_id ? "" : message.by_name,
      context: message.context ? JSON.parse(message.context) : {},
    });
    return { conv_id: conversation.id, has_more: more, messages: messages.map(shown) };
  });

  app.post("/workspace/chat-turn", pasted, (request) => {
    const signedIn = requireMember(house, request);
    const { seat, member } = signedIn;
    const given = asRecord(request.body);
    const conversation = conversationOf(signedIn, given);
    return store.inTransaction(() => {
      // A turn of attachments alone is remembered by its note.
      const text = asText(given.user_text) || asText(given.note);
      const asked = addMessage(store, seat, conversation, { who: "user", text, byName: member.name });
      const reply = addMessage(store, seat, conversation, { who: "house", text: "", closed: false });
      return { conv_id: conversation.id, user_id: asked.id, reply_id: reply.id, clipped: asked.clipped };
    });
  });

  app.patch<{ Params: { id: string } }>("/workspace/chat-turn/:id", pasted, (request) => {
    const { seat } = requireMember(house, request);
    const reply = findReply(store, seat, request.params.id);
    if (!reply) throw new Refusal(404, "That reply is no longer there.");
    const given = asRecord(request.body);
    return closeReply(store, reply.id, {
      text: asText(given.assistant_text),
      partial: given.partial === true,
      context: contextOf(given),
    });
  });

  app.post<{ Params: { id: string } }>("/workspace/chat-turn/:id/supersede", (request) => {
    const { seat } = requireMember(house, request);
    return { superseded: supersedeFrom(store, seat, request.params.id) };
  });

  app.post("/workspace/chat-log", pasted, (request) => {
    const signedIn = requireMember(house, request);
    const { seat, member } = signedIn;
    const given = asRecord(request.body);
    const conversation = conversationOf(signedIn, given);
    store.inTransaction(() => {
      addMessage(store, seat, conversation, { who: "user", text: asText(given.user_text), byName: member.name });
      addMessage(store, seat, conversation, {
        who: "house",
        text: asText(given.assistant_text),
        partial: given.partial === true,
        context: contextOf(given),
      });
    });
    return {};
  });

  /** What others have filed since the member was last here, before this session. */
  app.get("/workspace/briefing", (request) => {
    const { seat, session } = requireMember(house, request);
    const last = store.first<{ at: string | null }>(
      "select max(last_seen_at) as at from sessions where account_id = ? and id <> ? and last_seen_at < ?",
      seat.account_id,
      session.id,
      session.created_at,
    )?.at;
    const recent = searchDocuments(store, seat, "", { limit: 200 });
    const news = recent.filter(
      (document) => document.account_id !== seat.account_id && document.created_at > (last ?? ""),
    );
    return { state: "ok", last_seen: last ?? undefined, new_docs: last ? news.length : 0 };
  });
};

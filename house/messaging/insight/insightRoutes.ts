/*
 * Serves what can be derived from conversations: the linked purchase, an overview of people,
 * files, links and cards, the assistant's answers, and a search. The routes under a conversation's
 * id call requireChat with the seat before they read, because the readers after it are given only
 * the chat's id. Search has no such id and limits itself to the seat's chats in its query.
 * Everything is worked out anew for each request and nothing is stored.
 */
import { conversationTitle } from "../../../src/messaging/conversations/conversationLabels";
import { readConversation } from "../../../src/messaging/conversations/conversationRecords";
import { isHouseRole } from "../../../src/session/houseRoles";
import { asText, parsedRecord } from "../../../src/session/requests/replyFields";
import type { Seat } from "../../accounts";
import { hasConcluded, rooms, statusLabelOf } from "../../rooms/rooms";
import { homeOf } from "../../rooms/shownRoom";
import type { Routes } from "../../routes";
import type { Store } from "../../store";
import type { SharedCard } from "../cards";
import { type Chat, membersOf, requireChat } from "../chats";
import { listChats } from "../conversationList";
import { type Message, readMessages } from "../messages";
import { namesOf } from "../people";
import { avatarsOf } from "../profiles";
import { assistChat, intelOf } from "./assist";
import { spokenIn } from "./spoken";

const MOST_HITS = 40;
const AROUND = 40;

/**
 * The cast checks nothing at run time. A message whose meta holds no card gives undefined, and
 * cardsIn leaves it out.
 */
const cardOf = ({ meta }: Message) => parsedRecord(meta).card as SharedCard | undefined;

/** The cards of a conversation, each with its message. */
const cardsIn = (store: Store, chatId: string) =>
  readMessages(store, chatId).flatMap((message) => {
    const card = message.deleted ? undefined : cardOf(message);
    return card ? [{ ...card, message_id: message.id }] : [];
  });

/**
 * The purchase that a conversation is about: one of the reader's own, or to the House's people one of any member's, of a
 * home that lies there as a card; in a member's conversation with the House their latest one.
 */
function dealOf(store: Store, seat: Seat, chat: Chat) {
  const people = isHouseRole(seat.role) ? membersOf(store, chat) : [seat];
  const open = people.flatMap((person) => rooms.of(store, person)).filter((room) => !hasConcluded(room));
  const shared = new Set(cardsIn(store, chat.id).map(({ ref_id }) => ref_id));
  // For the House's people, open runs member by member, so of several matches the one furthest
  // down that list wins. The last open room is the fallback only where the chat has a handoff.
  return open.findLast(({ ref }) => shared.has(ref)) ?? (chat.handoff ? open.at(-1) : undefined);
}

/** A few words on each side of what was found. */
function snippetOf(text: string, query: string): string {
  // Only the text is lowered here, so the query has to come in lower case.
  const at = text.toLowerCase().indexOf(query);
  const from = Math.max(at - AROUND, 0);
  // A match of 5 characters at 100 in a text of 300 is cut from 60 to 145, with an ellipsis on
  // both sides. A match at 10 starts from 0 and has none in front.
  const end = at + query.length + AROUND;
  return `${from > 0 ? "…" : ""}${text.slice(from, end).replace(/\s+/g, " ")}${end < text.length ? "…" : ""}`;
}

/** What can be found and made out in conversations. */
export const insightRoutes: Routes = ({ members }, { store }) => {
  members.get("/messaging/conversations/:id/deal", ({ seat, id }) => {
    const deal = dealOf(store, seat, requireChat(store, seat, id));
    if (!deal) return { linked: false };
    const { project, community } = homeOf(store, deal);
    const { status } = deal;
    const execution_ready = status === "signing";
    return { linked: true, project, community, status_label: statusLabelOf(deal), status, execution_ready };
  });

  members.get("/messaging/conversations/:id/context", ({ seat, id }) => {
    const people = membersOf(store, requireChat(store, seat, id));
    const avatars = avatarsOf(store);
    const messages = readMessages(store, id).filter(({ deleted }) => !deleted);
    const filesOf = (kind: Message["kind"]) =>
      messages
        .filter((message) => message.kind === kind)
        .map((message) => ({ message_id: message.id, ...parsedRecord(message.meta) }));
    // The last character may not be punctuation, so an address that ends a sentence comes without
    // the full stop. The Set below drops repeats.
    const addresses = messages.flatMap(({ body }) => body.match(/https?:\/\/[^\s<>"”]+[^\s<>"”.,;:!?)]/g) ?? []);
    return {
      participants: people.map(({ account_id, name, role, member_role }) => ({
        id: account_id,
        name,
        role,
        member_role,
        avatar_url: avatars(account_id),
      })),
      media: filesOf("image"),
      files: filesOf("file"),
      links: Array.from(new Set(addresses), (url) => ({ url })),
      cards: cardsIn(store, id),
    };
  });

  members.post("/messaging/conversations/:id/ai", ({ seat, id, given }) => {
    // The result isn't used; the call is there for its refusal. spokenIn is given no seat and so
    // can't tell who asks.
    requireChat(store, seat, id);
    return { answer: assistChat({ store, given, spoken: spokenIn(store, id), own: seat.account_id }) };
  });

  members.post("/messaging/conversations/:id/intel", ({ seat, id }) => {
    const people = membersOf(store, requireChat(store, seat, id));
    return { intel: intelOf(spokenIn(store, id), people, cardsIn(store, id)) };
  });

  members.get("/messaging/search", ({ seat, given }) => {
    const query = asText(given.q).trim().toLowerCase();
    // Every text includes the empty string, so without this a blank query would match everything.
    if (!query) return [];
    // The query narrows by membership, and the words are matched afterwards in memory. Rows come
    // newest first, so the cut keeps the 40 latest hits.
    const found = store
      .all<Message>(
        `select chat_messages.* from chat_messages join chat_members using (chat_id)
          where account_id = ? and deleted = 0 and kind <> 'system' order by position desc`,
        seat.account_id,
      )
      .filter(({ body, words }) => `${body} ${words}`.toLowerCase().includes(query))
      .slice(0, MOST_HITS);
    // The chat list is read only when there are hits to put a title on.
    const titles = new Map(
      found.length > 0
        ? listChats(store, seat)
            .map(readConversation)
            .map((each) => [each.id, conversationTitle(each)])
        : [],
    );
    const nameOf = namesOf(store);
    // The snippet comes from the body if the query is in it, and otherwise from words. A message
    // with a file counts as an attachment whichever of the two matched.
    return found.map(({ chat_id, id, sender_id, body, words, file_id }) => ({
      conversation_id: chat_id,
      message_id: id,
      conv_title: titles.get(chat_id) ?? "",
      sender_name: nameOf(sender_id),
      snippet: snippetOf(body.toLowerCase().includes(query) ? body : words, query),
      matched_in: file_id ? "attachment" : "message",
    }));
  });
};

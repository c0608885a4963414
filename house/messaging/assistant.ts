import { stripDirectives } from "../../src/chat/directives/stripDirectives";
import { parseQuestionDirective } from "../../src/chat/questions/questionDirective";
import { HOUSE_ASSISTANT_SENDER_ID } from "../../src/messaging/conversations/conversationRecords";
import { isHouseRole } from "../../src/session/houseRoles";
import { asText } from "../../src/session/requests/replyFields";
import { composeReply } from "../conversations/concierge/composeReply";
import { withoutCards } from "../conversations/concierge/markup";
import type { Speaker } from "../conversations/concierge/question";
import type { Reply } from "../conversations/concierge/replyStream";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";
import type { Chat } from "./chats";
import { addMessage, type Message, readMessages, tellMessage } from "./messages";
import { postMessage } from "./posting";

/** How many messages the assistant looks back on. */
const REMEMBERED = 12;

/** “Show my calendar” opens nothing here. */
const ELSEWHERE = /“(?:Show|Open|Map)\b[^”]*”(?= \w+s\b)/g;

/** The concierge's reply as plain words: a conversation between people has no cards. */
function plainReply({ text, closing = [] }: Reply): string {
  const { request } = parseQuestionDirective(text);
  const questions = (request?.questions ?? []).map(({ prompt, options }) => `${prompt} ${options.join(" · ")}`);
  const said = stripDirectives(text).trim();
  return [closing.length > 0 ? withoutCards(said) : said, request?.introduction, ...questions]
    .filter(Boolean)
    .join("\n")
    .replace(ELSEWHERE, "$& in the concierge")
    .replace("Attach it here", "Attach it in the concierge");
}

/** What the assistant says to a member at the end of their conversation with the House. */
export function assistantReply(store: Store, chat: Chat, speaker: Speaker): string {
  const messages = readMessages(store, chat.id, { limit: REMEMBERED }).map(({ sender_id, body }) => ({
    role: sender_id === HOUSE_ASSISTANT_SENDER_ID ? "assistant" : "user",
    content: body,
  }));
  return plainReply(composeReply(store, speaker, { messages, conversation_id: chat.id, surface: "client-messages" }));
}

/**
 * A member writes a text. In their conversation with the House the assistant answers them, until somebody of the House has
 * written there.
 */
export function say(house: House, chat: Chat, speaker: Speaker, given: unknown): Message {
  const { store } = house;
  const words = asText(given).trim();
  if (!words) throw new Refusal(400, "There is nothing to send.");
  const message = postMessage(house, chat, speaker.seat, { body: words });
  if ((chat.handoff === "assistant" || chat.handoff === "requested") && !isHouseRole(speaker.seat.role)) {
    const body = assistantReply(store, chat, speaker);
    tellMessage(store, addMessage(store, chat, { sender_id: HOUSE_ASSISTANT_SENDER_ID, body }));
  }
  return message;
}

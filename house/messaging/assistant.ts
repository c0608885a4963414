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
import { type Chat, touchChat } from "./chats";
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

/** What the assistant doesn't answer is for the House's people, who read along in any case. */
const TO_PEOPLE = "The Desk reads what you write here, and answers you here.";

const isOfAssistant = ({ sender_id }: Message) => sender_id === HOUSE_ASSISTANT_SENDER_ID;

/** What the assistant says to a member at the end of their conversation with the House. */
export function assistantReply(store: Store, chat: Chat, speaker: Speaker): string {
  const messages = readMessages(store, chat.id, { limit: REMEMBERED }).map((message) => ({
    role: isOfAssistant(message) ? "assistant" : "user",
    content: message.body,
  }));
  const reply = composeReply(store, speaker, { messages, conversation_id: chat.id, surface: "client-messages" });
  return reply.isForPeople ? TO_PEOPLE : plainReply(reply);
}

/**
 * A member writes a text. In their conversation with the House the assistant answers them or calls its people, until one of
 * these has written there.
 */
export function say(house: House, chat: Chat, speaker: Speaker, given: unknown): Message {
  const { store } = house;
  const words = asText(given).trim();
  if (!words) throw new Refusal(400, "There is nothing to send.");
  const message = postMessage(house, chat, speaker.seat, { body: words });
  if ((chat.handoff === "assistant" || chat.handoff === "requested") && !isHouseRole(speaker.seat.role)) {
    const body = assistantReply(store, chat, speaker);
    if (body === TO_PEOPLE) touchChat(store, chat.id, { handoff: "requested" });
    // It stands above what else is written for them.
    const isSaid =
      body === TO_PEOPLE && readMessages(store, chat.id, { limit: REMEMBERED }).findLast(isOfAssistant)?.body === body;
    if (!isSaid) tellMessage(store, addMessage(store, chat, { sender_id: HOUSE_ASSISTANT_SENDER_ID, body }));
  }
  return message;
}

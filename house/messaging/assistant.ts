import { stripDirectives } from "../../src/chat/directives/stripDirectives";
import { parseQuestionDirective } from "../../src/chat/questions/questionDirective";
import { HOUSE_ASSISTANT_SENDER_ID } from "../../src/messaging/conversations/conversationRecords";
import { isHouseRole } from "../../src/session/houseRoles";
import { composeReply } from "../conversations/concierge/composeReply";
import type { Speaker } from "../conversations/concierge/question";
import type { House } from "../sessions";
import type { Store } from "../store";
import type { Chat } from "./chats";
import { addMessage, readMessages, tellMessage } from "./messages";

/** How many messages the assistant looks back on. */
const REMEMBERED = 12;

/** The concierge's reply as plain words: a conversation between people has no cards that ask. */
function plainReply(reply: string): string {
  const { request } = parseQuestionDirective(reply);
  const questions = (request?.questions ?? []).map(({ prompt, options }) => `${prompt} ${options.join(" · ")}`);
  return [stripDirectives(reply).trim(), request?.introduction, ...questions].filter(Boolean).join("\n");
}

/** What the assistant says to a member at the end of their conversation with the House. */
export function assistantReply(store: Store, chat: Chat, speaker: Speaker): string {
  const messages = readMessages(store, chat.id, { limit: REMEMBERED }).map(({ sender_id, body }) => ({
    role: sender_id === HOUSE_ASSISTANT_SENDER_ID ? "assistant" : "user",
    content: body,
  }));
  return plainReply(composeReply(store, speaker, { messages, surface: "client-concierge" }).text);
}

/** In their conversation with the House a member is answered by the assistant, until somebody of the House writes. */
export function answerForHouse({ store }: House, chat: Chat, speaker: Speaker): void {
  if (!chat.handoff || chat.handoff === "human" || isHouseRole(speaker.seat.role)) return;
  const body = assistantReply(store, chat, speaker);
  tellMessage(store, addMessage(store, chat, { sender_id: HOUSE_ASSISTANT_SENDER_ID, body }));
}

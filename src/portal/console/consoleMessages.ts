import type { ChatMessage } from "../../chat/memory/chatMessage";
import { transcriptQuestionText } from "../../chat/questions/questionHistory";
import type { AiMessage } from "../../chat/stream/aiStreamTypes";
import { tabStorage } from "../../shell/browserStorage";
import type { InlineCard } from "../../workspace/cards/inlineCard";
import { isCopyOf } from "../../workspace/cards/repeatedCard";
import { isMember, type ThreadMessages } from "../../workspace/conversation/threadMessages";

/** How many messages stay when the next one is sent, which is also what the model reads. */
const KEPT_MESSAGES = 12;

let messagesSoFar = 0;
export const nextConsoleMessageId = (): string => {
  messagesSoFar += 1;
  return `cm-${messagesSoFar}`;
};

/** The conversation that the console holds under a view, for as long as the tab is open. */
export function consoleConversationId(module: string): string {
  const key = `zorv_console_cid_${module}`;
  const known = tabStorage.read(key);
  if (known) return known;
  const letters = Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) => (byte % 36).toString(36));
  const id = `cons-${letters.join("")}`;
  // Where nothing is kept, every asking must find the same one.
  return tabStorage.write(key, id) ? id : `cons-${module.toLowerCase()}`;
}

export function keepNewest(messages: ThreadMessages): void {
  for (const id of messages.ids().slice(0, -KEPT_MESSAGES)) messages.remove(id);
}

/** The messages as the model reads them. One that only carries a card says nothing. */
export const modelMessages = (messages: readonly ChatMessage[]): AiMessage[] =>
  messages
    .map((message): AiMessage & { content: string } => ({
      role: isMember(message) ? "user" : "assistant",
      content: message.ask ? transcriptQuestionText(message.text, message.ask) : message.text,
    }))
    .filter(({ content }) => content !== "");

/** A card brought up to date by its copy: what is new wins, value by value. */
const merged = (card: InlineCard, next: InlineCard): InlineCard => ({
  ...card,
  ...next,
  args: { ...card.args, ...next.args },
  fields: { ...card.fields, ...next.fields },
  data: { ...card.data, ...next.data },
});

export const withMergedCard = (cards: readonly InlineCard[], next: InlineCard): readonly InlineCard[] =>
  cards.some((card) => isCopyOf(card, next))
    ? cards.map((card) => (isCopyOf(card, next) ? merged(card, next) : card))
    : [...cards, next];

const holderOf = (messages: ThreadMessages, card: InlineCard) =>
  messages.all().findLast(({ inlineCards }) => inlineCards?.some((each) => isCopyOf(each, card)));

/** Whether a card stands in the conversation already. */
export const holdsCard = (messages: ThreadMessages, card: InlineCard): boolean =>
  holderOf(messages, card) !== undefined;

/** Brings a card up to date where it stands, or adds it to what the House said last. */
export function placeCard(messages: ThreadMessages, card: InlineCard): void {
  const { localId, inlineCards = [] } =
    holderOf(messages, card) ??
    messages.all().findLast((message) => !isMember(message)) ??
    messages.append({ who: "agent", text: "", localId: nextConsoleMessageId() });
  messages.patch(localId, { inlineCards: withMergedCard(inlineCards, card) });
}

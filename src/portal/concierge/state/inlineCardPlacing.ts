import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { getMandateDraft } from "../../../mandates/drafts/mandateDraftStore";
import { cardToKeep, syncMandateCardDraft } from "../../../mandates/drafts/mandateNews";
import { forecastFromInlineCard } from "../../../market/forecast/forecastRecords";
import { asList, isRecord } from "../../../session/requests/replyFields";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import { normalizeInlineCard } from "../../../workspace/cards/normalizeInlineCard";
import { isCopyOf, withCard } from "../../../workspace/cards/repeatedCard";
import { isMember, type ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { currentThread, type TerminalStore } from "../../state/terminalStore";

declare module "../../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    /** What the House proposes with a reply. */
    inlineCards?: readonly InlineCard[];
    /** The same for another member, who is named where the conversation tells: it is only read. */
    othersCards?: { name: string; cards: readonly InlineCard[] };
  }
}

/** The cards of the conversation on screen. A mandate may have been recorded by another view of it. */
export function shownCards(store: TerminalStore): InlineCard[] {
  const shown = currentThread(store.get());
  const cards = shown
    ? store
        .messagesOf(shown.id)
        .all()
        .flatMap(({ inlineCards = [] }) => inlineCards)
    : [];
  const isRecorded = ({ dedup_key = "" }: InlineCard) => getMandateDraft(dedup_key)?.status === "confirmed";
  return cards.map((card) => (isRecorded(card) ? { ...card, status: "confirmed" } : card));
}

/** Changes a card wherever the conversation has it: a reply may have taken it further down meanwhile. */
export function changeCard(messages: ThreadMessages, card: InlineCard, changes: Partial<InlineCard>): void {
  const isMeant = (each: InlineCard) => isCopyOf(each, card);
  for (const { localId, inlineCards = [] } of messages.all()) {
    if (!inlineCards.some(isMeant)) continue;
    messages.patch(localId, {
      inlineCards: inlineCards.map((each) => (isMeant(each) ? { ...each, ...changes } : each)),
    });
  }
}

/** Shows a card in its conversation, where it stands already, else below the House's newest message. */
export function placeInlineCard(store: TerminalStore, arrived: InlineCard): void {
  const shown = currentThread(store.get());
  const card = cardToKeep(arrived);
  if (!shown || (card.thread_id && card.thread_id !== shown.convId && card.thread_id !== shown.id)) return;
  const { running } = store.get().concierge;
  if (running?.threadId === shown.id) running.takeCard(card);
  syncMandateCardDraft(card, shown.convId || shown.id);
  const messages = store.messagesOf(shown.id);
  const thread = messages.all();
  const forecast = forecastFromInlineCard(card);
  if (forecast) {
    // It is a part of the answer, not a card to decide on.
    const answer = thread.findLast((message) => !isMember(message));
    if (answer) messages.patch(answer.localId, { forecast });
    return;
  }
  const { localId, inlineCards = [] } =
    thread.find((message) => message.inlineCards?.some((each) => isCopyOf(each, card))) ??
    thread.findLast((message) => !isMember(message)) ??
    messages.append({ who: "agent", text: "" });
  messages.patch(localId, { inlineCards: withCard(inlineCards, card) });
}

/**
 * The cards that were stored with a reply, and the forecast that one of them was. Whatever was on its way by then waits
 * for the member again.
 */
export function readStoredCards(stored: unknown): Pick<ChatMessage, "inlineCards" | "forecast"> {
  const cards = asList(stored).filter(isRecord);
  const forecast = cards.map(forecastFromInlineCard).find((found) => found !== null);
  const inlineCards = cards
    .filter((card) => !forecastFromInlineCard(card))
    .map((card) => normalizeInlineCard(card))
    .map((card): InlineCard => (card.status === "processing" ? { ...card, status: "pending_confirmation" } : card));
  return { ...(inlineCards.length > 0 && { inlineCards }), ...(forecast && { forecast }) };
}

import { asList, asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";

/** What a card that the House keeps with a reply has become: null once it is dismissed, itself where another one was decided. */
type CardDecision = <Card extends ReplyRecord>(kept: Card) => Card | null;

/** Since the page began: a reply may be stored later than its card was decided, or once more. */
const decisions: CardDecision[] = [];
registerSessionCacheCleaner(() => {
  decisions.length = 0;
});

export const noteCardDecision = (decision: CardDecision): void => void decisions.push(decision);

/** Cards as they were decided, without those that were dismissed. */
export const asDecided = <Card extends ReplyRecord>(cards: readonly Card[]): Card[] =>
  cards
    .map((card) => decisions.reduce<Card | null>((now, decide) => now && decide(now), card))
    .filter((card) => card !== null);

interface KeptCards {
  inline_cards?: object[];
  card_dismissed?: boolean;
}

/** What a reply keeps beside its text, with its cards as they were decided; the same record where none was. */
export function withCardDecisions<Context extends KeptCards>(context: Context): Context {
  const kept = asList(context.inline_cards).map(asRecord);
  const cards = asDecided(kept);
  if (cards.length === kept.length && cards.every((card, at) => card === kept[at])) return context;
  return { ...context, inline_cards: cards, ...(cards.length < kept.length && { card_dismissed: true }) };
}

import { asList, asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";

/** What a card that the House keeps with a reply has become: null once it is dismissed, itself where another one was decided. */
type CardDecision = (kept: ReplyRecord) => ReplyRecord | null;

/** Since the page began: a reply may be stored later than its card was decided, or once more. */
const decisions: CardDecision[] = [];
registerSessionCacheCleaner(() => {
  decisions.length = 0;
});

export const noteCardDecision = (decision: CardDecision): void => void decisions.push(decision);

interface KeptCards {
  inline_cards?: object[];
  card_dismissed?: boolean;
}

/** What a reply keeps beside its text, with its cards as they were decided; the same record where none was. */
export function withCardDecisions<Context extends KeptCards>(context: Context): Context {
  const kept = asList(context.inline_cards).map(asRecord);
  const cards = kept.flatMap(
    (card) => decisions.reduce<ReplyRecord | null>((now, decide) => now && decide(now), card) ?? [],
  );
  if (cards.length === kept.length && cards.every((card, at) => card === kept[at])) return context;
  return { ...context, inline_cards: cards, ...(cards.length < kept.length && { card_dismissed: true }) };
}

import type { ChatHistoryMessage } from "../../../chat/memory/chatHistory";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { readTurnContext } from "../../../chat/memory/chatTurns";
import { hydrateQuestionMessage } from "../../../chat/questions/questionHistory";
import { webRunIdsFromContext } from "../../../chat/webResults/webResultRuns";
import { asRecord } from "../../../session/requests/replyFields";
import { readFilingResult } from "../../../vault/filing/storedFiling";
import { NOTHING_SAID } from "../../../workspace/conversation/threadMessages";
import { readStoredCards } from "./inlineCardPlacing";

/** A stored message as the thread shows it: its question card, answer and web searches, after the receipt of what was filed. */
export function readStoredMessage(stored: ChatHistoryMessage): ChatMessage[] {
  const { id, clipped, by_name, context } = stored;
  const fromMember = stored.who === "user";
  const isUnsaid = !fromMember && stored.text === NOTHING_SAID;
  const kept = readTurnContext(context);
  const message: ChatMessage = hydrateQuestionMessage({
    id,
    localId: id,
    who: fromMember ? "client" : by_name ? "staff" : "agent",
    text: isUnsaid ? "" : stored.text,
    partial: isUnsaid || stored.partial,
    clipped,
    by_name,
    webRunIds: webRunIdsFromContext(context) ?? undefined,
    ...readStoredCards(kept.inline_cards),
    ...(kept.card_dismissed === true && { cardDismissed: true }),
  });
  const receipt = fromMember ? {} : asRecord(kept.filing);
  const filing = readFilingResult(receipt);
  if (!filing) return [message];
  return [{ who: "agent", text: "", card: { type: "filing", ...filing, sell: receipt.sell === true } }, message];
}

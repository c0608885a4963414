import type { ChatHistoryMessage } from "../../../chat/memory/chatHistory";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { readTurnContext } from "../../../chat/memory/chatTurns";
import { hydrateQuestionMessage } from "../../../chat/questions/questionHistory";
import { webRunIdsFromContext } from "../../../chat/webResults/webResultRuns";
import { asRecord, asText } from "../../../session/requests/replyFields";
import { readFilingResult } from "../../../vault/filing/storedFiling";
import { NOTHING_SAID } from "../../../workspace/conversation/threadMessages";
import { readStoredCards } from "./inlineCardPlacing";

/**
 * A stored message as the thread shows it: its question card, answer and web searches, after the receipt of what was filed.
 * Its cards are as a member's page sent them. They are the reader's own only if the message right before it, `asked`, is:
 * a colleague could have them do something else than they say.
 */
export function readStoredMessage(stored: ChatHistoryMessage, asked?: ChatHistoryMessage, ownName = ""): ChatMessage[] {
  const { clipped, by_name, context } = stored;
  const id = stored.id || undefined;
  const fromMember = stored.who === "user";
  const isUnsaid = !fromMember && stored.text === NOTHING_SAID;
  const kept = readTurnContext(context);
  const asker = asked?.who === "user" ? asked.by_name : undefined;
  const isOwn = asker === "" || (asker !== undefined && asker === ownName);
  const { inlineCards, forecast } = readStoredCards(kept.inline_cards);
  const message: ChatMessage = hydrateQuestionMessage({
    id,
    localId: id,
    who: fromMember ? "client" : by_name ? "staff" : "agent",
    text: isUnsaid ? "" : stored.text,
    partial: isUnsaid || stored.partial,
    clipped,
    // Replies are kept as a member's page sends them, too: nobody takes what a colleague's sent for an answer to themselves.
    by_name: by_name || (asker && !isOwn ? `to ${asker}` : ""),
    webRunIds: webRunIdsFromContext(context) ?? undefined,
    ...(forecast && { forecast }),
    ...(inlineCards && (isOwn ? { inlineCards } : { othersCards: { name: asker ?? "", cards: inlineCards } })),
    ...(kept.card_dismissed === true && { cardDismissed: true }),
    ...(isOwn && kept.project !== undefined && { project: kept.project && asText(kept.project) }),
  });
  const receipt = fromMember ? {} : asRecord(kept.filing);
  const filing = readFilingResult(receipt);
  if (!filing) return [message];
  // "Only you" would be the colleague who reads it.
  const visibility = isOwn || filing.visibility === "firm" ? filing.visibility : undefined;
  return [
    { who: "agent", text: "", card: { type: "filing", ...filing, visibility, sell: isOwn && receipt.sell === true } },
    message,
  ];
}

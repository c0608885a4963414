import { loadChatHistory } from "../../../chat/memory/chatHistory";
import { closeChatTurn, readTurnContext } from "../../../chat/memory/chatTurns";
import { asList, asRecord } from "../../../session/requests/replyFields";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import { normalizeInlineCard } from "../../../workspace/cards/normalizeInlineCard";
import { isCopyOf } from "../../../workspace/cards/repeatedCard";
import type { ConciergeThread } from "../../state/terminalRecords";
import { type TerminalStore, turnEnded } from "../../state/terminalStore";
import { keepMissedReply } from "../turn/missedReplies";

const PAGE = 500;

/** Takes a card out of all replies of a conversation that the House keeps it with; answers whether that went well. */
async function withdraw({ surface, convId = "" }: ConciergeThread, card: InlineCard): Promise<boolean> {
  let before: string | undefined;
  let hasMore = true;
  while (hasMore) {
    const options = { before, limit: PAGE, select: false };
    const page = await loadChatHistory(API_BASE_URL, getStoredToken(), surface, convId, options);
    // The member went to another conversation meanwhile.
    if (page.cancelled) continue;
    if (page.failed) return false;
    for (const { id, text, partial, context } of page.messages) {
      const kept = readTurnContext(context);
      const cards = asList(kept.inline_cards).map(asRecord);
      const others = cards.filter((each) => !isCopyOf(normalizeInlineCard(each, undefined, convId), card));
      if (others.length === cards.length) continue;
      // The House replaces text and context whole.
      const rest = { ...kept, inline_cards: others, card_dismissed: true };
      const { ok, isRefused } = await closeChatTurn(API_BASE_URL, getStoredToken(), id, text, partial, rest);
      if (!ok && !isRefused) return false;
    }
    before = page.messages[0]?.id;
    hasMore = page.hasMore && before !== undefined;
  }
  return true;
}

/** A card that the member has dismissed doesn't come back with its conversation. */
export async function forgetCard(store: TerminalStore, thread: ConciergeThread, card: InlineCard): Promise<void> {
  // The reply that brings it is stored at its end.
  await turnEnded(store, thread.id);
  const forget = () => withdraw(thread, card).catch(() => true);
  if (!(await forget())) keepMissedReply(forget);
}

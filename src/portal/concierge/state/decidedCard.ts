import { noteCardDecision, withCardDecisions } from "../../../chat/memory/cardDecisions";
import { loadChatHistory } from "../../../chat/memory/chatHistory";
import { closeChatTurn, readTurnContext } from "../../../chat/memory/chatTurns";
import { asNumber, type ReplyRecord } from "../../../session/requests/replyFields";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import { normalizeInlineCard } from "../../../workspace/cards/normalizeInlineCard";
import { isCopyOf } from "../../../workspace/cards/repeatedCard";
import type { ConciergeThread } from "../../state/terminalRecords";
import { type TerminalStore, turnEnded } from "../../state/terminalStore";
import { keepMissedReply } from "../turn/missedReplies";

const PAGE = 500;

/** Brings the cards that the House keeps with a conversation's replies to what was decided; answers whether that went well. */
async function storeDecisions({ surface, convId = "" }: ConciergeThread): Promise<boolean> {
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
      if (!id || withCardDecisions(kept) === kept) continue;
      // The House replaces text and context whole.
      const { ok, isRefused } = await closeChatTurn(API_BASE_URL, getStoredToken(), id, text, partial, kept);
      if (!ok && !isRefused) return false;
    }
    before = page.messages[0]?.id;
    hasMore = page.hasMore && before !== undefined;
  }
  return true;
}

/** Two windows that write into one reply would undo each other's. */
const inTurn = <Result>(work: () => Promise<Result>): Promise<Result> =>
  navigator.locks ? navigator.locks.request("zq cards decided", work) : work();

/**
 * What the member has made of a card stays with its conversation: a dismissed one, whose outcome is null, doesn't come back,
 * and one that was carried out isn't offered again. What another window has carried out stays so.
 */
export async function keepDecision(
  store: TerminalStore,
  thread: ConciergeThread,
  card: InlineCard,
  outcome: Partial<InlineCard> | null,
): Promise<void> {
  const changedAt = ({ changed_at }: ReplyRecord) => asNumber(changed_at) ?? 0;
  noteCardDecision((kept) => {
    const isMeant =
      kept.status !== "confirmed" &&
      !kept.confirmed_at &&
      // The House may propose the same once more.
      changedAt(kept) <= changedAt(card) &&
      isCopyOf(normalizeInlineCard(kept), card);
    if (!isMeant) return kept;
    return outcome && { ...kept, ...outcome };
  });
  // The reply that brings it is stored at its end.
  await turnEnded(store, thread.id);
  const keep = () => inTurn(() => storeDecisions(thread)).catch(() => true);
  if (!(await keep())) keepMissedReply(keep);
}

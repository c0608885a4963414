import {
  type ChatTurnReceipt,
  type ClosedTurn,
  closeChatTurn,
  closeChatTurnOnUnload,
  isReplyStored,
  logChatExchange,
  openChatTurn,
  type StoredTurnContext,
} from "../../../chat/memory/chatTurns";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import { getStoredToken } from "../../../session/sessionStore";
import { addSignOutTask } from "../../../session/signOutTasks";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { leaveWithHouse, returnToDraft, type UnsentMessage } from "../../../workspace/composer/messageDraft";
import { CONCIERGE_DRAFT } from "../composer/conciergeDraft";
import { keepMissedReply, storeMissedReplies } from "./missedReplies";

export interface TurnToRemember {
  surface: AiSurface;
  convId: string;
  /** What the member wrote, without the block of an answer. */
  message: UnsentMessage;
  /** Its text with the block, which an exchange that is logged as a whole keeps. */
  sentText: string;
  /** The message's id in the page. */
  localId: string;
  /** Describes a message without words. */
  note: string;
  /** What remains of the reply when the page goes away. */
  soFar: () => Closing;
}

/** How a turn ends, and what the House keeps beside the reply's text. */
export type Closing = [text: string, partial: boolean, context?: StoredTurnContext];

/** One exchange in the House's memory: opened when the member sends, closed exactly once. */
export interface TurnMemory {
  close(...closing: Closing): Promise<ClosedTurn>;
}

/** Opens the exchange without waiting; `onReceipt` hears the ids that the House gave its two messages. */
export function rememberTurn(turn: TurnToRemember, onReceipt: (receipt: ChatTurnReceipt) => void): TurnMemory {
  const { surface, convId, message, sentText, localId, note, soFar } = turn;
  let replyId: string | null = null;
  let closed: Closing | undefined;

  const opened = openChatTurn(API_BASE_URL, getStoredToken(), surface, convId, message.text, localId, note).then(
    (receipt) => {
      replyId = receipt.replyId;
      onReceipt(receipt);
    },
    () => {},
  );
  const keepSeen = (token: string) => {
    closeChatTurnOnUnload(API_BASE_URL, token, replyId, ...(closed ?? soFar()));
  };
  const onPageHide = () => {
    // What is on its way already may end with the page.
    keepSeen(getStoredToken());
    if (replyId) leaveWithHouse(CONCIERGE_DRAFT, message);
    // The House may never hear of it; the next page has the words again.
    else if (!closed) returnToDraft(CONCIERGE_DRAFT, message);
  };
  window.addEventListener("pagehide", onPageHide);
  // By the time the page goes, a session that was signed out can store nothing.
  const withdrawSignOutTask = addSignOutTask(({ token }) => keepSeen(token));

  return {
    close: async (text, partial, context) => {
      if (closed) return { ok: true, clipped: false };
      closed = [text, partial, context];
      await opened;
      const store = async (isAgain = false): Promise<ClosedTurn> => {
        // The member may have signed in again since the turn began.
        const token = getStoredToken();
        const reply = { id: replyId ?? "", text, partial };
        const isThere = isAgain && (await isReplyStored(API_BASE_URL, token, surface, convId, reply));
        let stored: ClosedTurn = isThere
          ? { ok: true, clipped: false }
          : await closeChatTurn(API_BASE_URL, token, replyId, text, partial, context);
        if (!replyId || stored.isRefused) {
          // Its place was never there, or went with a conversation that was archived meanwhile.
          const exchange = [sentText || note, text, convId, partial, context, isAgain] as const;
          stored = { ok: await logChatExchange(API_BASE_URL, token, surface, ...exchange), clipped: false };
        }
        if (stored.ok) withdrawSignOutTask();
        return stored;
      };
      const stored = await store();
      const stopListening = () => window.removeEventListener("pagehide", onPageHide);
      if (stored.ok) stopListening();
      else {
        // Both may have failed because the page is about to go: an iPhone doesn't ask before it does.
        setTimeout(stopListening, 5_000);
        window.addEventListener("beforeunload", stopListening, { once: true });
      }
      if (replyId && stored.ok) void storeMissedReplies();
      else if (replyId) keepMissedReply(async () => (await store(true)).ok);
      return stored;
    },
  };
}

import {
  type ChatTurnReceipt,
  type ClosedTurn,
  closeChatTurn,
  closeChatTurnOnUnload,
  logChatExchange,
  openChatTurn,
  type StoredTurnContext,
} from "../../../chat/memory/chatTurns";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import { getStoredToken } from "../../../session/sessionStore";
import { addSignOutTask } from "../../../session/signOutTasks";
import { returnToDraft, type UnsentMessage } from "../composer/conciergeDraft";
import { keepMissedReply, storeMissedReplies } from "./missedReplies";

export interface TurnToRemember {
  apiBase: string;
  surface: AiSurface;
  convId: string;
  /** What the member wrote, without the block of an answer. */
  message: UnsentMessage;
  /** Its text with the block, which an exchange that is logged as a whole keeps. */
  sentText: string;
  clientId: string;
  /** Describes a message without words. */
  note: string;
}

/** One exchange in the House's memory: opened when the member sends, closed exactly once. */
export interface TurnMemory {
  /** What the member has seen of the reply; it is what remains when the page goes away. */
  see(text: string): void;
  close(text: string, partial: boolean, context?: StoredTurnContext): Promise<ClosedTurn>;
}

/** Opens the exchange without waiting; `onReceipt` hears the ids that the House gave its two messages. */
export function rememberTurn(turn: TurnToRemember, onReceipt: (receipt: ChatTurnReceipt) => void): TurnMemory {
  const { apiBase, surface, convId, message, sentText, clientId, note } = turn;
  let seen = "";
  let replyId: string | null = null;
  let closed = false;

  const opened = openChatTurn(apiBase, getStoredToken(), surface, convId, message.text, clientId, note).then(
    (receipt) => {
      replyId = receipt.replyId;
      onReceipt(receipt);
    },
    () => {},
  );
  const keepSeen = (token: string) => closeChatTurnOnUnload(apiBase, token, replyId, seen);
  const onPageHide = () => {
    keepSeen(getStoredToken());
    // The House may never hear of it; the next page has the words again.
    if (!replyId) returnToDraft(message);
  };
  window.addEventListener("pagehide", onPageHide);
  // By the time the page goes, a session that was signed out can store nothing.
  const withdrawSignOutTask = addSignOutTask(({ token }) => keepSeen(token));

  return {
    see: (text) => {
      seen = text;
    },
    close: async (text, partial, context) => {
      if (closed) return { ok: true, clipped: false };
      closed = true;
      window.removeEventListener("pagehide", onPageHide);
      withdrawSignOutTask();
      await opened;
      // The member may have signed in again since the turn began.
      const store = () => closeChatTurn(apiBase, getStoredToken(), replyId, text, partial, context);
      if (replyId) {
        const stored = await store();
        if (stored.ok) void storeMissedReplies();
        else keepMissedReply(async () => (await store()).ok);
        return stored;
      }
      const exchange = [sentText || note, text, convId, partial, context] as const;
      return { ok: await logChatExchange(apiBase, getStoredToken(), surface, ...exchange), clipped: false };
    },
  };
}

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

export interface TurnToRemember {
  apiBase: string;
  token: string;
  surface: AiSurface;
  convId: string;
  /** What the member wrote, without the block of an answer. */
  userText: string;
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
  const { apiBase, token, surface, convId, userText, clientId, note } = turn;
  let seen = "";
  let replyId: string | null = null;
  let closed = false;

  const opened = openChatTurn(apiBase, token, surface, convId, userText, clientId, note).then(
    (receipt) => {
      replyId = receipt.replyId;
      onReceipt(receipt);
    },
    () => {},
  );
  const onPageHide = () => closeChatTurnOnUnload(apiBase, token, replyId, seen);
  window.addEventListener("pagehide", onPageHide);

  return {
    see: (text) => {
      seen = text;
    },
    close: async (text, partial, context) => {
      if (closed) return { ok: true, clipped: false };
      closed = true;
      // The reply's id may still be on its way; until it is there, only the page's end could need the listener.
      await opened;
      window.removeEventListener("pagehide", onPageHide);
      if (replyId) return closeChatTurn(apiBase, token, replyId, text, partial, context);
      const ok = await logChatExchange(apiBase, token, surface, userText || note, text, convId, partial, context);
      return { ok, clipped: false };
    },
  };
}

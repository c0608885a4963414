import type { ChatMessage } from "../../../chat/memory/chatMessage";
import type { StoredTurnContext } from "../../../chat/memory/chatTurns";
import { keepWebResults, webResultRunIds } from "../../../chat/webResults/webResultRuns";
import type { WebResultsPayload } from "../../../chat/webResults/webResultsPayload";
import { projectAtRest } from "../../../corporate/drafts/projectDesk";
import { getSessionCacheKey } from "../../../session/sessionStore";
import type { FiledPage } from "../../../vault/filing/turnFiling";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import { withCard } from "../../../workspace/cards/repeatedCard";
import type { UnsentMessage } from "../../../workspace/composer/messageDraft";
import { NOTHING_SAID } from "../../../workspace/conversation/threadMessages";
import { bindThread } from "../../state/conciergeThreads";
import { changeThread, turnEnded } from "../../state/terminalStore";
import type { Turn, TurnEnd } from "./conciergeTurn";
import type { TurnFiling } from "./fileTurn";
import { postMessage } from "./postMessage";
import { type Closing, rememberTurn } from "./turnMemory";

export const NOT_FILED = "That exchange could not be filed — it may be missing when you return.";

const LONGEST_TITLE = 44;

/** A message and its reply, in the thread and in the House's memory, where they are closed once. */
export interface Exchange {
  /** The member's message as they wrote it, for another try. */
  unsent: UnsentMessage;
  /** What a conversation that begins with it is called. */
  title: string;
  /** Pages that the message's links were filed as. */
  pages: Map<string, FiledPage>;
  filed: TurnFiling | null;
  /** What the House has proposed meanwhile. */
  cards: readonly InlineCard[];
  /** It has noted something that the member can go on with later. */
  hasTask: boolean;
  takeCard: (card: InlineCard) => void;
  takeWebResults: (tool: Parameters<typeof keepWebResults>[1]) => void;
  /** Gives the reply its place in the thread. */
  begin: () => void;
  /** What the member has read of it. */
  seen: () => string;
  show: (text: string) => void;
  /** Adds to the reply's message. */
  patchReply: (parts: Partial<ChatMessage>) => void;
  close: (text: string, partial: boolean) => Promise<TurnEnd>;
  /** Ends it without a single word of advice; the sentence stands in for them. */
  closeUnanswered: (sentence: string) => Promise<TurnEnd>;
}

/** Shows the member's message and opens the exchange with the House, without waiting for it. */
export function beginExchange(turn: Turn): Exchange {
  const { store, surface, thread, messages, written, contents } = turn;
  const { message, shown, note } = postMessage(turn);
  const pages = new Map(contents.pages);
  const unsent: UnsentMessage = { ...contents, text: shown, pages, seat: getSessionCacheKey() };
  let replyId: string | null = null;
  let replyKey = "";
  let seen = "";
  let webResults: readonly WebResultsPayload[] = [];
  let ended: [text: string, partial: boolean] | undefined;

  const remembered = { surface, convId: thread.convId, message: unsent, sentText: written, note };
  const memory = rememberTurn({ ...remembered, localId: message.localId, soFar }, (receipt) => {
    replyId = receipt.replyId;
    messages.patch(message.localId, { id: receipt.userId ?? undefined, clipped: receipt.clipped });
    if (replyKey && replyId) messages.patch(replyKey, { id: replyId });
    const { convId } = receipt;
    if (!convId || convId === thread.convId) return;
    // Another window has archived the conversation. The thread follows after the turn, whose requests would end with it.
    thread.convId = convId;
    void turnEnded(store, thread.id).then(() => {
      bindThread(store, thread.id, convId);
      changeThread(store, thread.id, { title: exchange.title });
    });
  });

  const exchange: Exchange = {
    unsent,
    title: (shown || note || "Attachment review").slice(0, LONGEST_TITLE),
    pages,
    filed: null,
    cards: [],
    hasTask: false,
    takeCard: (card) => {
      exchange.cards = withCard(exchange.cards, card);
    },
    takeWebResults: (tool) => {
      const found = keepWebResults(webResults, tool);
      if (found === webResults) return;
      webResults = found;
      exchange.patchReply({ webResults, webRunIds: webResultRunIds(webResults) });
    },
    begin: () => {
      replyKey = messages.append({ who: "agent", text: "", id: replyId ?? undefined, streaming: true }).localId;
    },
    seen: () => seen,
    show: (text) => {
      seen = text;
      exchange.patchReply({ text });
    },
    patchReply: (parts) => messages.patch(replyKey, parts),
    close: async (text, partial) => {
      ended ??= [text, partial];
      // The next message waits until a project is saved: that begins now. It has its id only after its first save, and the
      // next reply brings what comes later.
      const saved = turn.isOffice && projectAtRest(turn.blueprint);
      if (project()?.id === null) await saved;
      const { ok, clipped } = await memory.close(...ended, context());
      if (clipped && replyKey) messages.patch(replyKey, { clipped });
      return ok ? {} : { notice: NOT_FILED };
    },
    closeUnanswered: async (sentence) => {
      const [text, partial] = soFar(sentence);
      const end = await exchange.close(text, partial);
      return end.notice ? { ...end, unsent } : end;
    },
  };
  /** The House keeps no reply without words, and the receipt of what was filed would go with it. */
  function soFar(sentence = NOTHING_SAID): Closing {
    if (ended) return [...ended, context()];
    return exchange.filed && !seen ? [sentence, false, context()] : [seen, true, context()];
  }
  function project() {
    return store.get().threads.find(({ id }) => id === thread.id)?.project;
  }
  function context(): StoredTurnContext | undefined {
    const { filed, cards } = exchange;
    const runIds = webResultRunIds(webResults);
    const about = project();
    const kept: StoredTurnContext = {
      ...(filed && { filing: filed.receipt }),
      ...(runIds.length > 0 && { web_run_ids: runIds }),
      ...(cards.length > 0 && { inline_cards: [...cards] }),
      ...(about !== undefined && { project: about ? about.id : "" }),
    };
    return Object.keys(kept).length > 0 ? kept : undefined;
  }
  return exchange;
}

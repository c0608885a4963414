import type { StreamContextPatch } from "../../../chat/composer/contextChips";
import { parseDirectives } from "../../../chat/directives/parseDirectives";
import { stripDirectives } from "../../../chat/directives/stripDirectives";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import type { StoredTurnContext } from "../../../chat/memory/chatTurns";
import { parseQuestionDirective, withQuestionBlock } from "../../../chat/questions/questionDirective";
import type { AiSurface, ChatTurnContext } from "../../../chat/stream/aiStreamTypes";
import { streamAiReply } from "../../../chat/stream/streamAiReply";
import { keepWebResults, webResultRunIds } from "../../../chat/webResults/webResultRuns";
import type { WebResultsPayload } from "../../../chat/webResults/webResultsPayload";
import { getSessionCacheKey } from "../../../session/sessionStore";
import type { ChatAttachment } from "../../../vault/attachmentRecords";
import { filingNote } from "../../../vault/filing/filingReport";
import { buildUserContent } from "../../../vault/filing/modelContent";
import type { FiledPage, FilingResult } from "../../../vault/filing/turnFiling";
import type { ChatCapabilities } from "../../../workspace/capabilities/chatCapabilities";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import type { ThreadMessages } from "../../state/threadMessages";
import type { UnsentMessage } from "../composer/conciergeDraft";
import { followDirectives } from "../reply/directiveHandlers";
import { askCapabilities, followStreamed } from "./askCapabilities";
import { fileTurn, receiptOf } from "./fileTurn";
import { narrowListingsBy, openFoundListings } from "./listingsTurn";
import { modelHistory, NOTHING_SAID } from "./modelTurns";
import { postMessage } from "./postMessage";
import type { TurnInput } from "./turnInput";
import { rememberTurn, type TurnMemory } from "./turnMemory";

declare module "../../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    /** Titles of the records that the member named with their words. */
    named?: string[];
    /** The reply is still arriving. */
    streaming?: boolean;
    /** What the House does while there is nothing to read yet. */
    activity?: string;
  }
}

export const NOT_FILED = "That exchange could not be filed — it may be missing when you return.";

/** What the composer held when the member sent. */
export interface TurnContents {
  attachments: readonly ChatAttachment[];
  /** The chips of "@" and the vault. */
  references: StreamContextPatch | null;
  /** Pages that an earlier try has filed, by their links. */
  pages?: ReadonlyMap<string, FiledPage>;
}

export interface Turn {
  apiBase: string;
  surface: AiSurface;
  convId: string;
  messages: ThreadMessages;
  input: TurnInput;
  contents: TurnContents;
  /** What the model is told, given the kinds of what it sees and the notes on what was filed. */
  systemPrompt: (attachedKinds: readonly string[], notes: string) => string;
  isPanelOpen: () => boolean;
  /** The home that the conversation is about. */
  activeListing?: ChatTurnContext["activeListing"];
  /** What the conversation can do beside its words. */
  capabilities: Pick<ChatCapabilities, "handle" | "applyUiDirective" | "openPanel">;
}

export interface TurnSignals {
  /** Ends the reply. What was revealed stays. */
  reply: AbortSignal;
  /** Ends the filing: only the member does that. */
  filing: AbortSignal;
}

/** What remains once a turn is over. */
export interface TurnEnd {
  /** Told beside the composer. */
  notice?: string;
  /** The member's message, for another try. */
  unsent?: UnsentMessage;
}

/** Reply text after this mark is for other parts of the House. */
const MANDATE_MARK = "§MANDATE§";
const forTheMember = (reply: string) => stripDirectives(reply.split(MANDATE_MARK)[0] ?? "").trimEnd();

/** What remains to be told when no advice came. The message is back in the composer by then. */
function failureSentence({ contents }: Turn, filed: FilingResult | null): string {
  if (contents.attachments.length === 0) {
    return "The House's advisory response is temporarily unavailable. No acquisition mandate has been opened. Your message is back in the composer; please try again shortly.";
  }
  return filed?.filed.some((item) => item.ok)
    ? "The attachment receipt above shows which files were stored. The advisory response is temporarily unavailable; please try the review again shortly. No acquisition mandate has been opened."
    : "No attachment storage has been confirmed, and the advisory response is temporarily unavailable. Please retry the attachment. No acquisition mandate has been opened.";
}

/**
 * Carries one message through: it is shown, remembered and filed, the House's reply is streamed into the thread, and
 * the exchange is closed once, however it ends. What the House doesn't take comes back.
 */
export async function runTurn(turn: Turn, { reply: signal, filing }: TurnSignals): Promise<TurnEnd> {
  const { apiBase, surface, convId, messages, input, contents } = turn;
  const history = modelHistory(messages.all());
  const { message, shown, note } = postMessage(turn);
  const pages = new Map(contents.pages);
  const unsent: UnsentMessage = { ...contents, text: shown, pages, seat: getSessionCacheKey() };

  let replyId: string | null = null;
  let replyKey = "";
  const memory: TurnMemory = rememberTurn(
    { apiBase, surface, convId, message: unsent, sentText: input.text, clientId: message.localId, note },
    (receipt) => {
      replyId = receipt.replyId;
      messages.patch(message.localId, { id: receipt.userId ?? undefined, clipped: receipt.clipped });
      if (replyKey && replyId) messages.patch(replyKey, { id: replyId });
    },
  );

  let filed: FilingResult | null = null;
  let webResults: readonly WebResultsPayload[] = [];
  const cards = new Map<number, InlineCard>();
  let seen = "";
  const context = (): StoredTurnContext | undefined => {
    const runIds = webResultRunIds(webResults);
    if (!filed && runIds.length === 0 && cards.size === 0) return undefined;
    return {
      ...(filed && { filing: receiptOf(filed) }),
      ...(runIds.length > 0 && { web_run_ids: runIds }),
      ...(cards.size > 0 && { inline_cards: [...cards.values()] }),
    };
  };
  const close = async (text: string, partial: boolean): Promise<TurnEnd> => {
    const { ok, clipped } = await memory.close(text, partial, context());
    if (clipped && replyKey) messages.patch(replyKey, { clipped });
    return ok ? {} : { notice: NOT_FILED };
  };

  /** Ends a turn without a single word of advice; the sentence stands in for them. */
  const closeUnanswered = async (sentence: string): Promise<TurnEnd> => {
    // The House keeps no reply without words, and the receipt of what was filed would go with it.
    const end = await (filed ? close(sentence, false) : close("", true));
    return end.notice ? { ...end, unsent } : end;
  };

  filed = await fileTurn(turn, pages, filing);
  if (signal.aborted) {
    if (filed) messages.append({ who: "agent", text: "", partial: true });
    return closeUnanswered(NOTHING_SAID);
  }

  replyKey = messages.append({ who: "agent", text: "", id: replyId ?? undefined, streaming: true }).localId;
  const show = (text: string) => {
    seen = text;
    memory.see(text);
    messages.patch(replyKey, { text });
  };

  const result = await askCapabilities(turn, signal);
  if (signal.aborted) {
    messages.patch(replyKey, { streaming: false, partial: true });
    return closeUnanswered(NOTHING_SAID);
  }
  if (result) {
    show(result.message ?? "");
    messages.patch(replyKey, { streaming: false });
    const end = await close(seen, false);
    return result.error ? { ...end, unsent } : end;
  }
  const requirement = narrowListingsBy(input);

  const visible = contents.attachments.filter(({ kind }) => kind === "image" || kind === "pdf");
  const unseen = contents.attachments.length - visible.length;
  const unseenNote = unseen
    ? ` They also attached ${unseen} document(s) the interface filed directly to their Vault (OCR queued) — you cannot see them: do not summarise or quote unseen clauses beyond the SYSTEM NOTE manifest.`
    : "";
  const turnContext: ChatTurnContext = {
    ...(input.source && { turnSource: input.source }),
    ...(input.explicitPanel && { explicitPanel: true }),
    ...(turn.activeListing && { activeListing: turn.activeListing }),
    ...contents.references,
  };

  try {
    const reply = await streamAiReply(
      [...history, { role: "user", content: buildUserContent(input.text || "(no text — see attachments)", visible) }],
      (text) => {
        if (!signal.aborted) show(forTheMember(text));
      },
      {
        signal,
        surface,
        conversationId: convId,
        context: turnContext,
        system: turn.systemPrompt(
          visible.map(({ kind }) => kind),
          unseenNote + (filed ? filingNote(filed) : ""),
        ),
        onUiDirective: (directive) => {
          const card = followStreamed(directive, input, turn.capabilities);
          if (card) cards.set(card.seq, card);
        },
        onTool: (tool) => {
          const found = keepWebResults(webResults, tool);
          if (found === webResults) return;
          webResults = found;
          messages.patch(replyKey, { webResults, webRunIds: webResultRunIds(webResults) });
        },
      },
    );
    if (signal.aborted) throw signal.reason;

    const { request, rid } = parseQuestionDirective(reply);
    const ask = request && rid ? { rid, request } : null;
    show(forTheMember(reply));
    messages.patch(replyKey, { ask, streaming: false });
    const directives = parseDirectives(reply.split(MANDATE_MARK)[0] ?? "");
    const add = (parts: Partial<ChatMessage>) => messages.patch(replyKey, parts);
    const { isPanelOpen, capabilities } = turn;
    const { openPanel } = capabilities;
    // What the reply opens in so many words stands in front of the listings.
    openFoundListings({ input, requirement, directives, openPanel });
    followDirectives({ input, text: seen, ask, directives, add, isPanelOpen, openPanel });
    return await close(withQuestionBlock(seen, ask), false);
  } catch {
    if (signal.aborted) {
      messages.patch(replyKey, { streaming: false, partial: true });
      return seen ? close(seen, true) : closeUnanswered(NOTHING_SAID);
    }
    const failure = { who: "agent", text: failureSentence(turn, filed), failed: true } as const;
    // The same lost connection may hold up the storing: the member hears of it first.
    if (seen) {
      void close(seen, true);
      messages.patch(replyKey, { streaming: false, partial: true });
      messages.append(failure);
    } else {
      void closeUnanswered(failure.text);
      messages.patch(replyKey, { ...failure, streaming: false });
    }
    return { unsent };
  }
}

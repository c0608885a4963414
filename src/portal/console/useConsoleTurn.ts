import { useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from "react";
import type { StreamContextPatch } from "../../chat/composer/contextChips";
import { stripDirectives } from "../../chat/directives/stripDirectives";
import type { ChatMessage } from "../../chat/memory/chatMessage";
import { isAnswerTurn, parseAnswerMarker } from "../../chat/questions/questionAnswers";
import { parseQuestionDirective } from "../../chat/questions/questionDirective";
import type { AiStreamRequest, ChatTurnContext, UiDirective } from "../../chat/stream/aiStreamTypes";
import { keepWebResults } from "../../chat/webResults/webResultRuns";
import type { WebResultsPayload } from "../../chat/webResults/webResultsPayload";
import { buildMarketPayloadFromToolResults } from "../../market/data/toolResultPayload";
import { failureText } from "../../session/requests/replyFailure";
import { asRecord, asText, isRecord } from "../../session/requests/replyFields";
import { getSessionCacheKey } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { liveValue } from "../../shell/liveValue";
import type { ChatCapabilities } from "../../workspace/capabilities/chatCapabilities";
import { wantsWords } from "../../workspace/capabilities/matching/capabilityMatcher";
import { WORKFLOW_NOT_AVAILABLE } from "../../workspace/capabilities/matching/capabilityResolution";
import type { InlineCard } from "../../workspace/cards/inlineCard";
import { returnToDraft } from "../../workspace/composer/messageDraft";
import { createThreadMessages } from "../../workspace/conversation/threadMessages";
import { openNamedPlace } from "../navigation/namedPlace";
import type { Place } from "../places";
import {
  holdsCard,
  keepNewest,
  modelMessages,
  nextConsoleMessageId,
  placeCard,
  withMergedCard,
} from "./consoleMessages";
import { streamConsoleReply } from "./consoleReplyStream";

/** Keeps what the member is writing to the console, under whichever view. */
export const CONSOLE_DRAFT = "zq_console_draft";

const NOTHING_CAME = "The House line is unavailable this moment.";
const FAILED = "The House line is unavailable. Please retry.";

/** "Mark ZQ-2101 reserved" is no wish to see the homes that are: the list above would be narrowed to them. */
const CHANGES_RECORD = /^\W*(please\s+)?(mark|set|change|update)\b/i;

const MARKET_TOOLS = ["market_comps", "market_rents", "market_trend", "market_public"];

/** The figures of the market that a tool has found, if it is one of those. */
export function marketResultIn(event: unknown): { tool: string; data: unknown }[] {
  const { market_data, result, status, name } = asRecord(event);
  const found = [market_data, asRecord(result).market_data].map(asRecord).find(({ tool, data }) => tool && data);
  if (found) return [{ tool: asText(found.tool), data: found.data }];
  const tool = asText(name);
  return status === "succeeded" && MARKET_TOOLS.includes(tool) && isRecord(result) ? [{ tool, data: result }] : [];
}

/** What tools have found for a reply, which stands below its words. */
export function createFindings() {
  let webResults: readonly WebResultsPayload[] = [];
  const market: { tool: string; data: unknown }[] = [];
  return {
    take: (event: unknown) => {
      webResults = keepWebResults(webResults, event);
      market.push(...marketResultIn(event));
    },
    partsFor: (question: string): Partial<ChatMessage> => {
      const figures = market.length > 0 ? buildMarketPayloadFromToolResults(market, question).market : null;
      return { ...(webResults.length > 0 && { webResults }), ...(figures && { market: figures }) };
    },
  };
}

/** Where a turn begins, and where it stays: the member may be in another view by its end. */
export interface ConsolePlace {
  capabilities: ChatCapabilities;
  canOpen: (place: Place) => boolean;
  /** The House may propose changes of its records. */
  tools: boolean;
  /** All of the request but its messages. */
  request: (more: ChatTurnContext) => Omit<AiStreamRequest, "messages">;
  onUiDirective: (directive: UiDirective) => void;
}

interface ConsoleTurnHost {
  place: ConsolePlace;
  /** Hears of every turn that has begun, and that has ended. */
  onBegin: () => void;
  onEnd: () => void;
}

interface RunningTurn {
  /** While a reply is on its way. */
  reply?: AbortController;
  /** What the House has proposed meanwhile. */
  cards: readonly InlineCard[];
}

/** What goes with the words of a message. */
export interface ConsoleMessageExtras {
  references?: StreamContextPatch | null;
  /** The panel that it was written in. */
  panel?: string;
}

const isStop = (failure: unknown, { signal }: AbortController) =>
  signal.aborted || /abort/i.test(`${asRecord(failure).name} ${failureText(failure, "")}`);

function createConsoleTalk(host: () => ConsoleTurnHost) {
  const messages = createThreadMessages();
  const busy = liveValue(false);
  let running: RunningTurn | null = null;
  let isHere = true;

  const say = (text: string, parts: Partial<ChatMessage> = {}) =>
    messages.append({ who: "agent", text, localId: nextConsoleMessageId(), ...parts });

  async function answer(turn: RunningTurn, text: string, { references = null, panel }: ConsoleMessageExtras) {
    const { capabilities, canOpen, tools, request, onUiDirective } = host().place;
    const isAnswer = isAnswerTurn(text);
    const written = isAnswer ? parseAnswerMarker(text) : { text };
    messages.append({ who: "client", localId: nextConsoleMessageId(), ...written });
    keepNewest(messages);
    const before = modelMessages(messages.all()).slice(0, -1);
    const giveBack = () =>
      returnToDraft(CONSOLE_DRAFT, { text: written.text, attachments: [], references, seat: getSessionCacheKey() });

    const { localId } = say("", { streaming: true, activity: "THE HOUSE IS ATTENDING" });
    const takeCards = (): Partial<ChatMessage> => {
      const { cards } = turn;
      turn.cards = [];
      return cards.length > 0 ? { inlineCards: cards } : {};
    };
    const close = (parts: Partial<ChatMessage>) =>
      messages.patch(localId, { streaming: false, ...parts, ...takeCards() });

    // Whoever asks wants words, and no panel in their place.
    const isForHouse = isAnswer || wantsWords(text) || (tools && CHANGES_RECORD.test(text));
    const named = isAnswer ? null : openNamedPlace(text, capabilities, canOpen);
    const handled = named ?? (isForHouse ? null : capabilities.handle(text));
    // The list of homes is narrowed by now.
    const asked: AiStreamRequest = {
      ...request({ ...(panel && { panel }), ...references }),
      messages: [...before, { role: "user", content: text }],
    };
    const done = await handled;
    if (!isHere) {
      // New terms only cover the console: nothing there goes on waiting.
      messages.remove(localId);
      return;
    }
    // One that was overtaken, as by another view, still needs its answer, and so does what no workflow of theirs shows.
    if (done?.handled && !done.stale && done.message !== WORKFLOW_NOT_AVAILABLE) {
      if (done.error) giveBack();
      if (done.message || turn.cards.length > 0) close({ text: done.message ?? "" });
      else messages.remove(localId);
      return;
    }

    const reply = new AbortController();
    turn.reply = reply;
    const findings = createFindings();
    let seen = "";
    try {
      const full = await streamConsoleReply(
        API_BASE_URL,
        asked,
        (revealed) => {
          seen = stripDirectives(revealed);
          messages.patch(localId, { text: seen });
        },
        findings.take,
        (directive) => {
          capabilities.applyUiDirective(directive);
          onUiDirective(directive);
        },
        { signal: reply.signal, onTimeout: () => reply.abort() },
      );
      const { visible, request: card, rid } = parseQuestionDirective(full);
      const ask = card && rid ? { rid, request: card } : null;
      const parts = findings.partsFor(text);
      const isShown = visible || ask || turn.cards.length > 0 || Object.keys(parts).length > 0;
      // Only mark-up came, and none that can be read.
      if (full && !isShown) throw new Error(FAILED);
      close({ text: full ? visible : NOTHING_CAME, ask, ...parts });
    } catch (failure) {
      const parts = findings.partsFor(text);
      const isKept = seen !== "" || Object.keys(parts).length > 0;
      if (isStop(failure, reply)) {
        if (isKept || turn.cards.length > 0) close({ text: seen, partial: true, ...parts });
        else messages.remove(localId);
        return;
      }
      giveBack();
      const words = failureText(failure, FAILED);
      if (isKept) {
        // What was read stays, and what went wrong stands below it.
        messages.patch(localId, { streaming: false, partial: true, text: seen, ...parts });
        say(words, takeCards());
      } else close({ text: words });
    }
  }

  return {
    messages,
    busy,
    say,
    /** Sends a message; answers whether it was taken. */
    send: (given: string, extras: ConsoleMessageExtras = {}): boolean => {
      const text = given.trim();
      if (!text || running) return false;
      const turn: RunningTurn = { cards: [] };
      running = turn;
      busy.set(true);
      host().onBegin();
      void answer(turn, text, extras).finally(() => {
        running = null;
        busy.set(false);
        host().onEnd();
      });
      return true;
    },
    /** Writes down what a panel has done for the member at once. */
    noteDown: (text: string, receipt: string) => {
      messages.append({ who: "client", text, localId: nextConsoleMessageId() });
      say(receipt);
    },
    /** Ends a reply. What was shown of it stays. */
    stop: () => running?.reply?.abort(),
    /** Shows a card: with the reply that is on its way, or where it stands already. */
    placeConsoleInlineCard: (card: InlineCard) => {
      if (running && !holdsCard(messages, card)) running.cards = withMergedCard(running.cards, card);
      else placeCard(messages, card);
    },
    enter: () => {
      isHere = true;
      return () => {
        isHere = false;
        running?.reply?.abort();
      };
    },
  };
}

export type ConsoleTalk = ReturnType<typeof createConsoleTalk>;

/** The console's conversation, and the one turn that may be under way in it. */
export function useConsoleTurn(host: ConsoleTurnHost) {
  const given = useRef(host);
  useLayoutEffect(() => {
    given.current = host;
  });
  const [talk] = useState(() => createConsoleTalk(() => given.current));
  useEffect(() => talk.enter(), [talk]);
  const busy = useSyncExternalStore(talk.busy.subscribe, talk.busy.get);
  return { talk, busy };
}

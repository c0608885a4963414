import { ownWords } from "../../../chat/intents/ownWords";
import type { OpenPanelItem } from "../../../chat/prompts/panelNote";
import { isAnswerTurn } from "../../../chat/questions/questionAnswers";
import type { ProjectDesk } from "../../../corporate/drafts/projectDesk";
import { pause } from "../../../shell/pause";
import type { ChatCapabilities } from "../../../workspace/capabilities/chatCapabilities";
import { awaitedMessages, isReadingFor } from "../../../workspace/composer/draftFiles";
import type { DraftContents } from "../../../workspace/composer/messageDraft";
import { clearCarried, readCarried, returnToDraft } from "../../../workspace/composer/messageDraft";
import { NOTHING_SAID } from "../../../workspace/conversation/threadMessages";
import {
  changeConcierge,
  changePanel,
  currentThread,
  isCorporate,
  setThreadTitle,
  type TerminalStore,
} from "../../state/terminalStore";
import { profileOf } from "../../state/useClientProfile";
import { CONCIERGE_DRAFT } from "../composer/conciergeDraft";
import { streamReply } from "../reply/streamReply";
import { forgetHome } from "../state/homeFlag";
import { isOpening, STILL_OPENING } from "../state/threadHistory";
import { askCapabilities } from "./askCapabilities";
import type { Turn, TurnEnd } from "./conciergeTurn";
import { beginExchange, type Exchange } from "./exchange";
import { fileTurn } from "./fileTurn";
import { draftSale, isBelowSale } from "./mandateCardOffer";
import { modelHistory } from "./modelTurns";
import { panelToldWith } from "./systemPrompt";
import { referencesOf } from "./threadFilings";
import { readTurnFlags } from "./turnFlags";
import type { TurnInput } from "./turnInput";

const NOTHING: DraftContents = { attachments: [], references: null };

export const NOT_OPENED = "The House could not open this conversation. Start a new one.";

interface TurnRequest {
  input: TurnInput;
  /** What the composer holds, when it is the composer that sends. It clears itself, and tells when it has to wait. */
  contents?: DraftContents;
  /** What lies open beside the conversation, where the panel itself sends. */
  openPanel?: OpenPanelItem;
}

interface TurnHost {
  capabilities: ChatCapabilities;
  blueprint: ProjectDesk;
}

/** Carries a member's message into the conversation on screen. Answers whether it was taken. */
export function sendConciergeTurn(
  store: TerminalStore,
  host: TurnHost,
  { input: given, contents: composed, openPanel }: TurnRequest,
): boolean {
  const record = store.get();
  const { running } = record.concierge;
  const thread = currentThread(record);
  if (running) return false;
  if (!thread?.convId || isOpening(record)) {
    if (!composed) changeConcierge(store, { notice: thread?.convError ? NOT_OPENED : STILL_OPENING });
    return false;
  }
  // What is pressed takes the files and records along that wait in the composer; the answer to a card stands alone.
  const takesAlong = !composed && !isAnswerTurn(given.text);
  if (takesAlong && isReadingFor(CONCIERGE_DRAFT)) {
    if (awaitedMessages.read(CONCIERGE_DRAFT)?.isSame()) return false;
    const isSame = () => currentThread(store.get())?.id === thread.id;
    const send = () => void sendConciergeTurn(store, host, { input: given, openPanel });
    awaitedMessages.change(CONCIERGE_DRAFT, () => ({ isSame, send }));
    return true;
  }
  const contents = composed ?? (takesAlong ? readCarried(CONCIERGE_DRAFT, given.about) : NOTHING);
  const messages = store.messagesOf(thread.id);
  const { surface } = thread;
  const isOffice = isCorporate(surface);
  const reply = new AbortController();
  const filing = new AbortController();
  const input = { ...given, text: ownWords(given.text, profileOf(record).name) };
  const turn: Turn = {
    ...host,
    store,
    thread: { id: thread.id, convId: thread.convId },
    clientId: thread.clientId,
    surface,
    isOffice,
    messages,
    input,
    written: given.text,
    flags: readTurnFlags(input, isOffice, isBelowSale(store, messages, input.text)),
    contents,
    openPanel: openPanel ?? panelToldWith(contents, referencesOf(messages), record),
    begunAt: performance.now(),
    reply: reply.signal,
    filing: filing.signal,
  };
  const history = modelHistory(turn.messages.all());
  const exchange = beginExchange(turn);
  if (takesAlong) clearCarried(CONCIERGE_DRAFT);
  setThreadTitle(store, thread.id, exchange.title);
  const started = { threadId: thread.id, reply, filing, takeCard: exchange.takeCard };
  forgetHome();
  changeConcierge(store, { running: started, notice: "", home: false });
  changePanel(store, { kind: "" });
  void carryTurn(turn, exchange, history).then(({ notice, unsent }) => {
    if (unsent) returnToDraft(CONCIERGE_DRAFT, unsent);
    if (store.get().concierge.running === started) changeConcierge(store, { running: null, ...(notice && { notice }) });
  });
  return true;
}

/**
 * The steps of a message: it is filed, the House's workflows are tried, else the reply is streamed in. The exchange is
 * closed once, however it ends, and what the House doesn't take comes back.
 */
export async function carryTurn(
  turn: Turn,
  exchange: Exchange,
  history: ReturnType<typeof modelHistory>,
): Promise<TurnEnd> {
  const { messages, reply } = turn;
  exchange.filed = await fileTurn(turn, exchange.pages);
  if (reply.aborted) {
    if (exchange.filed) messages.append({ who: "agent", text: "", partial: true });
    return exchange.closeUnanswered(NOTHING_SAID);
  }
  if (exchange.filed?.isForSale) await draftSale(turn, exchange);

  exchange.begin();
  // What was sent is on screen before the rest begins.
  await pause(0);
  const result = await askCapabilities(turn);
  if (reply.aborted) {
    exchange.patchReply({ streaming: false, partial: true });
    return exchange.closeUnanswered(NOTHING_SAID);
  }
  if (result) {
    exchange.show(result.message ?? "");
    exchange.patchReply({ streaming: false });
    const end = await exchange.close(exchange.seen(), false);
    return result.error ? { ...end, unsent: exchange.unsent } : end;
  }
  return streamReply(turn, exchange, history);
}

/** Ends the reply under way, and the filing with it. */
export function stopTurn(store: TerminalStore): void {
  const { running } = store.get().concierge;
  running?.filing.abort();
  running?.reply.abort();
}

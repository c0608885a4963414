import type { OpenPanelItem } from "../../../chat/prompts/panelNote";
import type { BlueprintRecord } from "../../../corporate/drafts/blueprintStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import type { ChatCapabilities } from "../../../workspace/capabilities/chatCapabilities";
import { changeConcierge, currentThread, surfaceOf, type TerminalStore } from "../../state/terminalStore";
import { returnToDraft } from "../composer/conciergeDraft";
import { activeListingOf } from "../state/activeListing";
import { forgetHome } from "../state/homeFlag";
import { isOpening } from "../state/threadHistory";
import { runTurn, type TurnContents } from "./runTurn";
import { panelToldWith, systemPrompt } from "./systemPrompt";
import type { TurnInput } from "./turnInput";

const NOTHING: TurnContents = { attachments: [], references: null };

const STILL_OPENING = "Opening this conversation with the House — one moment.";
export const NOT_OPENED = "The House could not open this conversation. Start a new one.";

interface TurnRequest {
  input: TurnInput;
  /** What the composer holds, when it is the composer that sends. */
  contents?: TurnContents;
  /** What lies open beside the conversation, where the panel itself sends. */
  openPanel?: OpenPanelItem;
  /** What the Private Office knows of the member's project. */
  project: BlueprintRecord;
}

/** Carries a member's message into the conversation on screen. Answers whether it was taken. */
export function sendConciergeTurn(
  store: TerminalStore,
  capabilities: ChatCapabilities,
  { input, contents = NOTHING, openPanel, project }: TurnRequest,
): boolean {
  const record = store.get();
  const { running, panel, activeListing } = record.concierge;
  const thread = currentThread(record);
  if (running) return false;
  if (!thread?.convId || isOpening(record)) {
    changeConcierge(store, { notice: thread?.convError ? NOT_OPENED : STILL_OPENING });
    return false;
  }
  const started = { threadId: thread.id, reply: new AbortController(), filing: new AbortController() };
  forgetHome();
  changeConcierge(store, { running: started, notice: "", home: false, panel: { ...panel, kind: "" } });
  const told = openPanel ?? panelToldWith(contents, record);
  const isMine = () => store.get().concierge.running === started;
  void runTurn(
    {
      apiBase: API_BASE_URL,
      surface: surfaceOf(record),
      convId: thread.convId,
      messages: store.messagesOf(thread.id),
      input,
      contents,
      systemPrompt: (attachedKinds, notes) =>
        systemPrompt(store.get(), project, { attachedKinds, notes, openPanel: told }),
      isPanelOpen: () => store.get().concierge.panel.open,
      activeListing: activeListingOf(activeListing),
      capabilities,
    },
    { reply: started.reply.signal, filing: started.filing.signal },
  ).then(({ notice, unsent }) => {
    if (unsent) returnToDraft(unsent);
    if (isMine()) changeConcierge(store, { running: null, ...(notice && { notice }) });
  });
  return true;
}

/** Ends the reply under way, and the filing with it. */
export function stopTurn(store: TerminalStore): void {
  const { running } = store.get().concierge;
  running?.filing.abort();
  running?.reply.abort();
}

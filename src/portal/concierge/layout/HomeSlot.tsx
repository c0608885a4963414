/*
 * Gathers what the home board shows from the terminal store, the project desk and the client's
 * mandates, and turns its presses into turns, panels or views. Pressed words go through `ask` to
 * the desk's `sendPressed`, while documents, notes and maps go through `openPanel`. Entering or
 * resuming takes the board away by clearing the `home` flag, and the composer gets the focus. The
 * mode in force decides what is offered: the corporate one has no facts and no calendar, and it
 * alone can offer a saved draft.
 */
import { useEffect, useSyncExternalStore } from "react";
import { readContextRecord } from "../../../chat/composer/contextChips";
import { isDraftDismissed } from "../../../corporate/drafts/blueprintStore";
import { discardBlueprintDraft, dismissBlueprint, resumeBlueprint } from "../../../corporate/drafts/projectActions";
import { useProject } from "../../../corporate/drafts/useProjectDesk";
import { clientMandates, readMandate } from "../../../mandates/records/clientLists";
import { useHouseRecords } from "../../../session/loading/houseRecords";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { isMember, type ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import { HomeBoard } from "../../home/HomeBoard";
import type { HomeBoardProps } from "../../home/homeBoardProps";
import { homeFacts, homeFeatures, homePresets, isCommandPreset } from "../../home/homePresets";
import { goto } from "../../navigation/viewRouting";
import { changeConcierge, currentThread, modeInForce } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { BLUEPRINT_PANEL } from "../blueprint/conciergeProject";
import { useConciergeDesk } from "../conciergeDesk";
import { openPanel } from "../state/openPanelRequests";
import { toTurnInput } from "../turn/turnInput";
import { QUOTES } from "./ConciergeHeader";

/** The home board, as it stands in the place of a conversation with these messages. */
export function HomeSlot({ messages }: { messages: ThreadMessages }) {
  const store = useTerminalStore();
  const { blueprint, sendPressed, focusComposer, startConversation } = useConciergeDesk();
  const mode = useTerminal(modeInForce);
  const clientId = useTerminal(({ seat }) => seat?.clientId);
  const isStreaming = useTerminal(({ concierge }) => concierge.running !== null);
  // React compares the results of `messages.ids` by identity, so a new list of ids draws the board
  // again, and with it the check of `messages.all()` below. Only the length is kept.
  const { length: messageCount } = useSyncExternalStore(messages.onList, messages.ids);
  const savedDraft = useProject(blueprint, (record) => record.savedDraft);
  const isDismissed = useProject(blueprint, isDraftDismissed);
  const hasBlueprint = useProject(blueprint, (record) => record.blueprint !== null);

  const isOffice = mode === "corporate";
  // The key is null in corporate mode and when the client id is missing or empty. While there is
  // no answer the mandates are an empty list, so the facts can be worked out from the first render
  // on.
  const { answer: mandates = [] } = useHouseRecords(clientMandates, (!isOffice && clientId) || null);
  const ask: HomeBoardProps["onAsk"] = (words, document) => {
    // Only words that aren't a command preset are marked as a suggestion.
    const input = toTurnInput(words, isCommandPreset(words) ? "" : "suggestion");
    // `about` stands after the spread, so the pressed document takes the place of any `about` that
    // the input brings along.
    sendPressed({ ...input, about: readContextRecord(document, "mention") });
  };
  const showPanel = (key: string, title: string) => openPanel(store, { type: "custom", key, title });
  // Serves both entering and resuming. The flag is cleared after `startConversation`, so a fresh
  // conversation also ends up in view and not behind the board.
  const enter = () => {
    // Behind the board is nothing to go on with.
    if (currentThread(store.get())?.convError) startConversation();
    changeConcierge(store, { home: false });
    // On a Mac the pressed button had no focus that could be missed.
    focusComposer();
  };
  // Whatever was pressed on the board has gone with it. What it has opened takes the focus first.
  useEffect(
    () => () => {
      // This is the cleanup of the effect, so it runs when the board goes, and also whenever
      // `focusComposer` changes its identity. The frame's delay gives a panel or view that has
      // just opened the time to take the focus.
      requestAnimationFrame(() => {
        // The body is the active element when nothing else holds the focus, as after the focused
        // button was removed. A field that has the focus by now keeps it.
        if (document.activeElement === document.body) focusComposer();
      });
    },
    [focusComposer],
  );
  // A thread counts as active while a reply is running or once it holds a message of the member.
  // With a single message from the House the count is 1, yet `hasActiveThread` is false. Quotes
  // get no handler on a page without their panel, and a saved draft is passed on only in corporate
  // mode on a page that has the blueprint panel.
  return (
    <HomeBoard
      apiBase={API_BASE_URL}
      token={getStoredToken()}
      actorRole="client"
      clientId={clientId}
      houseMode={mode}
      roleLabel={isOffice ? "PRIVATE CLIENT · PRIVATE OFFICE" : "PRIVATE CLIENT"}
      presets={homePresets(mode)}
      facts={isOffice ? [] : homeFacts(mandates.map(readMandate))}
      features={homeFeatures(mode, {
        ask,
        openPanel: showPanel,
        goto: (view) => void goto(store, view),
        openVault: () => openPanel(store, { type: "open-mode", mode: "pick" }),
        openMap: () => openPanel(store, { type: "open-mode", mode: "map" }),
        hasBlueprint,
      })}
      hasActiveThread={isStreaming || messages.all().some(isMember)}
      activeMessageCount={messageCount}
      isStreaming={isStreaming}
      onAsk={ask}
      onEnter={enter}
      onResumeThread={enter}
      onOpenDoc={({ name, title }) => openPanel(store, { type: "doc-search", query: name || title })}
      onOpenNotes={() => showPanel("notes", "Notes")}
      onOpenQuotes={pageHasPanel(QUOTES.key) ? () => openPanel(store, QUOTES) : undefined}
      onOpenCalendar={isOffice ? undefined : () => void goto(store, "calendar")}
      resumeDraft={isOffice && pageHasPanel(BLUEPRINT_PANEL) ? savedDraft : null}
      draftDismissed={isDismissed}
      onResumeDraft={() => resumeBlueprint(blueprint)}
      onDismissDraft={() => dismissBlueprint(blueprint)}
      onDiscardDraft={() => discardBlueprintDraft(blueprint)}
    />
  );
}

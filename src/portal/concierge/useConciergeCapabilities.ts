import { useMemo } from "react";
import type { HouseMode } from "../../session/houseMode";
import { useChatCapabilities } from "../../workspace/capabilities/useChatCapabilities";
import { PANEL_KEYS } from "../places";
import { applyMandateReceipt } from "../state/mandateReceipts";
import type { ConciergeThread } from "../state/terminalRecords";
import type { TerminalStore } from "../state/terminalStore";
import { placeInlineCard, shownCards } from "./state/inlineCardPlacing";
import { openConciergePanel } from "./state/openPanelRequests";
import { addPressedExchange } from "./turn/pressedExchange";

/** What the conversation on screen can do beside its words, with its own messages and panel. */
export function useConciergeCapabilities(
  store: TerminalStore,
  thread: ConciergeThread | undefined,
  houseMode: HouseMode,
) {
  const { capabilities, panelFilters, views, commands } = useChatCapabilities({
    conversationId: thread?.convId,
    thread: thread?.id,
    surface: thread?.surface,
    houseMode,
    nativePanels: PANEL_KEYS,
    onOpen: (wish) => openConciergePanel(store, wish),
    onReceipt: (receipt) => applyMandateReceipt(store, receipt),
    onMessage: (text) => {
      if (thread) store.messagesOf(thread.id).append({ who: "agent", text });
    },
    onOutcome: ({ conversationId, ...said }) => {
      const decidedIn = store.get().threads.find(({ convId }) => convId === conversationId);
      if (decidedIn) addPressedExchange(store, decidedIn, said);
    },
    onInlineCard: (card) => placeInlineCard(store, card),
    shownCards: () => shownCards(store),
  });
  return useMemo(() => {
    const items = commands.map(({ label, prompt }) => ({ label, example: prompt }));
    const sheet = items.length > 0 ? [{ title: "CONNECTED WORKFLOWS", items }] : [];
    return { capabilities, panelFilters, views, commands: sheet };
  }, [capabilities, panelFilters, views, commands]);
}

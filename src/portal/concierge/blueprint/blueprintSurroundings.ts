/*
 * Lets the saved blueprint act on the terminal: return its tab, show or hide itself, and speak in
 * the current conversation.
 */
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import { changeConcierge, changePanel, currentThread, type TerminalStore } from "../../state/terminalStore";
import { BLUEPRINT_ITEM, reopenItem } from "../state/openItems";
import { openPanel, setPanelOpen } from "../state/openPanelRequests";
import type { BlueprintSurroundings } from "./savedBlueprint";

export const BLUEPRINT_PANEL = "project";

/** The blueprint's place in the terminal. */
export const blueprintSurroundings = (store: TerminalStore): BlueprintSurroundings => ({
  reopenTab: () => reopenItem(store, BLUEPRINT_ITEM),
  show: () => {
    // A page without this panel leaves the concierge's home instead.
    if (pageHasPanel(BLUEPRINT_PANEL)) {
      openPanel(store, { type: "custom", key: BLUEPRINT_PANEL, title: "Project Blueprint" });
    } else changeConcierge(store, { home: false });
  },
  hide: () => {
    const { command } = store.get().concierge.panel;
    // Hiding the blueprint must not close another panel that has been opened in its place.
    if (command?.type !== "custom" || command.key !== BLUEPRINT_PANEL) return;
    setPanelOpen(store, false);
    changePanel(store, { command: null });
  },
  say: (text) => {
    // Looked up at each call; without a current thread the words are dropped.
    const thread = currentThread(store.get());
    if (thread) store.messagesOf(thread.id).append({ who: "agent", text });
  },
});

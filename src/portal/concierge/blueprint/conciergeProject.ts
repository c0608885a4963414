import { HOME_DISMISSED } from "../../../corporate/drafts/projectActions";
import { discoveryState, type ProjectHost } from "../../../corporate/drafts/projectDesk";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import { changeConcierge, changePanel, currentThread, type TerminalStore } from "../../state/terminalStore";
import { BLUEPRINT_ITEM, reopenItem } from "../state/openItems";
import { openPanel, setPanelOpen } from "../state/openPanelRequests";

export const BLUEPRINT_PANEL = "project";
const NOT_DISCARDED = "Unable to discard draft.";

/** The project beside the concierge's conversation, which is stored without it. */
export function conciergeProject(store: TerminalStore): ProjectHost {
  const say = (text: string) => {
    const thread = currentThread(store.get());
    if (thread && text) store.messagesOf(thread.id).append({ who: "agent", text });
  };
  return {
    sourceId: "client-concierge",
    dismissedIn: HOME_DISMISSED,
    form: {
      body: ({ blueprint }) => ({
        title: blueprint.title || "Corporate Project Draft",
        fields: blueprint,
        blueprint,
        discovery_state: discoveryState(blueprint),
      }),
      notCreated: (status) => `Draft create failed (${status})`,
      notSaved: (status) => `Blueprint save failed (${status})`,
    },
    trackedUnder: "Corporate",
    notSubmitted: "The House could not record this submission.",
    notDiscarded: (reason) => `${NOT_DISCARDED} ${reason}`.trim(),
    confirmsDiscard: true,
    reopenTab: () => reopenItem(store, BLUEPRINT_ITEM),
    show: () => {
      if (pageHasPanel(BLUEPRINT_PANEL)) {
        openPanel(store, { type: "custom", key: BLUEPRINT_PANEL, title: "Project Blueprint" });
      } else changeConcierge(store, { home: false });
    },
    hide: () => {
      const { command } = store.get().concierge.panel;
      if (command?.type !== "custom" || command.key !== BLUEPRINT_PANEL) return;
      setPanelOpen(store, false);
      changePanel(store, { command: null });
    },
    say,
    fail: say,
  };
}

/*
 * Adapts the project desk to the concierge: what is sent to save a draft, the words for failures,
 * and how to show, hide and speak. The blueprint can appear in two places, its own panel or the
 * build tab of the corporate workspace, and the store's panel command tells which is in use.
 */
import { HOME_DISMISSED } from "../../../corporate/drafts/projectActions";
import { discoveryState, type ProjectHost } from "../../../corporate/drafts/projectDesk";
import type { WorkspaceTab } from "../../../corporate/workspace/WorkspaceTabs";
import { liveValue } from "../../../shell/liveValue";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import { changeConcierge, changePanel, currentThread, type TerminalStore } from "../../state/terminalStore";
import { BLUEPRINT_ITEM, reopenItem } from "../state/openItems";
import { openPanel, setPanelOpen } from "../state/openPanelRequests";

export const BLUEPRINT_PANEL = "project";
const WORKSPACE_PANEL = "corporate_services";
const NOT_DISCARDED = "Unable to discard draft.";

/** The project beside the concierge's conversation, which is stored without it. */
export function conciergeProject(store: TerminalStore): ProjectHost {
  // Serves as both say and fail, so failures appear as the agent's messages, too. Empty text adds
  // nothing.
  const say = (text: string) => {
    const thread = currentThread(store.get());
    if (thread && text) store.messagesOf(thread.id).append({ who: "agent", text });
  };
  // Holds for a closed panel as well, as long as its command remains; isBeside also requires it to
  // be open.
  const isAsked = (panel: string) => {
    const { command } = store.get().concierge.panel;
    return command?.type === "custom" && command.key === panel;
  };
  const tab = liveValue<WorkspaceTab>("build");
  const isBeside = (panel: string) => store.get().concierge.panel.open && isAsked(panel);
  return {
    sourceId: "client-concierge",
    dismissedIn: HOME_DISMISSED,
    form: {
      // An empty title gets a general one, while the blueprint inside keeps its empty title.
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
    // With an empty reason, trim removes the space left after the full stop.
    notDiscarded: (reason) => `${NOT_DISCARDED} ${reason}`.trim(),
    confirmsDiscard: true,
    reopenTab: () => reopenItem(store, BLUEPRINT_ITEM),
    tab,
    show: () => {
      // The workspace beside the conversation shows it, too.
      if (isBeside(WORKSPACE_PANEL)) tab.set("build");
      else if (pageHasPanel(BLUEPRINT_PANEL)) {
        openPanel(store, { type: "custom", key: BLUEPRINT_PANEL, title: "Project Blueprint" });
      } else changeConcierge(store, { home: false });
    },
    hide: () => {
      // Only the blueprint's own panel is closed; the workspace stays open.
      if (!isAsked(BLUEPRINT_PANEL)) return;
      setPanelOpen(store, false);
      changePanel(store, { command: null });
    },
    say,
    fail: say,
  };
}

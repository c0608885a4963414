/*
 * Builds the strip of open conversations, with the corporate project at its end, from the terminal
 * store and the project desk. The lists in `concierge.openItems` say which threads were opened and
 * which items were closed. The project has one fixed item id and conversations have prefixed ones,
 * by which the handlers tell them apart. Selecting an item brings it back into view; closing one
 * moves on to the next item that the strip names, or to a new conversation.
 */
import { useMemo } from "react";
import { closeOpenEditors, useUnsavedEditors } from "../../../corporate/blueprint/editors/openEditors";
import { resumeBlueprint } from "../../../corporate/drafts/projectActions";
import { useProject } from "../../../corporate/drafts/useProjectDesk";
import { cutText } from "../../../ui/formats/cutText";
import { OpenItemsStrip } from "../../../workspace/openItems/OpenItemsStrip";
import type { OpenWorkspaceItem } from "../../../workspace/openItems/openPanels";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import {
  changeConcierge,
  currentThread,
  modeInForce,
  type TerminalRecord,
  threadsShown,
} from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { BLUEPRINT_PANEL } from "../blueprint/conciergeProject";
import { useConciergeDesk } from "../conciergeDesk";
import { BLUEPRINT_ITEM, closeItem, noteShownThread, reopenItem, threadItem } from "../state/openItems";
import { chooseThread } from "../state/threadHistory";

/**
 * Counts conversations only, after the closed ones are filtered out: of ten that remain the first
 * eight are shown, and a project still follows as a ninth item.
 */
const MOST_THREADS = 8;
const LONGEST_LABEL = 28;

/** The project that the member is at work on at the Private Office, or has saved there. */
function useBlueprintItem(): OpenWorkspaceItem | null {
  const { blueprint } = useConciergeDesk();
  const isOffice = useTerminal(modeInForce) === "corporate";
  const isClosed = useTerminal(({ concierge }) => concierge.openItems.closed.includes(BLUEPRINT_ITEM));
  // The blueprint at work goes before the saved draft, so title and completeness are those of the
  // live project where there is one.
  const project = useProject(blueprint, (record) => record.blueprint ?? record.savedDraft);
  const isAtWork = useProject(blueprint, (record) => record.blueprint !== null);
  // The hook has to stay on the left of `&&`: on the right it would be skipped while no blueprint
  // is at work, and React needs the same hooks in every render. A draft that is merely saved never
  // counts as unsaved.
  const hasUnsavedChanges = useUnsavedEditors(useProject(blueprint, (record) => record.draftId)) && isAtWork;
  // Leaves only after all hooks have run. A closed project stays out of the strip even while its
  // blueprint is at work.
  if (!isOffice || !project || isClosed || !pageHasPanel(BLUEPRINT_PANEL)) return null;
  const { title, completeness } = project;
  return {
    id: BLUEPRINT_ITEM,
    kind: "blueprint",
    label: title || "Project blueprint",
    badge: `${completeness}%`,
    hasUnsavedChanges,
    // The module is loaded only when the item is about to be closed, which keeps it out of the
    // strip's own code.
    onSaveBeforeClose: async () =>
      (await import("../../../corporate/drafts/projectChoices")).saveBeforeClosing(blueprint),
  };
}

/**
 * The command alone is not enough: one that names the blueprint counts only while the panel is
 * open.
 */
const isBlueprintShown = ({ concierge: { panel } }: TerminalRecord) =>
  panel.open && panel.command?.type === "custom" && panel.command.key === BLUEPRINT_PANEL;

/** What the member has open, one press away: conversations, and a project of the Private Office. */
export function OpenItems() {
  const store = useTerminalStore();
  const { blueprint, startConversation } = useConciergeDesk();
  // Read so that a change of the threads renews the memo below, which takes its list from the
  // store itself and would otherwise keep an old one.
  const threads = useTerminal((record) => record.threads);
  // The current conversation is listed even if `lists.threads` lacks it, but `lists.closed` wins
  // over both. The closed list holds item ids, the other one bare thread ids.
  const lists = useTerminal(({ concierge }) => concierge.openItems);
  const isOffice = useTerminal(modeInForce) === "corporate";
  const currentId = useTerminal((record) => currentThread(record)?.id ?? "");
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list depends on the threads and the desk
  const chats = useMemo<OpenWorkspaceItem[]>(
    () =>
      threadsShown(store.get())
        .filter(({ id }) => (id === currentId || lists.threads.includes(id)) && !lists.closed.includes(threadItem(id)))
        .slice(0, MOST_THREADS)
        .map(({ id, title }) => ({
          id: threadItem(id),
          kind: "chat",
          label: cutText((title || (isOffice ? "Corporate chat" : "New conversation")).trim(), LONGEST_LABEL),
        })),
    [store, threads, lists, isOffice, currentId],
  );

  const project = useBlueprintItem();
  // Without a project item the strip has nothing to mark for an open blueprint panel, so the
  // conversation is marked instead.
  const isProjectActive = useTerminal(isBlueprintShown) && project !== null;
  const items = project ? [...chats, project] : chats;

  const show = (itemId: string) => {
    if (itemId === BLUEPRINT_ITEM) {
      resumeBlueprint(blueprint);
      return;
    }
    // An item id such as `thread:42` gives the thread id `42`. `reopenItem` takes the whole item
    // id, the two calls after it the bare one.
    const threadId = itemId.replace(/^thread:/, "");
    reopenItem(store, itemId);
    noteShownThread(store, threadId);
    chooseThread(store, threadId);
  };
  // If this item is not in the strip, the first one is marked as active, and none when the strip
  // is empty.
  const current = isProjectActive ? BLUEPRINT_ITEM : threadItem(currentId);
  return (
    <OpenItemsStrip
      items={items}
      activeId={items.some(({ id }) => id === current) ? current : items[0]?.id}
      ariaLabel={isOffice ? "Open Chats & Blueprints" : "Open Conversations"}
      onSelect={show}
      onClose={(itemId, nextId) => {
        closeItem(store, itemId);
        if (itemId === BLUEPRINT_ITEM) {
          // The draft id is read at the moment of closing, so the editors closed are those of the
          // project the desk holds then.
          closeOpenEditors(blueprint.store.get().draftId);
          // The conversation may go on with the project, which its next reply brings back.
          blueprint.host.hide?.();
        }
        if (nextId) show(nextId);
        else {
          // Nothing is left to move on to, so the member gets a new conversation, with the home
          // board out of its way.
          startConversation();
          changeConcierge(store, { home: false });
        }
      }}
    />
  );
}

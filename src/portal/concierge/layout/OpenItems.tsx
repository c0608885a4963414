import { useMemo } from "react";
import { cutText } from "../../../ui/cutText";
import { OpenItemsStrip } from "../../../workspace/openItems/OpenItemsStrip";
import type { OpenWorkspaceItem } from "../../../workspace/openItems/openPanels";
import { changeConcierge, currentThread, modeInForce, selectThread, threadsShown } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { useConciergeDesk } from "../conciergeDesk";
import { closeItem, noteShownThread, reopenItem, threadItem } from "../state/openItems";

const MOST_THREADS = 8;
const LONGEST_LABEL = 28;

/** The conversations that the member has open, one press away. */
export function OpenItems() {
  const store = useTerminalStore();
  const { startConversation } = useConciergeDesk();
  const threads = useTerminal((record) => record.threads);
  const lists = useTerminal(({ concierge }) => concierge.openItems);
  const isOffice = useTerminal(modeInForce) === "corporate";
  const currentId = useTerminal((record) => currentThread(record)?.id ?? "");
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list depends on the threads and the desk
  const items = useMemo<OpenWorkspaceItem[]>(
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

  const show = (itemId: string) => {
    const threadId = itemId.replace(/^thread:/, "");
    reopenItem(store, itemId);
    noteShownThread(store, threadId);
    selectThread(store, threadId);
    changeConcierge(store, { home: false });
  };
  const current = threadItem(currentId);
  return (
    <OpenItemsStrip
      items={items}
      activeId={items.some(({ id }) => id === current) ? current : items[0]?.id}
      ariaLabel={isOffice ? "Open Chats & Blueprints" : "Open Conversations"}
      onSelect={show}
      onClose={(itemId, nextId) => {
        closeItem(store, itemId);
        if (nextId) show(nextId);
        else {
          startConversation();
          changeConcierge(store, { home: false });
        }
      }}
    />
  );
}

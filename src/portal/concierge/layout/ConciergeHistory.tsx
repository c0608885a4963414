/*
 * Connects the history rail with the terminal store: it passes down the surface, the current
 * conversation and the layout, and turns what the member does in the rail into changes of the
 * store. The rail speaks of conversations by the id that the House gave them, the store by its own
 * thread id, and the handlers here translate between the two. Whether the rail is open lives in
 * the store, so other regions can read it.
 */
import { HistoryTab } from "../../../chat/historyRail/HistoryColumn";
import { HistoryRail } from "../../../chat/historyRail/HistoryRail";
import { useNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { adoptThread, forgetThread } from "../../state/conciergeThreads";
import { changeConcierge, changeThread, currentThread, surfaceOf } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { useConciergeDesk } from "../conciergeDesk";
import { reopenItem, threadItem } from "../state/openItems";
import { chooseThread } from "../state/threadHistory";
import { useFirmPrivacy } from "../useFirmPrivacy";

/** Room for the list, the conversation and a panel beside each other. */
const ROOM_FOR_THREE = 1000;

/** The member's stored conversations with the desk that they are at. */
export function ConciergeHistory() {
  const store = useTerminalStore();
  const { startConversation } = useConciergeDesk();
  const surface = useTerminal(surfaceOf);
  // Undefined until the House has given the conversation an id. `exchanges` is 0 until then and
  // while a reply runs, and 1 afterwards.
  const convId = useTerminal((record) => currentThread(record)?.convId);
  const isOpen = useTerminal(({ concierge }) => concierge.historyOpen);
  // Read again after each exchange, and once a new conversation has its place in the record.
  const running = useTerminal(({ concierge }) => concierge.running !== null);
  const narrow = useNarrowWindow();
  const tight = useNarrowWindow(ROOM_FOR_THREE);
  const panelOpen = useTerminal(({ concierge }) => concierge.panel.open);
  // In a window 900 wide that doesn't count as narrow, the list is a column while the panel is
  // closed and a drawer once it opens.
  const asDrawer = narrow || (tight && panelOpen);
  const allowPrivate = useFirmPrivacy(isOpen);
  const setOpen = (historyOpen: boolean) => changeConcierge(store, { historyOpen });
  return (
    <>
      {asDrawer && !narrow ? <HistoryTab onOpen={() => setOpen(true)} /> : null}
      <HistoryRail
        surface={surface}
        activeId={convId}
        exchanges={running || !convId ? 0 : 1}
        asDrawer={asDrawer}
        isOpen={isOpen}
        allowPrivate={allowPrivate}
        onOpen={() => setOpen(true)}
        onClose={() => setOpen(false)}
        onPickThread={(thread) => {
          // Goes first, because it gives the store's own id for the picked conversation, which
          // both calls below need.
          const id = adoptThread(store, surface, thread);
          reopenItem(store, threadItem(id));
          chooseThread(store, id);
        }}
        onRenamed={({ id, title }) => {
          // A renamed conversation that the store doesn't hold needs no change here.
          const thread = store.get().threads.find(({ convId }) => convId === id);
          if (thread) changeThread(store, thread.id, { title });
        }}
        onArchived={({ id }) => forgetThread(store, id)}
        onNewChat={() => {
          // A drawer makes way for the new conversation; a column stays open beside it.
          if (asDrawer) setOpen(false);
          startConversation();
        }}
      />
    </>
  );
}

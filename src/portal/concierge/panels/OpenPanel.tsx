/*
 * Binds the split view to the concierge's store: it reads the panel's state and the current thread
 * and hands them down as views, chat bridge and callbacks. What the split view then shows comes
 * back through `onContext`, which writes it into the store, where `panelChatCommand` picks it up
 * for the next question. The list, the count and the transcript read the same thread messages.
 * Without a current thread there is no chat bridge, and `panelViews` gets null.
 */
import { useCallback, useMemo, useSyncExternalStore } from "react";
import { voicePlace } from "../../../meetings/voice/voicePlace";
import { lastPress } from "../../../ui/focus/recentPress";
import type { ThreadMessages } from "../../../workspace/conversation/threadMessages";
import type { PanelContext } from "../../../workspace/splitView/panelContext";
import { SplitView } from "../../../workspace/splitView/SplitView";
import { panelViews } from "../../panelViews";
import { changeConcierge, changePanel, currentThread, surfaceOf } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { Composer } from "../composer/Composer";
import { useConciergeDesk } from "../conciergeDesk";
import { MessageList } from "../layout/MessageList";
import { conversationTranscript, transcriptTitle } from "../layout/transcript";
import { setPanelOpen, showFolder } from "../state/openPanelRequests";
import { isOpening } from "../state/threadHistory";
import { draftVisibility } from "../turn/filingVisibility";
import { stopTurn } from "../turn/sendConciergeTurn";
import { forgetReferences } from "../turn/threadFilings";
import { panelChatCommand } from "./panelChatCommand";

/** How many messages the conversation has. */
function MessageCount({ messages }: { messages: ThreadMessages }) {
  // React compares snapshots by identity, so `ids` has to give the same array until the list
  // changes. An empty conversation has length 0, which becomes null, so that no "0" is rendered.
  return useSyncExternalStore(messages.onList, messages.ids).length || null;
}

/** The opened panel, with the conversation that goes on in it. */
export function OpenPanel() {
  const store = useTerminalStore();
  const { workflows, send } = useConciergeDesk();
  const { open, command } = useTerminal(({ concierge }) => concierge.panel);
  const threadId = useTerminal((record) => currentThread(record)?.id);
  const convId = useTerminal((record) => currentThread(record)?.convId ?? "");
  const surface = useTerminal(surfaceOf);
  const opening = useTerminal(isOpening);
  const busy = useTerminal(({ concierge }) => concierge.running !== null);
  const liveTalk = useTerminal(({ concierge }) => concierge.liveTalk);
  const clientName = useTerminal(({ member }) => member?.name ?? "");
  const messages = threadId ? store.messagesOf(threadId) : null;
  // The concierge's own views are spread last and win over a workflow's view of the same key. The
  // memo holds only while `messagesOf` gives the same object for the same thread.
  const views = useMemo(
    () => ({
      ...workflows.views,
      ...panelViews(
        messages && threadId
          ? {
              id: threadId,
              // A panel that an address opens is there before the conversation, and begins anew with it.
              convId: opening ? "" : convId,
              title: transcriptTitle(store),
              source: surface,
              // A function, so that the messages are read when a view asks for them and a new
              // message needn't rebuild the views.
              transcript: () => {
                const said = conversationTranscript(messages, clientName);
                // An empty conversation counts as an answer only once its history is "read".
                // Before that, nothing said gives undefined, which a view can tell from a
                // conversation that is really empty.
                const isRead = said.length > 0 || currentThread(store.get())?.history === "read";
                return isRead ? said : undefined;
              },
            }
          : null,
      ),
    }),
    [store, workflows.views, messages, threadId, convId, opening, clientName, surface],
  );
  // Carries no `contents`: this one serves lines from outside the composer, whose `onSend` makes
  // its own command with the attachments and references of each message.
  const onChatCommand = useMemo(() => panelChatCommand(store, send), [store, send]);
  const onContext = useCallback(
    (context: PanelContext | null) => {
      // Taken from the store at call time, so the callback needn't change with each context. It
      // must be read before `changePanel` below overwrites it.
      const { context: last, pressedAt } = store.get().concierge.panel;
      const isOther = context?.name !== last?.name || context?.title !== last?.title;
      // Another document changes the subject, so earlier references go. Closing the context gives
      // null, which has no kind, and keeps them.
      if (messages && isOther && context?.kind === "vault") forgetReferences(messages);
      const home = context?.activeProperty?.ref;
      // The member has opened a home as they open a panel: no reply takes it away.
      const openedAt = home && home !== last?.activeProperty?.ref ? lastPress() : 0;
      // A home other than the last one takes the time of the latest press, say 500; the same home
      // again gives 0 and keeps the earlier time. `followDirectives` compares this with the start
      // of its turn.
      changePanel(store, { context, pressedAt: openedAt || pressedAt });
    },
    [store, messages],
  );

  return (
    <SplitView
      docked
      open={open}
      command={command}
      customViews={views}
      panelFilters={workflows.panelFilters}
      onClose={() => setPanelOpen(store, false)}
      onContext={onContext}
      onChatCommand={onChatCommand}
      chatBridge={
        messages
          ? {
              busy,
              // `line` is spread after `seenBy` and may replace it, while the props that follow it
              // win. `onSay` gets true as its third argument only when the message has neither
              // attachments nor references.
              field: ({ onSay, tools, ...line }) => (
                <Composer
                  seenBy={() => draftVisibility(store)}
                  {...line}
                  tools={
                    <>
                      {tools}
                      <span ref={voicePlace.set} style={{ display: "contents" }} />
                    </>
                  }
                  liveTalk={liveTalk}
                  inline
                  maxHeight={96}
                  busy={busy}
                  threadNow={() => currentThread(store.get())?.id}
                  opening={opening}
                  onSlash={() => changeConcierge(store, { commandsOpen: true })}
                  onStop={() => stopTurn(store)}
                  onOpenFolder={(pack) => showFolder(store, pack)}
                  onSend={(text, contents) =>
                    onSay(
                      text,
                      panelChatCommand(store, send, contents),
                      contents.attachments.length === 0 && !contents.references,
                    )
                  }
                />
              ),
              count: <MessageCount messages={messages} />,
              thread: <MessageList key={threadId} messages={messages} busy={busy} />,
            }
          : undefined
      }
    />
  );
}

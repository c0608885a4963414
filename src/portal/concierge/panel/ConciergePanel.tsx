/*
 * Mounts the split view beside the conversation and connects it to the terminal store and the
 * concierge desk. Lines typed in the panel pass through `sendWith`, which sends them as turns,
 * with what the panel shows where that is given, or answers them on the spot with a receipt. The
 * panel reports its context back into the store, where a later line picks it up. Without a current
 * thread there is no chat in the panel and no line is taken.
 */
import { useCallback, useMemo, useState, useSyncExternalStore } from "react";
import { LazyPart } from "../../../ui/LazyPart";
import { lazyView } from "../../../ui/lazyView";
import type { SendPanelLine } from "../../../workspace/splitView/panelCommand";
import type { PanelContext } from "../../../workspace/splitView/panelContext";
import { panelViews } from "../../panels/panelList";
import { changeConcierge, currentThread, surfaceOf } from "../../state/terminalStore";
import type { ThreadMessages } from "../../state/threadMessages";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { Composer } from "../composer/Composer";
import { useConciergeDesk } from "../conciergeDesk";
import { MessageList } from "../layout/MessageList";
import { conversationTranscript } from "../layout/transcript";
import { setPanelOpen } from "../state/openPanelRequests";
import { isOpening } from "../state/threadHistory";
import type { TurnContents } from "../turn/conciergeTurn";
import { stopTurn } from "../turn/sendConciergeTurn";
import { toTurnInput } from "../turn/turnInput";

/**
 * Has to stand at module level: made inside a component, it would be a new component type in each
 * render, and the panel would lose its state.
 */
const SplitView = lazyView(async () => (await import("../../../workspace/splitView/SplitView")).SplitView);

/** How many messages the conversation has. */
function MessageCount({ messages }: { messages: ThreadMessages }) {
  // Zero becomes null, so an empty conversation shows no count instead of a "0".
  return useSyncExternalStore(messages.onList, messages.ids).length || null;
}

/** The panel beside this conversation. It is loaded when it is first opened, and stays from then on. */
export function ConciergePanel() {
  const open = useTerminal(({ concierge }) => concierge.panel.open);
  const [used, setUsed] = useState(false);
  // Setting state during the render makes React start over at once, before anything is drawn, and
  // `!used` keeps this from looping. When the panel closes, `used` stays true, so `OpenPanel`
  // remains mounted with `open` false and keeps its state.
  if (open && !used) setUsed(true);
  return used ? <OpenPanel /> : null;
}

function OpenPanel() {
  const store = useTerminalStore();
  const { workflows, send } = useConciergeDesk();
  const { open, command } = useTerminal(({ concierge }) => concierge.panel);
  const threadId = useTerminal((record) => currentThread(record)?.id);
  const convId = useTerminal((record) => currentThread(record)?.convId ?? "");
  const surface = useTerminal(surfaceOf);
  const opening = useTerminal(isOpening);
  const busy = useTerminal(({ concierge }) => concierge.running !== null);
  const clientName = useTerminal(({ member }) => member?.name ?? "");
  // The memo below depends on this value, so it helps only as long as the store gives the same
  // object for the same thread.
  const messages = threadId ? store.messagesOf(threadId) : null;
  // Where both sources have a view under the same key, the one from `panelViews` wins, as it is
  // spread last.
  const views = useMemo(
    () => ({
      ...workflows.views,
      ...panelViews(
        messages && {
          convId,
          title: "Concierge",
          source: surface,
          // A function, so the rows are read when the transcript is asked for and new messages
          // don't require new views.
          transcript: () => conversationTranscript(messages, clientName),
        },
      ),
    }),
    [workflows.views, messages, convId, clientName, surface],
  );
  // Reads the panel's record at the time of the call, so a report of context doesn't undo an
  // opening or a command that came after the last render.
  const onContext = useCallback(
    (context: PanelContext | null) => changeConcierge(store, { panel: { ...store.get().concierge.panel, context } }),
    [store],
  );

  // Takes the contents of the composer first and gives back the function for the line itself. The
  // split view's own commands have no contents; the inline composer passes its own.
  const sendWith =
    (contents?: TurnContents): SendPanelLine =>
    (text, options) => {
      // Tells the caller that the line was not taken, as there is no thread for it.
      if (!messages) return false;
      if (!options) return send(toTurnInput(text), contents);
      const { panelContext, localReceipt } = options;
      const { detailTitle, panelTitle, contextPrefix } = panelContext;
      // A receipt is answered here: the client's words and then the receipt go straight into the
      // thread, and `send` is not called.
      if (localReceipt) {
        messages.append({ who: "client", text });
        messages.append({ who: "staff", by_name: "Panel concierge · instant receipt", text: localReceipt });
        return true;
      }
      // On a phone there is no other way to ask about the document on screen: the House must have read it too.
      const { title, excerpt } = store.get().concierge.panel.context ?? {};
      // The first title that isn't empty wins: with no detail title and the panel title "Listings"
      // it is "Listings". Prefix and excerpt are joined by a line break, and an absent one leaves
      // no blank line.
      return send(toTurnInput(text), contents, {
        title: detailTitle || panelTitle || title,
        excerpt: [contextPrefix, excerpt].filter(Boolean).join("\n"),
      });
    };
  return (
    <LazyPart>
      <SplitView
        docked
        open={open}
        command={command}
        customViews={views}
        panelFilters={workflows.panelFilters}
        onClose={() => setPanelOpen(store, false)}
        onContext={onContext}
        onChatCommand={sendWith()}
        chatBridge={
          messages
            ? {
                busy,
                // The last argument of `onSay` is true only for a line without attachments and
                // references. The message list beside it is keyed by thread, so another thread
                // starts with fresh rows.
                field: ({ onSay, ...line }) => (
                  <Composer
                    {...line}
                    inline
                    maxHeight={96}
                    busy={busy}
                    opening={opening}
                    onSlash={() => changeConcierge(store, { commandsOpen: true })}
                    onStop={() => stopTurn(store)}
                    onSend={(text, contents) =>
                      onSay(text, sendWith(contents), contents.attachments.length === 0 && !contents.references)
                    }
                  />
                ),
                count: <MessageCount messages={messages} />,
                thread: <MessageList key={threadId} messages={messages} busy={busy} />,
              }
            : undefined
        }
      />
    </LazyPart>
  );
}

/*
 * Lays out the middle of the concierge and decides what fills it: the home board, the thread, or a
 * notice while the thread is being opened. `Conversation` picks the current thread from the store
 * and hands its messages down, and `useStage` derives from them how far the talk has come, which
 * chooses between the empty view, the list and the suggestions. It measures its own element and
 * shares the result as a context, so the header can follow the room that is really there. The
 * composer stays mounted beneath all of these views.
 */
import { Activity, useRef, useState, useSyncExternalStore } from "react";
import { chatContent } from "../../../chat/exports/transcriptFiling";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { LazyPart } from "../../../ui/lazy/LazyPart";
import { lazyView } from "../../../ui/lazy/lazyView";
import { useNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { isMember, type ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { useFolded } from "../../../workspace/splitView/chatLine/useFolded";
import { currentThread, surfaceOf } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { ComposerRegion } from "../composer/ComposerRegion";
import { isOpening } from "../state/threadHistory";
import { ConciergeHeader } from "./ConciergeHeader";
import styles from "./Conversation.module.css";
import { MessageList } from "./MessageList";
import { NarrowConversation, useNarrowConversation } from "./narrowConversation";
import { OpenItems } from "./OpenItems";
import { EmptyThread, SuggestionChips } from "./SuggestionList";
import { shownTranscript, transcriptTitle } from "./transcript";

/**
 * The board and the save dialog are loaded when they are first shown, so neither delays the
 * conversation.
 */
const HomeSlot = lazyView(async () => (await import("./HomeSlot")).HomeSlot);
const SaveToVaultDialog = lazyView(
  async () => (await import("../../../vault/documents/SaveToVaultDialog")).SaveToVaultDialog,
);

/** "begun" once the member has spoken. */
function useStage(messages: ThreadMessages): "empty" | "greeted" | "begun" {
  // Listens to the list of ids alone. `ids` must return the same array until the list changes, or
  // React would render without end.
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  if (ids.length === 0) return "empty";
  // A lone greeting from the House gives "greeted"; the member's first message makes it "begun".
  // An id without a message counts as not theirs.
  const isBegun = ids.some((id) => {
    const message = messages.get(id);
    return message && isMember(message);
  });
  return isBegun ? "begun" : "greeted";
}

interface TalkProps {
  messages: ThreadMessages;
}

/** The conversation itself, or what stands in its place before it begins. */
function Talk({ messages }: TalkProps) {
  const busy = useTerminal(({ concierge }) => concierge.running !== null);
  const stage = useStage(messages);
  const narrow = useNarrowWindow();
  // On a phone a greeting is enough to bring up the list; elsewhere the list is shown even without
  // a message.
  if (narrow && stage === "empty") return <EmptyThread />;
  return <MessageList messages={messages} busy={busy} />;
}

function Beginnings({ messages }: TalkProps) {
  const stage = useStage(messages);
  const narrow = useNarrowWindow();
  // Suggestions stay beside a greeting and leave with the member's first message.
  return narrow || stage === "begun" ? null : (
    <div className={styles.beginnings}>
      <SuggestionChips />
    </div>
  );
}

/** The middle of the concierge, from its head to the composer. `presses` counts what puts the caret into the composer. */
export function Conversation({ presses }: { presses: number }) {
  const store = useTerminalStore();
  const threadId = useTerminal((record) => currentThread(record)?.id);
  const opening = useTerminal(isOpening);
  const surface = useTerminal(surfaceOf);
  // `home` may be absent from the record, which counts as not at home.
  const home = useTerminal(({ concierge }) => concierge.home === true);
  const [saving, setSaving] = useState(false);
  const panelOpen = useTerminal(({ concierge }) => concierge.panel.open);
  // On a phone the composer doesn't take it: its keyboard would cover what the member has come back to.
  const shown = `${presses} ${panelOpen}`;
  // `shown` changes with each press and whenever the panel opens or closes, as from "2 false" to
  // "3 false" or "2 true". While a view is requested, the second value differs from it.
  const element = useFocusKept<HTMLElement>(shown, store.get().viewRequest ? "another view" : shown);
  const top = useRef<HTMLDivElement>(null);
  const isTopFolded = useFolded(top);
  // Measured on the conversation's element, where `Talk` and `Beginnings` ask for the window's
  // width. With a panel open the two can differ.
  const narrow = useNarrowConversation(element);
  // Null without a current thread, and then the opening notice stands here unless the member is at
  // home.
  const messages = threadId ? store.messagesOf(threadId) : null;
  const title = transcriptTitle(store);
  const save = () => setSaving(true);
  // At home the thread is hidden, not unmounted, so its state survives the visit to the board. Its
  // key is the thread's id, so another conversation starts with a fresh view instead of the last
  // one's state. The save dialog is mounted only while it is open and so begins anew each time.
  return (
    <NarrowConversation value={narrow}>
      <main
        ref={element}
        tabIndex={-1}
        className={styles.talk}
        aria-label="Concierge"
        aria-busy={opening}
        data-narrow={narrow}
      >
        <div ref={top} className={styles.top} data-folded={isTopFolded}>
          <ConciergeHeader onSave={save} />
          <div className={styles.open}>
            <OpenItems />
          </div>
        </div>
        {home && messages ? (
          <div className={styles.home}>
            <LazyPart>
              <HomeSlot messages={messages} />
            </LazyPart>
          </div>
        ) : null}
        {messages && !opening ? (
          // Behind the home board it keeps what the member has begun to answer in it.
          <Activity key={threadId} mode={home ? "hidden" : "visible"}>
            <Talk messages={messages} />
          </Activity>
        ) : home ? null : (
          <div className={styles.opening} role="status">
            Opening your conversation with the House — one moment.
          </div>
        )}
        <div>
          {messages && !opening ? <Beginnings messages={messages} /> : null}
          <ComposerRegion presses={presses} onSave={save} />
        </div>
        {saving ? (
          <LazyPart>
            <SaveToVaultDialog
              open
              onClose={() => setSaving(false)}
              defaultName={`${title} ${new Date().toISOString().slice(0, 10)}`}
              source={{ surface }}
              buildContent={(format) => chatContent(format, shownTranscript(store), { title })}
            />
          </LazyPart>
        ) : null}
      </main>
    </NarrowConversation>
  );
}

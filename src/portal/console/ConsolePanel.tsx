/*
 * Draws the console's conversation and the frame in which it stands. The thread merges messages
 * and tool runs into one list of ids, and `row` then decides from each id whether it becomes a
 * run's card, the member's own line or a reply. The thread is apart from the frame because a panel
 * over the view shows it too.
 */
import { type ReactNode, useCallback, useMemo, useRef, useSyncExternalStore } from "react";
import { MessageThread } from "../../chat/thread/MessageThread";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { usePageSteps } from "../../ui/panels/usePageSteps";
import { SignButton } from "../../ui/primitives/WordButton";
import { useSmallWindow } from "../../ui/window/useSmallWindow";
import { MessageRow } from "../../workspace/conversation/MessageRow";
import { isMember, type ThreadMessages } from "../../workspace/conversation/threadMessages";
import styles from "./ConsolePanel.module.css";
import { consoleParts } from "./consoleParts";
import { ToolRunCard } from "./ToolRunCard";
import { RUN_KEY, timeline, type useToolRuns } from "./toolRuns";

interface ConsoleThreadProps {
  messages: ThreadMessages;
  toolRuns: ReturnType<typeof useToolRuns>;
  /** Says what can be asked here, while nothing has been. */
  hint: string;
}

/** The console's conversation, with what the House did in it. */
export function ConsoleThread({ messages, toolRuns: { runs, deciding, decideToolRun }, hint }: ConsoleThreadProps) {
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  // Only ids and times go in, so the order is worked out again when a message or run is added or
  // changed in the lists, not for each word that arrives.
  const shown = useMemo(
    () =>
      timeline(
        ids.map((localId) => ({ localId, ts: messages.get(localId)?.ts })),
        runs,
      ),
    [ids, runs, messages],
  );
  const newestOwn = ids.findLast((id) => {
    const message = messages.get(id);
    return message && isMember(message);
  });
  const newest = ids.at(-1) ?? "";
  // Listens to the newest message alone. The snapshot is a plain yes or no, so the thread renders
  // again when a reply starts or ends, not while it grows. `useCallback` keeps React from
  // subscribing anew at every render.
  const isArriving = useSyncExternalStore(
    useCallback((changed) => messages.onMessage(newest, changed), [messages, newest]),
    () => messages.get(newest)?.streaming === true,
  );

  const row = (id: string) => {
    // Runs carry a prefix in the merged list, which keeps their ids apart from those of messages.
    const run = runs.find(({ run_id }) => id === RUN_KEY + run_id);
    if (run) return <ToolRunCard run={run} busy={deciding} onDecide={decideToolRun} />;
    const message = messages.get(id);
    // An id whose message is not found is also left to `MessageRow`, so the member's line below
    // can rely on having one.
    if (!message || !isMember(message)) {
      return <MessageRow parts={consoleParts} messages={messages} localId={id} clientName="" />;
    }
    return (
      <p dir="auto" data-message={id} className={styles.asked}>
        › {message.text}
      </p>
    );
  };
  return (
    <MessageThread
      ids={shown}
      newestOwn={newestOwn}
      arriving={isArriving ? newest : undefined}
      row={row}
      empty={<p className={styles.hint}>{hint}</p>}
    />
  );
}

const MOST_CHIPS = 4;

interface ConsolePanelProps {
  module: string;
  context?: ReplyRecord;
  onClose: () => void;
  children: ReactNode;
}

/** The open console, above its line. */
export function ConsolePanel({ module, context = {}, onClose, children }: ConsolePanelProps) {
  const panel = useRef<HTMLElement>(null);
  // On a phone it lies over the view, and the way back leads out of it first.
  usePageSteps(panel, useSmallWindow() ? 1 : 0, onClose);
  // Blank values are dropped before the cut: of five entries with one blank, the other four are
  // all shown.
  const known = Object.entries(context)
    .filter(([, value]) => asText(value).trim())
    .slice(0, MOST_CHIPS);
  return (
    <section ref={panel} className={styles.panel} aria-label={`House console, ${module}`} data-writing-foot>
      <header className={styles.head}>
        <h2 className={styles.title}>HOUSE CONSOLE · {module}</h2>
        <ul className={styles.known}>
          {known.map(([name, value]) => (
            <li key={name} title={name}>
              {asText(value)}
            </li>
          ))}
        </ul>
        <SignButton sign="close" label="Close console" onClick={onClose} />
      </header>
      {children}
    </section>
  );
}

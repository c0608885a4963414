import { useSyncExternalStore } from "react";
import { MessageRow } from "../rows/MessageRow";
import { isMember } from "../turn/modelTurns";
import styles from "./ThreadView.module.css";
import type { ThreadMessages } from "./threadMessages";
import { useThreadScroll } from "./useThreadScroll";

interface ThreadViewProps {
  messages: ThreadMessages;
}

/** The conversation, newest message in sight. */
export function ThreadView({ messages }: ThreadViewProps) {
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  const newest = messages.get(ids.at(-1) ?? "");
  const { scroller, content } = useThreadScroll(ids, newest !== undefined && isMember(newest));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
    <div ref={scroller} className={styles.scroller} tabIndex={0} role="log" aria-label="Messages">
      <div ref={content} className={styles.thread}>
        {ids.map((localId) => (
          <MessageRow key={localId} messages={messages} localId={localId} />
        ))}
      </div>
      {ids.length === 0 ? (
        <div className={styles.empty}>
          <p>Your conversation with the House begins here.</p>
        </div>
      ) : null}
    </div>
  );
}

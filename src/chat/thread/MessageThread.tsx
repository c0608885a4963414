import { Fragment, memo, type ReactNode, useState } from "react";
import { HeldPlace } from "./HeldPlace";
import styles from "./MessageThread.module.css";
import { groupThread, type ThreadGroup } from "./threadGroups";
import { useThreadScroll } from "./useThreadScroll";

interface MessageThreadProps {
  /** The messages, oldest first. */
  ids: readonly string[];
  /** The member's own message, while it is among the newest. */
  newestOwn?: string;
  /** The newest message, while its words arrive. */
  arriving?: string;
  /** Draws one message, which carries its id as `data-message`; another function draws all of them anew. */
  row: (id: string) => ReactNode;
  /** Stands below the newest message. */
  foot?: ReactNode;
  /** Stands in place of the messages while there are none. */
  empty?: ReactNode;
}

/**
 * A conversation of any length, from what was asked last. Its rows lie in groups, of which the browser draws only those
 * near the window, and older messages that arrive leave the others as they are.
 */
export function MessageThread({ ids, newestOwn, arriving, row, foot, empty }: MessageThreadProps) {
  const { scroller, content } = useThreadScroll({ newest: ids.at(-1), own: newestOwn, arriving });
  const groups = useThreadGroups(ids);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
    <div ref={scroller} className={styles.scroller} tabIndex={0} role="log" aria-label="Messages">
      <div ref={content} className={styles.thread}>
        <HeldPlace scroller={scroller} content={content} first={ids[0]}>
          {groups.map((group) => (
            <Group key={group.key} ids={group.ids} row={row} />
          ))}
        </HeldPlace>
        {foot}
      </div>
      {ids.length === 0 ? <div className={styles.empty}>{empty}</div> : null}
    </div>
  );
}

function useThreadGroups(ids: readonly string[]): readonly ThreadGroup[] {
  const [thread, setThread] = useState(() => groupThread(ids));
  if (thread.ids === ids) return thread.groups;
  const next = groupThread(ids, thread);
  setThread(next);
  return next.groups;
}

const Group = memo(function Group({ ids, row }: Pick<MessageThreadProps, "ids" | "row">) {
  return (
    <div className={styles.group}>
      {ids.map((id) => (
        <Fragment key={id}>{row(id)}</Fragment>
      ))}
    </div>
  );
});

import { Fragment, memo, type ReactNode, type RefObject, useEffect, useRef, useState } from "react";
import { whenIdle } from "../../shell/whenIdle";
import { classNames } from "../../ui/styles/classNames";
import { HeldPlace } from "./HeldPlace";
import styles from "./MessageThread.module.css";
import { readOut } from "./readOut";
import { groupThread, type ThreadGroup } from "./threadGroups";
import { useThreadScroll } from "./useThreadScroll";

interface MessageThreadProps {
  /** The messages, oldest first. */
  ids: readonly string[];
  /** The member's own message, while it is among the newest. Among people another one with each that they send. */
  newestOwn?: string;
  /** The newest message, while its words arrive. */
  arriving?: string;
  /** It is held among people, not with the concierge. */
  isTalk?: boolean;
  /** What was said before is still on its way, the newest messages included. */
  isOpening?: boolean;
  /**
   * Draws one message, which carries its id as `data-message`, and among people `data-mine` if the member wrote it; another
   * function draws all of them anew.
   */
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
export function MessageThread({ ids, newestOwn, arriving, isTalk, isOpening, row, foot, empty }: MessageThreadProps) {
  const groups = useThreadGroups(ids);
  const drawn = useDrawnGroups(groups);
  const first = drawn[0]?.ids[0];
  const { scroller, content } = useThreadScroll({ newest: ids.at(-1), own: newestOwn, arriving, isTalk, first });
  useNewsHeard(scroller, ids, isTalk === true && !isOpening);
  return (
    <div
      ref={scroller}
      className={styles.scroller}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
      tabIndex={0}
      role="log"
      // What is new in it is read out; to the browser the old messages would be news as well.
      aria-live="off"
      aria-label="Messages"
      aria-busy={drawn.length < groups.length}
    >
      <div ref={content} className={classNames(styles.thread, isTalk && styles.talk)}>
        <HeldPlace scroller={scroller} content={content} first={first}>
          {drawn.map((group) => (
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

/** About what the highest window shows. */
const DRAWN_AT_ONCE = 2;
const ALL = Number.NEGATIVE_INFINITY;

/** The newest groups of a thread that comes on screen, and one more whenever nothing waits. */
function useDrawnGroups(groups: readonly ThreadGroup[]): readonly ThreadGroup[] {
  const [oldest, setOldest] = useState(() => groups.at(-DRAWN_AT_ONCE)?.key ?? ALL);
  const waiting = groups.filter(({ key }) => key < oldest);
  const next = waiting.length > 1 ? waiting.at(-1)?.key : ALL;
  useEffect(() => {
    if (oldest === ALL || next === undefined) return;
    let isHere = true;
    void whenIdle().then(() => {
      if (isHere) setOldest(next);
    });
    return () => {
      isHere = false;
    };
  }, [oldest, next]);
  return waiting.length > 0 ? groups.slice(waiting.length) : groups;
}

/** Reads out what others add at the end from the moment on at which the thread is there. */
function useNewsHeard(thread: RefObject<HTMLElement | null>, ids: readonly string[], isThere: boolean): void {
  const known = useRef<ReadonlySet<string>>(null);
  useEffect(() => {
    const before = known.current;
    known.current = isThere ? new Set(ids) : null;
    if (!isThere || !before) return;
    for (const id of ids.slice(ids.findLastIndex((each) => before.has(each)) + 1)) {
      const row = thread.current?.querySelector<HTMLElement>(`[data-message="${CSS.escape(id)}"]:not([data-mine])`);
      if (row) void readOut(row);
    }
  }, [thread, ids, isThere]);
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

import { memo, type RefObject } from "react";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { useGrowing } from "../../ui/lists/useGrowing";
import type { ChatThread } from "../memory/chatMessage";
import { HistoryEntry } from "./HistoryEntry";
import styles from "./HistoryRail.module.css";

/** More than a screen holds. */
const FIRST = 20;

/** What can be done with a conversation. */
export interface HistoryActions {
  pick: (thread: ChatThread) => void;
  rename: (thread: ChatThread, title: string) => void;
  pin: (thread: ChatThread) => Promise<void>;
  share: (thread: ChatThread, visibility: ChatThread["visibility"]) => Promise<void>;
  archive: (thread: ChatThread) => Promise<void>;
}

interface RowProps extends ChatThread {
  isCurrent: boolean;
  allowPrivate: boolean;
  actions: RefObject<HistoryActions>;
}

/** Takes a conversation field by field, so that it is drawn anew only where one has changed. */
const HistoryRow = memo(function HistoryRow({ isCurrent, allowPrivate, actions, ...thread }: RowProps) {
  return (
    <li>
      <HistoryEntry
        thread={thread}
        isCurrent={isCurrent}
        allowPrivate={allowPrivate}
        onPick={() => actions.current.pick(thread)}
        onRename={(title) => actions.current.rename(thread, title)}
        onPin={() => actions.current.pin(thread)}
        onShare={(visibility) => actions.current.share(thread, visibility)}
        onArchive={() => actions.current.archive(thread)}
      />
    </li>
  );
});

interface HistoryEntriesProps extends Pick<RowProps, "allowPrivate" | "actions"> {
  threads: readonly ChatThread[];
  activeId: string | null | undefined;
}

/** The conversations of many years come in little by little. */
export function HistoryEntries({ threads, activeId, ...row }: HistoryEntriesProps) {
  return (
    <SteadyRows className={styles.threads}>
      {useGrowing(threads, FIRST).map((thread) => (
        <HistoryRow key={thread.id} {...thread} {...row} isCurrent={thread.id === activeId} />
      ))}
    </SteadyRows>
  );
}

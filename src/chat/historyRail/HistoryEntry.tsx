import { type KeyboardEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { TextField } from "../../ui/fields/Field";
import { isComposing } from "../../ui/fields/inputMethod";
import { formatIsoMinute } from "../../ui/formats/houseTime";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import type { ChatThread } from "../memory/chatMessage";
import styles from "./HistoryRail.module.css";

interface HistoryEntryProps {
  thread: ChatThread;
  isCurrent: boolean;
  /** The member's firm lets its people keep chats to themselves. */
  allowPrivate: boolean;
  onPick: () => void;
  onRename: (title: string) => void;
  onPin: () => Promise<void>;
  onShare: (visibility: ChatThread["visibility"]) => Promise<void>;
  onArchive: () => Promise<void>;
}

/** One stored conversation, and what can be done with it. */
export function HistoryEntry({ thread, isCurrent, allowPrivate, onPick, onRename, ...actions }: HistoryEntryProps) {
  // The field is as high as the entry: a press elsewhere ends the renaming, and its target must not move away.
  const [renamingHeight, setRenamingHeight] = useState<number | null>(null);
  const [changeOnce] = useSingleAction();
  const renameButton = useRef<HTMLButtonElement>(null);
  const endRenaming = (title: string | null, byKey: boolean) => {
    flushSync(() => setRenamingHeight(null));
    if (byKey) renameButton.current?.focus();
    if (title && title !== thread.title) onRename(title);
  };
  if (renamingHeight !== null) {
    return (
      <div style={{ minHeight: renamingHeight }}>
        <RenameField title={thread.title} onEnd={endRenaming} />
      </div>
    );
  }

  const isPrivate = thread.visibility === "private";
  const author = thread.by_me || !thread.created_by_name ? "" : ` · by ${thread.created_by_name}`;
  return (
    <>
      <button type="button" className={styles.thread} aria-current={isCurrent || undefined} onClick={onPick}>
        <span className={styles.title}>
          {isPrivate ? (
            <span role="img" aria-label="Only you can see this chat" title="Only you can see this chat">
              <SignGlyph sign="lock" />
            </span>
          ) : null}
          <span dir="auto" title={thread.title}>
            {thread.title}
          </span>
        </span>
        <span className={styles.when}>
          {thread.pinned ? <DiamondGlyph size={5} /> : null}
          <span dir="auto">{formatIsoMinute(thread.last_ts, " · ") + author}</span>
        </span>
      </button>
      <fieldset className={styles.actions} aria-label={thread.title}>
        <WordButton
          ref={renameButton}
          onClick={({ currentTarget }) => setRenamingHeight(currentTarget.closest("li")?.offsetHeight ?? 0)}
        >
          RENAME
        </WordButton>
        <WordButton onClick={() => changeOnce(actions.onPin)}>{thread.pinned ? "UNPIN" : "PIN"}</WordButton>
        {thread.by_me && isPrivate ? (
          <WordButton
            title="Let everyone in your firm see this chat"
            onClick={() => changeOnce(() => actions.onShare("firm"))}
          >
            SHARE WITH FIRM
          </WordButton>
        ) : null}
        {thread.by_me && !isPrivate && allowPrivate ? (
          <WordButton title="Keep this chat to yourself" onClick={() => changeOnce(() => actions.onShare("private"))}>
            ONLY ME
          </WordButton>
        ) : null}
        <WordButton
          title="Archived, never deleted — the House keeps the record"
          onClick={() => changeOnce(actions.onArchive)}
        >
          ARCHIVE
        </WordButton>
      </fieldset>
    </>
  );
}

interface RenameFieldProps {
  title: string;
  /** Gives the new title, or null when the old one stays. */
  onEnd: (title: string | null, byKey: boolean) => void;
}

function RenameField({ title, onEnd }: RenameFieldProps) {
  const [text, setText] = useState(title);
  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposing(event) || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    event.stopPropagation();
    onEnd(event.key === "Enter" ? text.trim() : null, true);
  };
  return (
    <TextField
      label="Title of the conversation"
      labelHidden
      focusOnOpen
      dir="auto"
      value={text}
      onChange={(event) => setText(event.target.value)}
      onFocus={(event) => event.target.select()}
      onBlur={() => onEnd(text.trim(), false)}
      onKeyDown={onKeyDown}
    />
  );
}

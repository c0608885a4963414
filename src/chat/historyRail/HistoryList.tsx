import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { PAPERS_KEEP_READERS } from "../../session/firmPrivacy";
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { unlessTaken } from "../../session/requests/askHouse";
import { failureText, replyFailureText } from "../../session/requests/replyFailure";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import type { ChatThread } from "../memory/chatMessage";
import { archiveChatThread, type ChatThreadPatch, patchChatThread, readChatThreads } from "../memory/chatThreads";
import type { AiSurface } from "../stream/aiStreamTypes";
import { type HistoryActions, HistoryEntries } from "./HistoryEntries";
import styles from "./HistoryRail.module.css";

export interface HistoryListProps {
  surface: AiSurface;
  onPickThread: (thread: ChatThread) => void;
  /** A conversation has another name. */
  onRenamed?: (thread: ChatThread) => void;
  onArchived?: (thread: ChatThread) => void;
  /** Starts a new conversation, perhaps later on; what it fails with is shown. */
  onNewChat?: () => unknown;
  /** How many exchanges the host has seen end; each may have named its conversation, so the list is read again. */
  exchanges?: number;
  /** The conversation that the host shows. */
  activeId?: string | null;
  /** What went wrong at the host, until it is cleared. */
  errorMessage?: string;
  onClearError?: () => void;
  /** The member's firm lets its people keep chats to themselves. */
  allowPrivate?: boolean;
  onClose: () => void;
}

const NOT_CHANGED = "That change was not saved.";
const NOT_READ = "Your conversations could not be read.";

/** The list inside the rail, and everything that can be done with its conversations. */
export function HistoryList({
  surface,
  onPickThread,
  onRenamed,
  onArchived,
  onNewChat,
  exchanges = 0,
  activeId,
  errorMessage = "",
  onClearError,
  allowPrivate = false,
  onClose,
}: HistoryListProps) {
  const history = useLoaded(surface, async () => {
    try {
      return await readChatThreads(API_BASE_URL, getStoredToken(), surface);
    } catch (failure) {
      throw new Error(replyFailureText(failure, NOT_READ));
    }
  });
  const { answer: threads = [], reload } = history;
  const [error, setError] = useState("");
  const [notice, setNotice] = useState("");
  const [startOnce] = useSingleAction();
  /** They go at once, so that who archives several can go on to the next. */
  const [archived, setArchived] = useState<readonly string[]>([]);
  const aboveList = useFocusKept<HTMLButtonElement>(archived.length);

  useEffect(() => {
    if (exchanges > 0) void reload();
  }, [exchanges, reload]);

  const startNewChat = () =>
    startOnce(async () => {
      setError("");
      onClearError?.();
      try {
        await onNewChat?.();
        await reload();
      } catch (failure) {
        setError(failureText(failure, "Could not start new chat."));
      }
    });

  const tell = (failure: unknown, otherwise: string) => setError(unlessTaken(failure, otherwise));
  const change = async (thread: ChatThread, patch: ChatThreadPatch, wordsOf: (failure: unknown) => string) => {
    try {
      await patchChatThread(API_BASE_URL, getStoredToken(), thread.id, patch);
      setNotice("visibility" in patch && patch.visibility === "private" ? PAPERS_KEEP_READERS : "");
      await reload();
    } catch (failure) {
      tell(failure, wordsOf(failure));
    }
  };
  const pin = (thread: ChatThread) => change(thread, { pinned: !thread.pinned }, () => NOT_CHANGED);
  // A refusal to share has a reason that the member should know.
  const share = (thread: ChatThread, visibility: ChatThread["visibility"]) =>
    change(thread, { visibility }, (failure) => replyFailureText(failure, NOT_CHANGED, ["words"]));

  const rename = async (thread: ChatThread, title: string) => {
    history.setAnswer(threads.map((one) => (one.id === thread.id ? { ...one, title } : one)));
    try {
      await patchChatThread(API_BASE_URL, getStoredToken(), thread.id, { title });
      onRenamed?.({ ...thread, title });
    } catch (failure) {
      tell(failure, "That name was not saved.");
    }
    await reload();
  };

  const archive = async (thread: ChatThread) => {
    try {
      await archiveChatThread(API_BASE_URL, getStoredToken(), thread.id);
    } catch (failure) {
      tell(failure, "That chat was not archived.");
      return;
    }
    onArchived?.(thread);
    setArchived((ids) => [...ids, thread.id]);
    // What the host showed is gone: it begins another one before it draws again.
    await (thread.id === activeId && onNewChat ? startNewChat() : reload());
  };

  const now: HistoryActions = { pick: onPickThread, rename, pin, share, archive };
  const actions = useRef(now);
  useLayoutEffect(() => {
    actions.current = now;
  });

  return (
    <div className={styles.list}>
      <div className={styles.head}>
        <PortalButton small circular className={styles.close} aria-label="Close history" onClick={onClose}>
          <SignGlyph sign="close" />
        </PortalButton>
        <DiamondGlyph />
        <SpacedLabel color="var(--zq-gold)">HISTORY</SpacedLabel>
      </div>
      <PortalButton ref={aboveList} small full className={styles.newChat} onClick={startNewChat}>
        + NEW CHAT
      </PortalButton>
      <DismissibleError text={errorMessage} onDismiss={onClearError} />
      <DismissibleError text={error} onDismiss={() => setError("")} />
      <NoticeStrip onDismiss={() => setNotice("")}>{notice}</NoticeStrip>
      <LoadedView
        loaded={history}
        loadingText="Consulting the record…"
        empty="Nothing yet — every conversation is kept for you here."
      >
        {(entries) => (
          <HistoryEntries
            threads={entries.filter(({ id }) => !archived.includes(id))}
            activeId={activeId}
            allowPrivate={allowPrivate}
            actions={actions}
          />
        )}
      </LoadedView>
    </div>
  );
}

function DismissibleError({ text, onDismiss }: { text: string; onDismiss?: () => void }) {
  if (!text) return null;
  return (
    <ErrorStrip>
      <button type="button" className={styles.dismiss} title="Dismiss" onClick={onDismiss}>
        {text}
      </button>
    </ErrorStrip>
  );
}

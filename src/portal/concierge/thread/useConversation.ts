import { useCallback, useEffect, useRef, useState } from "react";
import { type ChatHistoryPage, loadChatHistory } from "../../../chat/memory/chatHistory";
import { newChatThread, openStartingThread } from "../../../chat/memory/chatThreads";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { useHouseEvent } from "../../../shell/useHouseEvent";
import { storeMissedReplies } from "../turn/missedReplies";
import { readStoredMessage } from "./storedMessages";
import { createThreadMessages, type ThreadMessages } from "./threadMessages";

/** The newest messages come first; the rest of a long conversation follows while the member reads. */
const FIRST_PAGE = 60;
const OLDER_PAGE = 500;
/** Few enough that typing never waits for them. */
const SLICE = 25;

const OPENING_FAILED = "The House could not open this conversation. Start a new one.";
const NEW_CHAT_FAILED = "Could not start new chat.";
const HISTORY_FAILED = "Your history could not be read. Reopen this chat to retry.";

/** One conversation on screen. Another choice makes another of these, so late answers find only their own. */
export interface Conversation {
  convId: string;
  messages: ThreadMessages;
  /** Its history could not be read; opening it again reads it. */
  unread: boolean;
  /** Older messages are on their way into it. */
  growing?: boolean;
}

/** One entry for each turn under way. Filing goes on when the member opens another conversation. */
const underWay = new Set<{ conversation: Conversation }>();

/** Keeps a conversation as it is, so that whoever returns to it finds what is still going on. Answers what ends that. */
export function keepWhileUnderWay(conversation: Conversation): () => void {
  const entry = { conversation };
  underWay.add(entry);
  return () => void underWay.delete(entry);
}

function findUnderWay(convId: string): Conversation | undefined {
  const found = [...underWay].find(({ conversation }) => conversation.convId === convId && !conversation.unread);
  return found?.conversation;
}

const pause = () =>
  new Promise<unknown>((resolve) =>
    // Not every browser tells when it is idle.
    "requestIdleCallback" in window ? requestIdleCallback(resolve, { timeout: 500 }) : setTimeout(resolve, 50),
  );

/** Answers whether the conversation is complete, as far as anybody still looks at it. */
async function addOlderPages(
  surface: AiSurface,
  { convId, messages }: Conversation,
  isShown: () => boolean,
): Promise<boolean> {
  let hasMore = true;
  while (hasMore && isShown()) {
    const before = messages.all().find(({ id }) => id)?.id;
    if (!before) return true;
    const options = { before, limit: OLDER_PAGE, select: false };
    const page = await loadChatHistory(API_BASE_URL, getStoredToken(), surface, convId, options);
    // The member chose another conversation meanwhile, which may not have opened.
    if (page.cancelled) continue;
    if (page.failed) return false;
    const older = page.messages.flatMap(readStoredMessage);
    while (older.length > 0) {
      await pause();
      if (!isShown()) return true;
      messages.prepend(older.splice(-SLICE));
    }
    hasMore = page.hasMore;
  }
  return true;
}

/** The conversation that the surface shows, with the ways to another one. */
export function useConversation(surface: AiSurface) {
  const [conversation, setConversation] = useState<Conversation | null>(null);
  const [opening, setOpening] = useState(true);
  const [notice, setNotice] = useState("");
  const choice = useRef(0);
  const shown = useRef<Conversation | null>(null);

  const addOlder = useCallback(
    async (opened: Conversation) => {
      if (opened.growing) return;
      opened.growing = true;
      const isShown = () => shown.current === opened;
      // A conversation that is gone by now has no older messages.
      const isComplete = await addOlderPages(surface, opened, isShown).catch(() => true);
      opened.growing = false;
      if (isComplete || !isShown()) return;
      opened.unread = true;
      setNotice(HISTORY_FAILED);
    },
    [surface],
  );

  const show = useCallback(
    async (load: () => Promise<ChatHistoryPage>, failed = OPENING_FAILED) => {
      choice.current += 1;
      const mine = choice.current;
      const isCurrent = () => choice.current === mine;
      setOpening(true);
      setNotice("");
      try {
        const page = await load();
        if (!isCurrent() || page.cancelled) return;
        if (!page.convId) throw new Error(failed);
        setNotice("");
        // What is on screen already stays, with the reply that may be running in it.
        if (page.convId === shown.current?.convId && !shown.current.unread) return;

        const kept = findUnderWay(page.convId);
        const opened = kept ?? { convId: page.convId, messages: createThreadMessages(), unread: page.failed };
        if (!kept) opened.messages.prepend(page.messages.flatMap(readStoredMessage));
        shown.current = opened;
        setConversation(opened);
        if (page.failed && !kept) setNotice(HISTORY_FAILED);
        else if (page.hasMore) void addOlder(opened);
      } catch {
        if (isCurrent()) setNotice(failed);
      } finally {
        if (isCurrent()) setOpening(false);
      }
    },
    [addOlder],
  );

  const pick = useCallback(
    (convId: string) =>
      show(() => loadChatHistory(API_BASE_URL, getStoredToken(), surface, convId, { limit: FIRST_PAGE })),
    [show, surface],
  );
  const startNew = useCallback(
    () =>
      show(async () => {
        const convId = await newChatThread(API_BASE_URL, getStoredToken(), surface);
        return { convId, messages: [], hasMore: false, failed: false };
      }, NEW_CHAT_FAILED),
    [show, surface],
  );
  const open = useCallback(
    () =>
      show(async () => {
        await storeMissedReplies();
        return openStartingThread(API_BASE_URL, getStoredToken(), surface);
      }),
    [show, surface],
  );

  useEffect(() => {
    void open();
    return () => {
      choice.current += 1;
      shown.current = null;
    };
  }, [open]);
  useHouseEvent("zq:session-restored", () => {
    if (!conversation) void open();
  });

  return { conversation, opening, notice, setNotice, pick, startNew };
}

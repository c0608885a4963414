import { useCallback, useEffect, useState } from "react";
import { useLatestReply } from "../../ui/useLatestReply";
import type { ChatThread } from "../memory/chatMessage";
import { listChatThreads } from "../memory/chatThreads";
import type { AiSurface } from "../stream/aiStreamTypes";

interface ThreadList {
  /** Null while they are read for the first time. */
  threads: ChatThread[] | null;
  reload: () => Promise<void>;
  /** Shows a new title before the House has it. */
  showTitle: (id: string, title: string) => void;
}

/** The stored conversations of a surface. They are read again after each of the `exchanges`, which may name them. */
export function useThreadList(apiBase: string, token: string, surface: AiSurface, exchanges = 0): ThreadList {
  const [threads, setThreads] = useState<ChatThread[] | null>(null);
  const startReading = useLatestReply();

  const reload = useCallback(async () => {
    const stillCounts = startReading();
    const found = await listChatThreads(apiBase, token, surface);
    if (stillCounts()) setThreads(found);
  }, [apiBase, token, surface, startReading]);

  useEffect(() => {
    setThreads(null);
    void reload();
  }, [reload]);

  useEffect(() => {
    if (exchanges > 0) void reload();
  }, [exchanges, reload]);

  const showTitle = (id: string, title: string) =>
    setThreads((all) => all?.map((thread) => (thread.id === id ? { ...thread, title } : thread)) ?? null);

  return { threads, reload, showTitle };
}

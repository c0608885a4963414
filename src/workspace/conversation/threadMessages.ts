import type { ChatMessage } from "../../chat/memory/chatMessage";

/** Is shown, and kept by the House, in place of a reply that was ended before its first word. */
export const NOTHING_SAID = "Stopped before the House said anything.";

export type ThreadMessage = ChatMessage & { localId: string };

export const isMember = ({ who }: ChatMessage) => who === "client" || who === "member";

/** The messages of one conversation. A view follows the list or a single message, so a growing reply redraws only itself. */
export interface ThreadMessages {
  ids(): readonly string[];
  get(localId: string): ThreadMessage | undefined;
  all(): readonly ThreadMessage[];
  append(message: ChatMessage): ThreadMessage;
  /** Puts older messages before the others. */
  prepend(messages: readonly ChatMessage[]): void;
  patch(localId: string, changes: Partial<ChatMessage>): void;
  remove(localId: string): void;
  /** The local id of the message that carries this id, its own or the House's. */
  find(key: string): string | undefined;
  onList(changed: () => void): () => void;
  onMessage(localId: string, changed: () => void): () => void;
}

/** `onAppend` hears of what is said from now on, not of what was stored. */
export function createThreadMessages(onAppend?: (message: ChatMessage) => void): ThreadMessages {
  const messages = new Map<string, ThreadMessage>();
  const listListeners = new Set<() => void>();
  const messageListeners = new Map<string, Set<() => void>>();
  let ids: readonly string[] = [];

  const keep = (message: ChatMessage): ThreadMessage => {
    const kept = { ...message, localId: message.localId ?? crypto.randomUUID() };
    messages.set(kept.localId, kept);
    return kept;
  };
  const showList = (next: readonly string[]) => {
    ids = next;
    for (const changed of listListeners) changed();
  };

  return {
    ids: () => ids,
    get: (localId) => messages.get(localId),
    all: () => ids.flatMap((id) => messages.get(id) ?? []),
    append: (message) => {
      const kept = keep({ ts: Date.now(), ...message });
      showList([...ids, kept.localId]);
      onAppend?.(kept);
      return kept;
    },
    prepend: (older) => {
      if (older.length > 0) showList([...older.map((message) => keep(message).localId), ...ids]);
    },
    patch: (localId, changes) => {
      const message = messages.get(localId);
      if (!message) return;
      messages.set(localId, { ...message, ...changes });
      for (const changed of messageListeners.get(localId) ?? []) changed();
    },
    find: (key) => (messages.has(key) ? key : ids.find((localId) => messages.get(localId)?.id === key)),
    remove: (localId) => {
      messages.delete(localId);
      showList(ids.filter((id) => id !== localId));
    },
    onList: (changed) => {
      listListeners.add(changed);
      return () => void listListeners.delete(changed);
    },
    onMessage: (localId, changed) => {
      const listeners = messageListeners.get(localId) ?? new Set();
      messageListeners.set(localId, listeners.add(changed));
      return () => {
        listeners.delete(changed);
        if (listeners.size === 0) messageListeners.delete(localId);
      };
    },
  };
}

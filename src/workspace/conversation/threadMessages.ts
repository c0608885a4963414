import type { ChatMessage } from "../../chat/memory/chatMessage";

/** Is shown, and kept by the House, in place of a reply that was ended before its first word. */
export const NOTHING_SAID = "Stopped before the House said anything.";

export type ThreadMessage = ChatMessage & { localId: string };

export const isMember = ({ who }: ChatMessage) => who === "client" || who === "member";

/** The messages of one conversation, by key. A view follows the list or a single message, so one that changes redraws only itself. */
export interface MessageStore<Message> {
  ids(): readonly string[];
  get(key: string): Message | undefined;
  all(): readonly Message[];
  onList(changed: () => void): () => void;
  onMessage(key: string, changed: () => void): () => void;
}

function openStore<Message>() {
  const messages = new Map<string, Message>();
  const listListeners = new Set<() => void>();
  const messageListeners = new Map<string, Set<() => void>>();
  let ids: readonly string[] = [];

  const store: MessageStore<Message> = {
    ids: () => ids,
    get: (key) => messages.get(key),
    all: () => ids.flatMap((id) => messages.get(id) ?? []),
    onList: (changed) => {
      listListeners.add(changed);
      return () => void listListeners.delete(changed);
    },
    onMessage: (key, changed) => {
      const listeners = messageListeners.get(key) ?? new Set();
      messageListeners.set(key, listeners.add(changed));
      return () => {
        listeners.delete(changed);
        if (listeners.size === 0) messageListeners.delete(key);
      };
    },
  };
  return {
    store,
    messages,
    showList: (next: readonly string[]) => {
      ids = next;
      for (const changed of [...listListeners]) changed();
    },
    tell: (key: string) => {
      for (const changed of [...(messageListeners.get(key) ?? [])]) changed();
    },
  };
}

/** Messages that come as whole lists: what somebody writes to a member, as the House tells it. */
export interface ToldMessages<Message> extends MessageStore<Message> {
  /** Shows exactly these. One in which nothing has changed keeps its record, and its row isn't drawn again. */
  showAll(list: readonly Message[]): void;
}

export function createToldMessages<Message extends { id: string }>(): ToldMessages<Message> {
  const { store, messages, showList, tell } = openStore<Message>();
  const isSame = (one: Message | undefined, other: Message) =>
    one === other || (one !== undefined && JSON.stringify(one) === JSON.stringify(other));
  return {
    ...store,
    showAll: (list) => {
      const before = store.ids();
      const changed = list.filter((message) => !isSame(messages.get(message.id), message));
      for (const message of changed) messages.set(message.id, message);
      const next = [...new Set(list.map(({ id }) => id))];
      const shown = new Set(next);
      for (const id of before) if (!shown.has(id)) messages.delete(id);
      if (next.length !== before.length || next.some((id, at) => id !== before[at])) showList(next);
      for (const { id } of changed) tell(id);
    },
  };
}

/** The member's conversation with the concierge, which grows message by message and word by word. */
export interface ThreadMessages extends MessageStore<ThreadMessage> {
  /** `isNews`: whoever follows what is said hears of it. */
  append(message: ChatMessage, isNews?: boolean): ThreadMessage;
  /** Puts older messages before the others. */
  prepend(messages: readonly ChatMessage[]): void;
  patch(localId: string, changes: Partial<ChatMessage>): void;
  remove(localId: string): void;
  /** The local id of the message that carries this id, its own or the House's. */
  find(key: string): string | undefined;
}

/** `onAppend` hears of what is said from now on, not of what was stored. */
export function createThreadMessages(onAppend?: (message: ChatMessage) => void): ThreadMessages {
  const { store, messages, showList, tell } = openStore<ThreadMessage>();

  const keep = (message: ChatMessage): ThreadMessage => {
    const kept = { ...message, localId: message.localId ?? crypto.randomUUID() };
    messages.set(kept.localId, kept);
    return kept;
  };

  return {
    ...store,
    append: (message, isNews = true) => {
      const kept = keep({ ts: Date.now(), ...message });
      showList([...store.ids(), kept.localId]);
      if (isNews) onAppend?.(kept);
      return kept;
    },
    prepend: (older) => {
      if (older.length > 0) showList([...older.map((message) => keep(message).localId), ...store.ids()]);
    },
    patch: (localId, changes) => {
      const message = messages.get(localId);
      if (!message) return;
      messages.set(localId, { ...message, ...changes });
      tell(localId);
    },
    find: (key) => (messages.has(key) ? key : store.ids().find((localId) => messages.get(localId)?.id === key)),
    remove: (localId) => {
      messages.delete(localId);
      showList(store.ids().filter((id) => id !== localId));
    },
  };
}

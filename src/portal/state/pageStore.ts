import type { ChatMessage } from "../../chat/memory/chatMessage";
import { liveValue } from "../../shell/liveValue";
import { createThreadMessages, type ThreadMessages } from "../../workspace/conversation/threadMessages";
import { type LedgerEvent, makeLedgerEvent } from "./ledger";

/** What a page keeps while it lives, outside React. Its actions are plain functions that take it as their first input. */
export interface PageStore<Kept> {
  get(): Kept;
  /** Applies a change to the record as it stands by then. Every change makes another record. */
  change(update: (now: Kept) => Partial<Kept>): void;
  subscribe(changed: () => void): () => void;
  /** The messages of a thread. They are no part of the record: a streamed word wakes only its own row. */
  messagesOf(threadId: string): ThreadMessages;
}

const LONGEST_DETAIL = 60;

function sentEvent(threadId: string, { who, staffName, text }: ChatMessage): LedgerEvent {
  const actor = who === "staff" ? staffName || "Desk" : who === "client" ? threadId.replace("TH-G-", "") : "QENT";
  return makeLedgerEvent(actor, "message.sent", `${threadId} · ${text.slice(0, LONGEST_DETAIL) || "…"}`);
}

export function createPageStore<Kept extends { events: readonly LedgerEvent[] }>(beginning: Kept): PageStore<Kept> {
  const record = liveValue(beginning);
  const threads = new Map<string, ThreadMessages>();
  const change = (update: (now: Kept) => Partial<Kept>) => record.set({ ...record.get(), ...update(record.get()) });
  return {
    get: record.get,
    change,
    subscribe: record.subscribe,
    messagesOf: (threadId) => {
      const known = threads.get(threadId);
      if (known) return known;
      const messages = createThreadMessages((message) =>
        record.set({ ...record.get(), events: [...record.get().events, sentEvent(threadId, message)] }),
      );
      threads.set(threadId, messages);
      return messages;
    },
  };
}

import type { ChatMessage } from "../../chat/memory/chatMessage";
import { makeLedgerEvent } from "../state/ledger";
import { createPageStore, type PageStore } from "../state/pageStore";
import type { ConciergeThread } from "../state/terminalRecords";
import type { BookRecord, DeskDeal, InventoryItem } from "./bookRecords";
import { SEED_STORE } from "./seedStore";

/** The book of the House's own people: its clients, deals, mail and supply, and its lines to each client. */
export type DeskBook = PageStore<BookRecord>;

export function createDeskBook(): DeskBook {
  const { messages, ...record } = SEED_STORE;
  const book = createPageStore<BookRecord>(record);
  for (const { id } of record.threads) book.messagesOf(id).prepend(messages.filter(({ threadId }) => threadId === id));
  return book;
}

/** Writes into the ledger, to which lines are only ever added. */
export function note(book: DeskBook, actor: string, type: string, detail: string): void {
  book.change(({ events }) => ({ events: [...events, makeLedgerEvent(actor, type, detail)] }));
}

/** Tells a client something on one of their lines; the action that does so writes its own line into the ledger. */
export function tellClient(book: DeskBook, threadId: string, message: ChatMessage, isUnread = true): void {
  book.messagesOf(threadId).append(message, false);
  if (!isUnread) return;
  book.change(({ threads }) => ({
    threads: threads.map((thread) => (thread.id === threadId ? { ...thread, unread: thread.unread + 1 } : thread)),
  }));
}

/** Puts a home on a mandate's shortlist, once. */
export function shortlistCandidate(
  book: DeskBook,
  clientId: string,
  mandateId: string,
  candidate: { id: string; title: string },
): void {
  const event = makeLedgerEvent(clientId, "candidate.shortlisted", `${mandateId} · ${candidate.title}`);
  book.change(({ mandates, events }) => ({
    mandates: mandates.map((mandate) =>
      mandate.id === mandateId && !mandate.shortlist?.some(({ id }) => id === candidate.id)
        ? { ...mandate, shortlist: [...(mandate.shortlist ?? []), candidate] }
        : mandate,
    ),
    events: [...events, event],
  }));
}

/** The first deal that a page opens is the one after this number. */
const FIRST_DEAL = 2208;

/** Records that a client asks for something that the Desk has offered them. Answers the line that it is told on. */
export function requestInventory(book: DeskBook, clientId: string, item: InventoryItem): string {
  const id = `ZQ-${FIRST_DEAL + book.get().deals.length}`;
  const deal: DeskDeal = {
    id,
    clientId,
    cls: item.cls,
    asset: {
      id: `${item.id}-a`,
      title: item.title,
      spec: item.basis,
      note: item.basis,
      ref: "House-secured",
      verdict: "Secured below market",
      conf: "HIGH",
      prov: "VERIFIED",
      loc: "Dubai, UAE",
    },
    state: "requested",
    structure: item.cls === "property" ? "PRINCIPAL · SIMULTANEOUS CLOSING" : "PRINCIPAL TRADE",
    quote: null,
    gates: null,
    opened: "NOW",
    openedTs: Date.now(),
  };
  const line: ConciergeThread = {
    id: `TH-${id}`,
    clientId,
    kind: "deal",
    surface: "client-concierge",
    dealRef: id,
    unread: 0,
    title: null,
  };
  book.change((now) => ({
    deals: [...now.deals, deal],
    threads: [...now.threads, line],
    events: [...now.events, makeLedgerEvent(clientId, "candidate.requested", `${id} · ${item.title} (pushed)`)],
  }));
  const text = `This is your private line for ${id} · ${item.title}. Your request is with the Desk — the confirmed all-in figure will arrive here.`;
  tellClient(book, line.id, { who: "agent", text }, false);
  return line.id;
}

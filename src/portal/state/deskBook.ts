/*
 * Applies the client's dealings with the Desk to the store: a recorded mandate, a home put on a
 * shortlist, a request for an offered item. Each function builds its records first and puts them
 * in with one `store.change`, so subscribers don't see a deal without its thread. A request then
 * also writes the opening message and moves to the messages view.
 */
import { asNumber, asText } from "../../session/replyFields";
import type { OperationReceipt } from "../../workspace/capabilities/operationReceipts";
import { goto } from "../viewRouting";
import { makeLedgerEvent } from "./ledger";
import type { ConciergeThread, DeskDeal, InventoryItem, LocalMandate } from "./terminalRecords";
import type { TerminalStore } from "./terminalStore";

/** Keeps a mandate that the House has recorded for this client. */
export function applyMandateReceipt(store: TerminalStore, receipt: OperationReceipt): void {
  const clientId = store.get().seat?.clientId;
  // A receipt that hasn't succeeded counts as having no record, so the check below turns it away
  // together with other entity types, other clients and a terminal without a seat.
  const record = receipt.status === "succeeded" ? receipt.record : null;
  if (record?.entity_type !== "client_mandate" || !clientId || String(record.client_ref) !== clientId) return;
  // The spread comes first so that the fields after it win: `id` becomes text, for example, and a
  // budget that gives no number becomes null.
  const mandate: LocalMandate = {
    ...record,
    id: String(record.id),
    clientId,
    brief: asText(record.brief),
    cls: asText(record.cls),
    budget: asNumber(record.budget_max) ?? null,
    state: record.status,
    created: String(record.ts ?? ""),
  };
  // Ids are compared as text, so 12 and "12" are the same mandate. The older entry goes and the
  // new one is put at the end.
  store.change(({ mandates }) => ({ mandates: [...mandates.filter(({ id }) => String(id) !== mandate.id), mandate] }));
}

/** Puts a home on a mandate's shortlist, once. */
export function shortlistCandidate(
  store: TerminalStore,
  mandateId: string,
  candidate: { id: string; title: string },
): void {
  const event = makeLedgerEvent(
    store.get().seat?.clientId ?? "",
    "candidate.shortlisted",
    `${mandateId} · ${candidate.title}`,
  );
  // The check for the candidate's id runs on the record as it stands at the change. A mandate
  // without a shortlist begins one, and the others keep their identity.
  store.change(({ mandates, events }) => ({
    mandates: mandates.map((mandate) =>
      mandate.id === mandateId && !mandate.shortlist?.some(({ id }) => id === candidate.id)
        ? { ...mandate, shortlist: [...(mandate.shortlist ?? []), candidate] }
        : mandate,
    ),
    events: [...events, event],
  }));
}

/** The first deal that a terminal opens is the one after this number. */
const FIRST_DEAL = 2208;

/** Asks the Desk for something that it has offered, on a line of its own. */
export function requestInventory(store: TerminalStore, item: InventoryItem): void {
  const { seat, deals } = store.get();
  const clientId = seat?.clientId ?? "";
  const id = `ZQ-${FIRST_DEAL + deals.length}`;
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
  // As a "deal" thread it stays out of `threadsShown`, which takes only "general" ones; `dealRef`
  // ties it to its deal.
  const line: ConciergeThread = {
    id: `TH-${id}`,
    clientId,
    kind: "deal",
    surface: "client-concierge",
    dealRef: id,
    unread: 0,
    title: null,
  };
  store.change((now) => ({
    deals: [...now.deals, deal],
    threads: [...now.threads, line],
    events: [...now.events, makeLedgerEvent(clientId, "candidate.requested", `${id} · ${item.title} (pushed)`)],
  }));
  store.messagesOf(line.id).append({
    who: "agent",
    text: `This is your private line for ${id} · ${item.title}. Your request is with the Desk — the confirmed all-in figure will arrive here.`,
  });
  // Comes last, so that the thread and its first message are there when the view opens.
  goto(store, "messages");
}

import { askHouse } from "../../session/askHouse";
import { asList, asNumber, asText, type ReplyRecord } from "../../session/replyFields";
import { asCount, asId, record, textOf } from "../../session/replyRecords";
import { hear } from "../../shell/houseEvents";
import type { OperationReceipt } from "../../workspace/capabilities/operationReceipts";
import type { LocalMandate } from "./terminalRecords";
import type { TerminalStore } from "./terminalStore";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The House has recorded a mandate. */
    "zq:mandates-updated": { record: ReplyRecord; mandate_type: "purchase" | "disposal" };
    /** One of them is a sale, or the sale has changed. */
    "zq:disposals-updated": ReplyRecord;
  }
}

const readMandate = record({
  id: asId,
  brief: textOf("brief"),
  cls: textOf("cls"),
  budget: (_value, { budget_max }) => asCount(budget_max),
  state: textOf("status", "state"),
  created: textOf("created"),
});

/** What the House sources for a client, however it was filed. */
export async function readClientMandates(clientId: string): Promise<LocalMandate[]> {
  const mandates = asList(await askHouse(`/client/mandates/${encodeURIComponent(clientId)}`));
  return mandates.map((mandate) => ({ ...readMandate(mandate), clientId }));
}

/** Takes the client's mandates from the House. What can't be read stays as it was. */
export async function loadMandates(store: TerminalStore): Promise<void> {
  const { seat, mandates: before } = store.get();
  const clientId = seat?.clientId ?? "";
  const own = await readClientMandates(clientId).catch(() => null);
  if (!own || store.get().seat?.clientId !== clientId) return;
  // This list may not have what was recorded meanwhile.
  if (store.get().mandates !== before) return loadMandates(store);
  store.change(({ mandates }) => ({ mandates: [...mandates.filter((each) => each.clientId !== clientId), ...own] }));
}

/** Keeps the client's mandates as the House has them. */
export function followMandates(store: TerminalStore): () => void {
  const load = () => void loadMandates(store);
  load();
  const stops = [hear("zq:session-restored", load), hear("zq:mandates-updated", load)];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Keeps a mandate that the House has recorded for this client. */
export function applyMandateReceipt(store: TerminalStore, receipt: OperationReceipt): void {
  const clientId = store.get().seat?.clientId;
  const record = receipt.status === "succeeded" ? receipt.record : null;
  if (record?.entity_type !== "client_mandate" || !clientId || String(record.client_ref) !== clientId) return;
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
  store.change(({ mandates }) => ({ mandates: [...mandates.filter(({ id }) => String(id) !== mandate.id), mandate] }));
}

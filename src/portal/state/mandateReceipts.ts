import { clientMandates, clientRequirements } from "../../mandates/records/clientLists";
import type { OperationReceipt } from "../../workspace/capabilities/operationReceipts";
import type { TerminalStore } from "./terminalStore";

/** Shows a mandate that the House has recorded for this client, also before it lists it. */
export function applyMandateReceipt(store: TerminalStore, receipt: OperationReceipt): void {
  const clientId = store.get().seat?.clientId;
  const record = receipt.status === "succeeded" ? receipt.record : null;
  if (record?.entity_type !== "client_mandate" || !clientId || String(record.client_ref) !== clientId) return;
  clientMandates.change(clientId, (rows) => [...rows.filter(({ id }) => String(id) !== String(record.id)), record]);
  void clientMandates.refresh(clientId);
  void clientRequirements.refresh(clientId);
}

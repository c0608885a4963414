import { askUnlessRefused } from "../../session/askHouse";
import { asList } from "../../session/replyFields";
import { asId, record } from "../../session/replyRecords";

const readRow = record({ id: asId, dedup_key: asId, status: asId, lifecycle_state: asId });

interface Sought {
  type: "purchase" | "disposal";
  clientId: string;
  dedupKey: string;
  /** The House's reference that a card came with, "" when none. */
  reference: string;
}

/** The id under which the House has recorded a mandate already; "" while it hasn't. */
export async function findRecordedMandate(sought: Sought, signal: AbortSignal): Promise<string> {
  const list = sought.type === "disposal" ? "disposals" : "requirements";
  const path = `/client/${list}/${encodeURIComponent(sought.clientId)}`;
  const rows = asList(await askUnlessRefused(path, { signal })).map(readRow);
  const found = rows.find((row) => {
    // A draft waits for its client to confirm it.
    if (row.status === "draft" || row.lifecycle_state === "draft") return false;
    // Another key is another mandate, whatever reference a copied card carries.
    return row.dedup_key ? row.dedup_key === sought.dedupKey : row.id !== "" && row.id === sought.reference;
  });
  return found?.id ?? "";
}

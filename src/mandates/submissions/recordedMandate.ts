import type { MandateType } from "../records/mandateRecords";
import { readRecordedMandates } from "../records/recordedMandates";

interface Sought {
  type: MandateType;
  clientId: string;
  dedupKey: string;
  /** The House's reference that a card came with, "" when none. */
  reference: string;
}

/** The id under which the House has recorded a mandate already; "" while it hasn't. */
export async function findRecordedMandate(sought: Sought, signal: AbortSignal): Promise<string> {
  const recorded = await readRecordedMandates(sought.type, sought.clientId, signal);
  // Another key is another mandate, whatever reference a copied card carries.
  const found = recorded.find(({ id, dedup_key }) =>
    dedup_key ? dedup_key === sought.dedupKey : id === sought.reference,
  );
  return found?.id ?? "";
}

import { askHouse } from "../requests/askHouse";
import { asText } from "../requests/replyFields";
import { listOf, record, textOf } from "../requests/replyRecords";

/** One electronic acceptance of platform terms by this seat. */
const readAcceptance = record({
  id: asText,
  terms_id: asText,
  title: asText,
  version: asText,
  accepted_at: asText,
  accepted_name: asText,
  content_hash: asText,
  /** Where the accepted copy is filed in the vault. */
  vault_node_id: asText,
  pdf_url: asText,
});
export type TermsAcceptanceRecord = ReturnType<typeof readAcceptance>;

/** One contract that all its parties have signed. */
const readContract = record({
  id: asText,
  title: asText,
  reference: asText,
  version: asText,
  executed_at: textOf("executed_at", "signed_ts"),
  status: asText,
  pdf_url: asText,
});
export type ExecutedContractRecord = ReturnType<typeof readContract>;

const readHistory = record({
  accepted_platform_terms: listOf(readAcceptance),
  executed_contracts: listOf(readContract),
});

/** The member's agreements as the House keeps them, newest first. */
export const fetchAgreementsHistory = async (signal?: AbortSignal) =>
  readHistory(
    await askHouse("/platform-terms/history", {
      signal,
      otherwise: (status) => `Failed to load agreements (${status})`,
    }),
  );

import { replyFailureText } from "../replyFailure";
import { asList, asRecord, asText, firstText, type ReplyRecord, readReply } from "../replyFields";
import { portalAuthHeaders } from "../requestHeaders";

/** Reads a record about the member's agreements. A refusal fails with the House's own words, else with the given ones. */
export async function fetchAgreementRecord(address: string, refusal: string): Promise<ReplyRecord> {
  const reply = await fetch(address, { headers: portalAuthHeaders() });
  if (!reply.ok) throw new Error(replyFailureText(await readReply(reply), `${refusal} (${reply.status})`));
  try {
    return asRecord(await reply.json());
  } catch {
    // The reader's own complaint would tell a member nothing.
    throw new Error();
  }
}

/** One electronic acceptance of platform terms by this seat. */
export interface TermsAcceptanceRecord {
  id: string;
  terms_id: string;
  title: string;
  version: string;
  accepted_at: string;
  accepted_name: string;
  content_hash: string;
  /** Where the accepted copy is filed in the vault. */
  vault_node_id: string;
  pdf_url: string;
}

/** One contract that all its parties have signed. */
export interface ExecutedContractRecord {
  id: string;
  title: string;
  reference: string;
  version: string;
  executed_at: string;
  status: string;
  pdf_url: string;
}

export interface AgreementsHistory {
  accepted_platform_terms: TermsAcceptanceRecord[];
  executed_contracts: ExecutedContractRecord[];
}

function readAcceptance(value: unknown): TermsAcceptanceRecord {
  const record = asRecord(value);
  return {
    id: asText(record.id),
    terms_id: asText(record.terms_id),
    title: asText(record.title),
    version: asText(record.version),
    accepted_at: asText(record.accepted_at),
    accepted_name: asText(record.accepted_name),
    content_hash: asText(record.content_hash),
    vault_node_id: asText(record.vault_node_id),
    pdf_url: asText(record.pdf_url),
  };
}

function readContract(value: unknown): ExecutedContractRecord {
  const record = asRecord(value);
  return {
    id: asText(record.id),
    title: asText(record.title),
    reference: asText(record.reference),
    version: asText(record.version),
    executed_at: firstText(record, "executed_at", "signed_ts"),
    status: asText(record.status),
    pdf_url: asText(record.pdf_url),
  };
}

/** The member's agreements as the House keeps them, newest first. */
export async function fetchAgreementsHistory(apiBase: string): Promise<AgreementsHistory> {
  const reply = await fetchAgreementRecord(`${apiBase}/platform-terms/history`, "Failed to load agreements");
  return {
    accepted_platform_terms: asList(reply.accepted_platform_terms).map(readAcceptance),
    executed_contracts: asList(reply.executed_contracts).map(readContract),
  };
}

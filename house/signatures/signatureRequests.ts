import { jsonRecords, type Kept } from "../jsonRecords";
import { fileContract } from "../membership/agreements/agreementRecords";
import { type Notification, tell } from "../notifications/notifications";
import type { Store } from "../store";
import { type DealPaper, fileDealPaper, type PaperSignature } from "../vault/dealPapers";

/** What a signature is for: a side of a room's contract, or the mandate of a sale. */
export type SignedMatter =
  | { kind: "contract"; room_id: string; version: number; side: "buyer" | "seller" }
  | { kind: "disposal"; disposal_id: string };

/** A document that the House asks a client to sign. */
export interface SignatureRequest {
  status: "pending" | "signed" | "declined" | "voided";
  title: string;
  doc_name: string;
  /** The document to sign, in the client's Vault. */
  node_id: string;
  /** What it was printed from, and the executed copy will be. */
  paper: DealPaper;
  requested_by: string;
  /** Whether the House's compliance has let it be signed. */
  mlro_cleared: boolean;
  matter: SignedMatter;
  viewed_at?: string;
  signature?: PaperSignature;
  decline_reason?: string;
  executed_node_id?: string;
  sealed_node_id?: string;
}

export const signatureRequests = jsonRecords<SignatureRequest>("signature", "ES-1001");

export const findSignature = (store: Store, id: string | undefined): Kept<SignatureRequest> | undefined =>
  id ? signatureRequests.find(store, id) : undefined;

/** Takes back what wasn't signed yet. */
export function voidRequest(store: Store, id: string | undefined): void {
  if (findSignature(store, id)?.status === "pending") signatureRequests.change(store, id ?? "", { status: "voided" });
}

type AskedSignature = Pick<SignatureRequest, "title" | "doc_name" | "paper" | "matter"> & Partial<SignatureRequest>;

/** Files a document in a client's Vault and asks them to sign it. */
export function requestSignature(store: Store, accountId: string, asked: AskedSignature): Kept<SignatureRequest> {
  return signatureRequests.create(store, {
    status: "pending",
    node_id: fileDealPaper(store, accountId, asked.paper, asked.doc_name),
    requested_by: "Nadia Farouk",
    mlro_cleared: true,
    ...asked,
    account_id: accountId,
  });
}

type SignatureNews = Pick<Notification, "title" | "event_type"> & Partial<Notification>;

export const READY_TO_SIGN: SignatureNews = {
  title: "A document is ready for your signature",
  event_type: "esign.requested",
  action_required: true,
};

/** Tells a client what became of a document that they are asked to sign. */
export const tellOfSignature = (store: Store, { id, account_id, title }: Kept<SignatureRequest>, news: SignatureNews) =>
  tell({ store }, account_id, {
    ...news,
    body: title,
    category: "offers_transactions",
    target_panel_id: "signatures",
    target_panel_filters: { sign_request_id: id },
  });

/** Once everyone has signed: the executed copy and its certificate in the client's Vault, and their account's record. */
export function executeRequest(store: Store, request: Kept<SignatureRequest>, others: readonly PaperSignature[]): void {
  const { id, account_id, paper, doc_name, node_id, signature } = request;
  if (!signature) return;
  const signatures = [signature, ...others].toSorted((one, other) => one.at.localeCompare(other.at));
  const certificate: DealPaper = {
    title: `Signing certificate, ${paper.title}`,
    reference: id,
    version: paper.version,
    certifies: node_id,
    signatures,
    body: {
      preamble: "The House seals with this certificate that the document below was signed by everyone whom it names.",
      parties_note: `The digest is that of the document “${doc_name}” as it was opened and signed.`,
      clauses: [],
    },
  };
  // In the Vault it lies beside the unsigned one.
  const executed: DealPaper = { ...paper, title: `Executed copy, ${paper.title}`, signatures };
  fileContract(store, account_id, { ...paper, signatures });
  signatureRequests.change(store, id, {
    executed_node_id: fileDealPaper(store, account_id, executed, namedBeside(doc_name, "executed")),
    sealed_node_id: fileDealPaper(store, account_id, certificate, namedBeside(doc_name, "certificate")),
  });
}

const namedBeside = (name: string, what: string) => name.replace(/(?=\.pdf$)/, `-${what}`);

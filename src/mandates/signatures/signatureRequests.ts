import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { replyFailureText } from "../../session/requests/replyFailure";
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asId, asTrue, maybeId, maybeText, record } from "../../session/requests/replyRecords";
import type { StatusLabels } from "../../ui/records/statusLabels";

/** A document that the House asks the client to sign. */
export const readSignatureRequest = record({
  id: asId,
  /** "pending", "signed", "declined" or "voided". */
  status: asText,
  title: asText,
  doc_name: maybeText,
  doc_sha256: maybeText,
  node_id: maybeId,
  requested_by: maybeText,
  ts: maybeText,
  /** Until then it can't be signed. */
  mlro_cleared: asTrue,
  signed_ts: maybeText,
  executed_node_id: maybeId,
  /** The signing certificate; none while it is being sealed. */
  sealed_node_id: maybeId,
  /** The transaction room that it belongs to. */
  deal_ref: maybeId,
});
export type SignatureRequest = ReturnType<typeof readSignatureRequest>;

export const ESIGN_STATUS_LABELS: StatusLabels = {
  pending: { label: "PENDING", tone: "amber" },
  signed: { label: "SIGNED", tone: "green" },
  declined: { label: "DECLINED", tone: "red" },
  voided: { label: "VOIDED", tone: "dim" },
};

export const ESIGN_CONSENT_TEXT =
  "I confirm I have reviewed this document, I intend to be legally bound by it, and I agree that my electronic signature has the same effect as a handwritten signature.";

/** A digest as it is compared by eye. */
export const shortenHash = (digest = ""): string => (digest ? `${digest.slice(0, 10)}…${digest.slice(-6)}` : "—");

const pathOf = (requestId: string) => `/esign/requests/${encodeURIComponent(requestId)}`;

export async function loadSignatureRequest(requestId: string, signal?: AbortSignal): Promise<SignatureRequest> {
  const request = readSignatureRequest(await askHouse(pathOf(requestId), { signal }));
  if (!request.id || request.id !== requestId) throw new Error("Signature record did not match.");
  return request;
}

/** Tells the House that the client has the document before them. */
export async function markSignatureViewed(requestId: string, clientId: string): Promise<void> {
  await askHouse(`${pathOf(requestId)}/view`, { body: { by_who: clientId }, mayBeEmpty: true }).catch(() => {});
}

export interface SignSubmission {
  signer_name: string;
  signature_kind: "typed" | "drawn";
  /** The name again, or the drawing as a PNG data URL. */
  signature_data: string;
}

async function send(path: string, body: object, otherwise: string): Promise<unknown> {
  try {
    return await askHouse(path, { body, mayBeEmpty: true, otherwise: () => otherwise });
  } catch (failure) {
    if (!(failure instanceof HouseRefusal && failure.status)) throw failure;
    const { status, reply } = failure;
    throw new HouseRefusal(replyFailureText(reply, otherwise, ["detail", "message"]), status, reply);
  }
}

/** Signs with the client's consent. It counts only when the House says so of this very request; answers what it says. */
export async function signRequest(requestId: string, submission: SignSubmission): Promise<ReplyRecord> {
  const otherwise = "The House could not record the signature just now.";
  const reply = asRecord(await send(`${pathOf(requestId)}/sign`, { ...submission, consent: true }, otherwise));
  if (asId(reply.id) !== requestId || reply.status !== "signed") {
    throw new Error("The signature was not confirmed. Reload the record before retrying.");
  }
  return reply;
}

export async function declineRequest(requestId: string, clientId: string, word: string): Promise<void> {
  const reason = word.trim();
  const body = { by_who: clientId, ...(reason && { reason }) };
  await send(`${pathOf(requestId)}/decline`, body, "The House could not record the decline just now.");
}

import { HouseRefusal } from "../../session/requests/askHouse";
import { asRecord, asText, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { maybeText } from "../../session/requests/replyRecords";
import { exitAsksDuring } from "../../shell/leaveReasons";
import { type CapabilitySession, capabilityApiRequest } from "./capabilityRequest";

/** The record that a succeeded operation made. */
export interface OperationRecord extends ReplyRecord {
  entity_type: string;
  id: string | number;
  status: string;
}

interface Operation {
  id: string;
  capability_id: string;
  /** One line on what it does. */
  summary?: string;
  /** What it was proposed with, for the member to review. */
  arguments?: ReplyRecord;
  /** Why it failed or was refused. */
  detail?: string;
  error?: string;
}

/** The House's word on an operation, proposed or done. Nothing counts as recorded without a succeeded one. */
export type OperationReceipt =
  | (Operation & { status: "succeeded"; record: OperationRecord })
  | (Operation & { status: "approval_required" | "running" | "failed" | "refused" | "rejected"; record?: undefined });

const STATUSES = ["approval_required", "running", "succeeded", "failed", "refused", "rejected"];

/** The operations that the member confirms, and the kind of record that each one makes. */
const RECEIPT_ENTITY_TYPES = new Map([
  ["lp.request.create", "lp_request"],
  ["lp.ticket.create", "lp_ticket"],
  ["client.mandate.create", "client_mandate"],
  ["client.disposals.submit", "client_disposal"],
  ["dev.inventory.submit_pack", "house_submission"],
  ["agent.inventory.submit_pack", "house_submission"],
  ["agent.listing.submit", "house_submission"],
]);

/** The receipt, if it is one of the expected operation and holds together; else it fails. */
export function verifyOperationReceipt(
  reply: unknown,
  expected: { id?: string; capability_id?: string } = {},
): OperationReceipt {
  const receipt = asRecord(reply);
  const id = firstId(receipt, "id");
  const capability = asText(receipt.capability_id);
  const status = asText(receipt.status);
  const isExpected =
    id === (expected.id ?? id) && capability === (expected.capability_id ?? capability) && STATUSES.includes(status);
  const entityType = RECEIPT_ENTITY_TYPES.get(capability);
  if (!id || !entityType || !isExpected) {
    throw new Error("The server operation receipt did not match this action.");
  }

  const made = asRecord(receipt.record);
  const isRecorded = made.entity_type === entityType && firstId(made, "id") && asText(made.status);
  if (status === "succeeded" && !isRecorded) {
    throw new Error("The server returned no verified record receipt. No local record was created.");
  }
  if (status !== "succeeded" && (receipt.record ?? null) !== null) {
    throw new Error("The pending operation receipt unexpectedly contains a completed record.");
  }
  return {
    ...receipt,
    id,
    summary: maybeText(receipt.summary),
    arguments: isRecord(receipt.arguments) ? receipt.arguments : undefined,
    detail: maybeText(receipt.detail),
    error: maybeText(receipt.error),
  } as OperationReceipt;
}

const PROPOSALS = "/ai/capabilities/proposals";
const proposalPath = ({ id }: OperationReceipt) => `${PROPOSALS}/${encodeURIComponent(id)}`;

export interface CapabilityProposal {
  capabilityId: string;
  arguments: object;
  conversationId: string;
  /** The same one for a repeated request, so that it makes no second record. */
  requestId: string;
}

/** Proposes an operation, which the member then confirms or not. */
export async function createCapabilityProposal(
  { capabilityId, conversationId, requestId, ...proposal }: CapabilityProposal,
  session: CapabilitySession,
): Promise<OperationReceipt> {
  const body = {
    capability_id: capabilityId,
    arguments: proposal.arguments,
    conversation_id: conversationId,
    request_id: requestId,
  };
  return verifyOperationReceipt(await capabilityApiRequest(PROPOSALS, { ...session, body }), {
    capability_id: capabilityId,
  });
}

/** How an operation stands by now. */
export async function getCapabilityProposal(
  operation: OperationReceipt,
  session: CapabilitySession,
): Promise<OperationReceipt> {
  return verifyOperationReceipt(await capabilityApiRequest(proposalPath(operation), session), operation);
}

/** All operations of a conversation; one that can't be verified fails them all. */
export async function listCapabilityProposals(
  conversationId: string,
  session: CapabilitySession,
): Promise<OperationReceipt[]> {
  const path = `${PROPOSALS}?conversation_id=${encodeURIComponent(conversationId)}`;
  const { proposals } = asRecord(await capabilityApiRequest(path, session));
  if (!Array.isArray(proposals)) throw new Error("The action history could not be verified. Please retry.");
  return proposals.map((receipt) => verifyOperationReceipt(receipt));
}

/** Confirms or cancels an operation. One that was decided before answers with how it ended. */
export async function decideCapabilityProposal(
  operation: OperationReceipt,
  verdict: "confirm" | "reject",
  session: CapabilitySession,
): Promise<OperationReceipt> {
  if (!["confirm", "reject"].includes(verdict)) throw new Error("Choose Confirm or Cancel.");
  const body = verdict === "confirm" ? { confirm: true } : {};
  const send = () => capabilityApiRequest(`${proposalPath(operation)}/${verdict}`, { ...session, body });
  const reply = await exitAsksDuring(send).catch((failure: unknown) => {
    const isDecided = failure instanceof HouseRefusal && failure.status === 409 && failure.reply.capability_id;
    if (isDecided) return failure.reply;
    throw failure;
  });
  return verifyOperationReceipt(reply, operation);
}

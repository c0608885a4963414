import { type KycDocumentFile, listKycGaps } from "../../vault/kyc/kycRecords";
import type { SignatureRequest } from "../signatures/signatureRequests";
import { type DealRoomListRow, type DealRoomRecord, houseProposal, type RoomTerm } from "./roomRecords";
import { PRE_ACCEPTANCE_ROOM_STATUSES, TERMINAL_ROOM_STATUSES } from "./roomStatuses";

/** What "Action needed from you" lists: identity papers, and papers of this room. A room that has ended asks for none. */
export function whatClientOwes({ status, checklist }: DealRoomRecord, kyc?: KycDocumentFile) {
  if (TERMINAL_ROOM_STATUSES.has(status)) return { gaps: [], papers: 0 };
  // What the desk doesn't have, or has sent back.
  const papers = checklist.filter(({ state }) => state === "requested" || state === "rejected").length;
  return { gaps: listKycGaps(kyc), papers };
}

export const hasLapsed = ({ expiry }: RoomTerm): boolean => expiry !== undefined && Date.parse(expiry) < Date.now();

/** Nobody is asked to acknowledge what they have signed, nor what the desk has to issue anew. */
export const awaitsAcknowledgement = (term: RoomTerm): boolean =>
  term.status === "issued" && (term.sign_status?.buyer_status || "pending") === "pending" && !hasLapsed(term);

/** What a room waits for its client to do, besides signing. One that has ended waits for nothing. */
export function whatAwaitsClient(room: DealRoomRecord) {
  if (TERMINAL_ROOM_STATUSES.has(room.status)) return {};
  return {
    deposit: room.escrow_instructions.find(({ status }) => status === "issued" || status === "rejected"),
    proposal: houseProposal(room),
    // A contract waits for a signature.
    terms: room.terms.find((term) => awaitsAcknowledgement(term) && !term.esign_request),
    question: room.offers.find(({ side, status }) => side !== "house" && status === "clarification_requested"),
  };
}

/** Whether a room waits for its client's decision, or for their signature. */
export const awaitsClient = (room: DealRoomRecord, pending: SignatureRequest | undefined): boolean =>
  Object.values(whatAwaitsClient(room)).some(Boolean) ||
  (pending !== undefined && !TERMINAL_ROOM_STATUSES.has(room.status));

type RowStatus = Pick<DealRoomListRow, "status">;

/** The briefing's rule. It has only the list of rooms, whose rows tell no offers, terms or payments. */
export const rowAwaitsClient = ({ status }: RowStatus): boolean =>
  ["terms_issued", "terms_acknowledged", "signing"].includes(status);

/** In these a row's status doesn't say whether an offer of the desk's, or a deposit, still waits for the client. */
export const rowMayAwaitClient = ({ status }: RowStatus): boolean =>
  status === "deposit_pending" || PRE_ACCEPTANCE_ROOM_STATUSES.has(status);

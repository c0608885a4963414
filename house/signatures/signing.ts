/*
 * Moves a request out of "pending" when a client signs or declines, or when the Desk signs for
 * them. Both ways of signing meet in signDocument, which checks everything first, then stores the
 * signature and hands the changed request to conclude. From there a contract goes on to its room,
 * while a disposal's mandate is executed at once.
 */
import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { findMember, findSeat, type Seat } from "../accounts";
import type { Kept } from "../jsonRecords";
import { disposals } from "../mandates/disposals";
import { Refusal } from "../refusal";
import { rooms } from "../rooms/rooms";
import { contractSigned } from "../rooms/terms";
import { isoNow, type Store } from "../store";
import type { PaperSignature } from "../vault/dealPapers";
import { addBytes, newFile } from "../vault/fileBytes";
import { executeRequest, type SignatureRequest, signatureRequests } from "./signatureRequests";

const LARGEST_DRAWING = 2 * 1024 * 1024;

/** The file with what was drawn, which must be a PNG. */
function keepDrawing(store: Store, data: string): string {
  // Anything but a PNG data URL becomes an empty string, so it decodes to no bytes and fails the
  // check below like a broken drawing.
  const encoded = /^data:image\/png;base64,([A-Za-z0-9+/]+=*)$/.exec(data)?.[1] ?? "";
  const bytes = Buffer.from(encoded, "base64");
  // A PNG file starts with one byte outside ASCII and then the letters "PNG", hence positions 1 to
  // 3. The size counts decoded bytes: 2,097,152 still pass.
  if (bytes.length > LARGEST_DRAWING || bytes.toString("latin1", 1, 4) !== "PNG") {
    throw new Refusal(422, "That drawing could not be read. Please sign again.");
  }
  const file = newFile();
  addBytes(store, file, bytes);
  return file;
}

/**
 * Guards both signing and declining, so a second attempt gets a 409 that names the status already
 * reached.
 */
const pending = (request: Kept<SignatureRequest>) => {
  if (request.status !== "pending") throw new Refusal(409, `This document is already ${request.status}.`);
  return request;
};

/** What follows once a client has signed, by what they signed. */
function conclude(store: Store, request: Kept<SignatureRequest>): void {
  const { matter } = request;
  if (matter.kind === "contract") {
    contractSigned(store, matter.room_id, matter.version);
    return;
  }
  // One moment serves for the House's signature and the mandate. It is never taken before the
  // client's, and executeRequest sorts stably with the client first, so a tie keeps that order.
  const at = isoNow();
  executeRequest(store, request, [{ name: "Nadia Farouk", at, seat: "Zorv Qent, the House" }]);
  disposals.change(store, matter.disposal_id, { mandate_signed_at: at });
}

/** A client signs a document of theirs, once. */
export function signDocument(
  store: Store,
  seat: Pick<Seat, "account_id" | "ref">,
  requestId: string,
  given: ReplyRecord,
): Kept<SignatureRequest> {
  const request = pending(signatureRequests.require(store, requestId, seat));
  const [name, kind] = [asText(given.signer_name).trim(), asText(given.signature_kind)];
  if (!request.mlro_cleared) throw new Refusal(409, "This document is still with House compliance.");
  if (given.consent !== true) throw new Refusal(422, "Confirm that you mean to be bound by this document.");
  if (!name) throw new Refusal(422, "Enter your full legal name.");
  if (kind !== "typed" && kind !== "drawn") throw new Refusal(422, "Type your signature, or draw it.");
  const signature: PaperSignature = { name, at: isoNow(), seat: `Private Client · ${seat.ref}` };
  // The drawing is stored after the other checks, so a refused form leaves no file behind.
  if (kind === "drawn") signature.drawing = keepDrawing(store, asText(given.signature_data));
  // The changed request has to be passed on, not the one read above: executeRequest does nothing
  // without a signature.
  conclude(store, signatureRequests.change(store, request.id, { status: "signed", signature }));
  // Read again because conclude may have added the ids of the executed copy and the certificate.
  return signatureRequests.require(store, request.id);
}

export function declineDocument(store: Store, seat: Pick<Seat, "account_id">, id: string, reason: string): void {
  const request = pending(signatureRequests.require(store, id, seat));
  signatureRequests.change(store, request.id, { status: "declined", decline_reason: reason });
  if (request.matter.kind === "contract") rooms.change(store, request.matter.room_id, {});
}

/** The Desk signs in a client's name, as if they had done it on their own page. */
export function signForClient(store: Store, requestId: string): void {
  const { account_id } = signatureRequests.require(store, requestId);
  const seat = findSeat(store, account_id);
  const name = seat && findMember(store, seat.member_id)?.name;
  if (!seat || !name) throw new Refusal(409, "Nobody holds that seat any more.");
  // Consent is given here on the client's behalf, but a document held by compliance is still
  // refused.
  signDocument(store, seat, requestId, { signer_name: name, signature_kind: "typed", consent: true });
}

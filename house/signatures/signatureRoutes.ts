/*
 * Serves a client's signature requests as JSON and takes their views, signatures and refusals. A
 * request is looked up together with the seat that asks before it is shown or changed. Signing and
 * declining are left to signing.ts, while shown turns a stored request into the reply and computes
 * the document's digest anew or from the cache of digestOf.
 */
import { asText } from "../../src/session/requests/replyFields";
import type { Kept } from "../jsonRecords";
import { requireOwnClient } from "../ownClient";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { isoNow, type Store } from "../store";
import { digestOf } from "../vault/dealPapers";
import { type SignatureRequest, signatureRequests } from "./signatureRequests";
import { declineDocument, signDocument } from "./signing";

/** The seal takes the House a moment. */
const SEALING = 3000;

async function shown(store: Store, request: Kept<SignatureRequest>) {
  const { id, status, title, doc_name, node_id, requested_by, mlro_cleared, matter, signature } = request;
  // Signed at 12:00:00.000, a request shows its sealed copy from 12:00:03.001 on, provided that
  // executeRequest has filed one; the executed copy isn't held back.
  const isSealed = signature && Date.parse(signature.at) + SEALING < Date.now();
  return {
    ...{ id, status, title, doc_name, node_id, requested_by, mlro_cleared },
    doc_sha256: await digestOf(store, node_id),
    ts: request.created_at,
    signed_ts: signature?.at,
    executed_node_id: request.executed_node_id,
    sealed_node_id: isSealed ? request.sealed_node_id : undefined,
    // A seller has no room of their own.
    deal_ref: matter.kind === "contract" && matter.side === "buyer" ? matter.room_id : undefined,
  };
}

/** What clients are asked to sign. */
export const signatureRoutes: Routes = ({ members }, { store }) => {
  members.get("/esign/requests", ({ seat, given }) => {
    if (given.signer_kind !== "client") throw new Refusal(400, "Say whose signatures these are.");
    requireOwnClient(seat, given.signer_ref);
    return Promise.all(signatureRequests.of(store, seat).map((request) => shown(store, request)));
  });

  members.get("/esign/requests/:id", ({ seat, id }) => shown(store, signatureRequests.require(store, id, seat)));

  members.post("/esign/requests/:id/view", ({ seat, id }) => {
    const { viewed_at } = signatureRequests.require(store, id, seat);
    // Keeps the time of the first view, however often the document is opened.
    if (!viewed_at) signatureRequests.change(store, id, { viewed_at: isoNow() });
    return {};
  });

  members.post("/esign/requests/:id/sign", ({ seat, id, given }) => {
    // The drawing, the status and what follows from them count together or not at all. The work
    // must stay synchronous, because inTransaction commits as soon as it returns; that is why
    // shown is called afterwards.
    const signed = store.inTransaction(() => signDocument(store, seat, id, given));
    return shown(store, signed);
  });

  members.post("/esign/requests/:id/decline", ({ seat, id, given }) => {
    declineDocument(store, seat, id, asText(given.reason).trim());
    return {};
  });
};

/*
 * Gives the Desk its four moves on a request that is still pending. Clearing and holding write one
 * flag, mlro_cleared, which signDocument checks before it takes a signature, and signing for a
 * client runs through that same check. The client is told of a clearing, a hold or a voiding by
 * tellOfSignature.
 */
import { movesOf } from "../moves";
import { READY_TO_SIGN, signatureRequests, tellOfSignature } from "./signatureRequests";
import { signForClient } from "./signing";

/** What the Desk does about documents to be signed. */
export const signatureMoves = movesOf({
  path: "signatures",
  title: "Documents to sign",
  records: signatureRequests,
  entry: ({ title, doc_name, mlro_cleared, decline_reason = "" }) => ({
    title,
    line: doc_name,
    facts: { compliance: mlro_cleared ? "cleared" : "not yet cleared", reason: decline_reason },
  }),
  moves: {
    clear: {
      from: ["pending"],
      effect: ({ store }, request) => {
        signatureRequests.change(store, request.id, { mlro_cleared: true });
        tellOfSignature(store, request, READY_TO_SIGN);
      },
    },
    hold: {
      from: ["pending"],
      effect: ({ store }, request) => {
        signatureRequests.change(store, request.id, { mlro_cleared: false });
        // Unlike READY_TO_SIGN, this news carries no action_required, since signDocument refuses
        // the document while the flag is false.
        tellOfSignature(store, request, {
          title: "House compliance is looking at a document again",
          event_type: "esign.held",
        });
      },
    },
    sign_for_client: { from: ["pending"], effect: ({ store }, { id }) => signForClient(store, id) },
    void: {
      from: ["pending"],
      to: "voided",
      // The effect sends the news and writes no status itself.
      effect: ({ store }, request) =>
        tellOfSignature(store, request, {
          title: "A document no longer waits for your signature",
          event_type: "esign.voided",
        }),
    },
  },
});

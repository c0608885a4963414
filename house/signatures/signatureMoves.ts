import { movesOf } from "../moves";
import { tell } from "../notifications/notifications";
import { signatureRequests } from "./signatureRequests";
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
      effect: (house, { id, account_id, title }) => {
        signatureRequests.change(house.store, id, { mlro_cleared: true });
        tell(house, account_id, {
          title: "A document is ready for your signature",
          body: title,
          event_type: "esign.requested",
          category: "offers_transactions",
          target_panel_id: "signatures",
          target_panel_filters: { sign_request_id: id },
          action_required: true,
        });
      },
    },
    hold: {
      from: ["pending"],
      effect: ({ store }, { id }) => void signatureRequests.change(store, id, { mlro_cleared: false }),
    },
    sign_for_client: { from: ["pending"], effect: ({ store }, { id }) => signForClient(store, id) },
    void: { from: ["pending"], to: "voided" },
  },
});

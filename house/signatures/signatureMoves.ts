import type { Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { type Notification, tell } from "../notifications/notifications";
import type { House } from "../sessions";
import { type SignatureRequest, signatureRequests } from "./signatureRequests";
import { signForClient } from "./signing";

const tellOfSignature = (
  house: House,
  { id, account_id, title }: Kept<SignatureRequest>,
  news: Pick<Notification, "title" | "event_type"> & Partial<Notification>,
) =>
  tell(house, account_id, {
    ...news,
    body: title,
    category: "offers_transactions",
    target_panel_id: "signatures",
    target_panel_filters: { sign_request_id: id },
  });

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
      effect: (house, request) => {
        signatureRequests.change(house.store, request.id, { mlro_cleared: true });
        tellOfSignature(house, request, {
          title: "A document is ready for your signature",
          event_type: "esign.requested",
          action_required: true,
        });
      },
    },
    hold: {
      from: ["pending"],
      effect: ({ store }, { id }) => void signatureRequests.change(store, id, { mlro_cleared: false }),
    },
    sign_for_client: { from: ["pending"], effect: ({ store }, { id }) => signForClient(store, id) },
    void: {
      from: ["pending"],
      to: "voided",
      effect: (house, request) =>
        tellOfSignature(house, request, {
          title: "A document no longer waits for your signature",
          event_type: "esign.voided",
        }),
    },
  },
});

import type { Kept } from "../jsonRecords";
import { findSignature } from "../signatures/signatureRequests";
import type { Store } from "../store";
import type { Disposal } from "./disposals";

/** What happens next with a sale, as its client reads it. */
const nextSteps: Record<Disposal["status"], string> = {
  submitted: "The House verifies your title.",
  verified: "The House values your property.",
  figure_issued: "The House prepares your mandate on this figure.",
  mandate_sent: "Once you have signed the mandate, your property goes on the market.",
  listed: "Your property is on the market. The House brings you every offer.",
  delisted: "Your property is off the market.",
  declined: "",
  withdrawn: "",
};

/** A sale as its client reads it. */
export function shownDisposal(store: Store, { account_id: _account, created_at, ...disposal }: Kept<Disposal>) {
  const { id, status, sold_at, mandate_sign_request_id } = disposal;
  const mandate = findSignature(store, mandate_sign_request_id);
  const isPending = mandate?.status === "pending";
  const isActive = !sold_at && status !== "declined" && status !== "withdrawn";
  return {
    ...disposal,
    title_deed_ref: disposal.title_deed_ref || `PENDING:${id}`,
    created: created_at,
    active: isActive,
    signable: isActive && isPending && mandate.mlro_cleared,
    awaiting_signature: isActive && isPending,
    next_step: sold_at ? "It is sold." : nextSteps[status],
  };
}

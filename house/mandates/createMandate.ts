/*
 * Describes an operation that records a client's wish as a mandate under a key and can find that
 * mandate again by the same key. Only seats with the client role are offered it.
 */
import { findSeat } from "../accounts";
import type { Capability } from "../domain";
import { mandatesOf, readMandateWish, recordMandateWish } from "./mandates";

/** Lets the concierge propose a mandate, which its member confirms. */
export const createMandate: Capability = {
  id: "client.mandate.create",
  label: "Create a Property Mandate",
  panel_id: "requirements",
  house_modes: ["real_estate"],
  isFor: ({ role }) => role === "client",
  operation: {
    summary: "Create a property mandate",
    noun: "mandate",
    entity_type: "client_mandate",
    check: readMandateWish,
    carryOut: (store, seat, key, given) => {
      const { id } = recordMandateWish(store, seat, key, given);
      return { id, mandate_ref: id, target_desk: "real_estate_desk" };
    },
    // A key without a mandate gives undefined rather than an error.
    find: (store, seat, key) => {
      const mandate = mandatesOf(store, seat).find((each) => each.key === key);
      if (!mandate) return undefined;
      const { id, status, brief, cls, budget_max, created_at } = mandate;
      const client_ref = findSeat(store, seat.account_id)?.ref;
      // The time is cut to the minute: "2027-01-15T10:45:30.000Z" becomes "2027-01-15T10:45Z".
      return { id, status, brief, cls, budget_max, ts: `${created_at.slice(0, 16)}Z`, client_ref };
    },
  },
};

/*
 * Lets a client file what they want to buy and read back what they have filed. A form becomes
 * terms and then a wish, which gives the areas, the brief and the search for matches;
 * recordMandate decides by key whether a new mandate is made. The two lists check the client in
 * the path before they read the store.
 */
import { asText } from "../../src/session/requests/replyFields";
import { listingsFor } from "../homes/listings";
import { requireOwnClient } from "../ownClient";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { requireDocuments } from "../vault/documents";
import { mandateClass, mandatesOf, readPurchaseTerms, recordMandate, requirementsOf } from "./mandates";
import { briefOf, wishOf } from "./purchaseBrief";

/** What a client wants to buy, told as the members of a form, and everything that the House looks for. */
export const requirementRoutes: Routes = ({ members }, { store }) => {
  members.post("/client/requirements", ({ seat, given }) => {
    if (seat.role !== "client") throw new Refusal(403, "Only clients give the House a mandate here.");
    if (given.client_ref) requireOwnClient(seat, given.client_ref);
    const terms = readPurchaseTerms(given);
    const wish = wishOf(terms);
    const instructions = terms.sourcing_conditions.trim() || terms.draft_source.trim();
    // A lowest budget doesn't count here, since the wish carries only the highest.
    const isPlaced = wish.areas.length > 0 || wish.priceMax !== undefined;
    if (!isPlaced && !instructions) throw new Refusal(422, "Name an area or a budget, or say what to look for.");
    // Without a dedup_key each call gets a random key, and so makes a mandate of its own.
    const { id } = recordMandate(store, seat, {
      brief: isPlaced ? briefOf(wish) : instructions,
      cls: mandateClass(terms.property_type, terms.tenure),
      budget_max: terms.budget_max,
      areas: wish.areas,
      status: given.auto_activate === false ? "draft" : "active",
      key: asText(given.dedup_key) || crypto.randomUUID(),
      terms,
      doc_node_ids: requireDocuments(store, seat, given.doc_node_ids),
    });
    // A mandate told only in instructions isn't searched for, and reports 0.
    return { id, matches_computed: isPlaced ? listingsFor(store, wish).length : 0 };
  });

  members.get("/client/requirements/:client", ({ given, seat }) => {
    requireOwnClient(seat, given.client);
    return requirementsOf(store, seat);
  });

  members.get("/client/mandates/:client", ({ given, seat }) => {
    requireOwnClient(seat, given.client);
    // The filter in mandatesOf makes a new array, so reversing it in place doesn't disturb the
    // store.
    const newestFirst = mandatesOf(store, seat).reverse();
    return newestFirst.map(({ id, brief, cls, budget_max, status, created_at }) => ({
      id,
      brief,
      cls,
      budget_max,
      status,
      created: created_at,
    }));
  });
};

import { formatAedAmount } from "../../src/listings/listingFormats";
import { asText } from "../../src/session/replyFields";
import { type ListingWish, listingsFor } from "../homes/listings";
import { requireOwnClient } from "../ownClient";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { requireDocuments } from "../vault/documents";
import { mandateClass, mandatesOf, readPurchaseTerms, recordMandate, requirementsOf } from "./mandates";

type Terms = ReturnType<typeof readPurchaseTerms>;

const wishOf = ({ areas, beds_min, budget_max, property_type, tenure }: Terms): ListingWish => ({
  areas: areas.filter(Boolean),
  beds: beds_min ?? undefined,
  priceMax: budget_max ?? undefined,
  type: property_type.toLowerCase(),
  tenure,
});

/** "2-bedroom apartment in Dubai Marina, up to AED 3,000,000", as the Desk reads it. */
function briefOf({ areas, beds, priceMax, type, tenure }: ListingWish): string {
  const home = [
    beds === undefined ? "" : beds === 0 ? "studio" : `${beds}-bedroom`,
    { ready: "ready", offplan: "off-plan", either: "" }[tenure],
    type || (beds === 0 ? "" : "home"),
  ];
  const place = areas.length > 0 && ` in ${areas.join(" or ")}`;
  const price = priceMax !== undefined && `, up to ${formatAedAmount(priceMax)}`;
  const words = [home.filter(Boolean).join(" "), place, price].filter(Boolean).join("");
  return `${words.charAt(0).toUpperCase()}${words.slice(1)}`;
}

/** What a client wants to buy, told as the members of a form, and everything that the House looks for. */
export const requirementRoutes: Routes = ({ members }, { store }) => {
  members.post("/client/requirements", ({ seat, given }) => {
    if (seat.role !== "client") throw new Refusal(403, "Only clients give the House a mandate here.");
    if (given.client_ref) requireOwnClient(seat, given.client_ref);
    const terms = readPurchaseTerms(given);
    const wish = wishOf(terms);
    const instructions = terms.sourcing_conditions.trim() || terms.draft_source.trim();
    const isPlaced = wish.areas.length > 0 || wish.priceMax !== undefined;
    if (!isPlaced && !instructions) throw new Refusal(422, "Name an area or a budget, or say what to look for.");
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
    return { id, matches_computed: isPlaced ? listingsFor(store, wish).length : 0 };
  });

  members.get("/client/requirements/:client", ({ given, seat }) => {
    requireOwnClient(seat, given.client);
    return requirementsOf(store, seat);
  });

  members.get("/client/mandates/:client", ({ given, seat }) => {
    requireOwnClient(seat, given.client);
    return mandatesOf(store, seat).map(({ id, brief, cls, budget_max, status, created_at }) => ({
      id,
      brief,
      cls,
      budget_max,
      status,
      created: created_at,
    }));
  });
};

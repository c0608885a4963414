/*
 * Flattens a listing and the evidence on its price into one context, and raises that to the page
 * under two event names with the same content. Attaching a home to the chat raises its context
 * first and the prompt after it, so the home has been announced by the time its message is.
 */
import { raise } from "../shell/houseEvents";
import { formatHandoverLabel } from "../ui/formats/propertyText";
import type { ActivePropertyContext } from "../workspace/activePropertyContext";
import { type InstitutionalIntel, locationOf, valuationOf, yieldOf } from "./intel/institutionalIntel";
import { formatAedAmount } from "./listingFormats";
import { type ListingRecord, listingTitle } from "./listingRecord";

/** What the House's evidence of a home comes to. */
export function evidenceContext(intel: InstitutionalIntel | undefined) {
  const valuation = valuationOf(intel);
  const rent = yieldOf(intel);
  // Missing figures become null, but a missing count becomes 0: without evidence a home has 0
  // qualifying comps and no estimated value.
  return {
    valuation_status: valuation.valuation_status,
    qualifying_comps_count: valuation.qualifying_comps_count ?? 0,
    yield_status: rent.status,
    location_status: locationOf(intel).status ?? "unavailable",
    estimated_value_aed: valuation.estimated_value_aed ?? null,
    gross_yield_pct: rent.gross_yield_pct ?? null,
    net_yield_pct: rent.net_yield_pct ?? null,
  };
}

function contextOf(listing: ListingRecord): ActivePropertyContext {
  // The defaults replace undefined alone. The numbers taken below get none, so an unknown price
  // stays undefined instead of passing for 0.
  const { ref, community = "", building = "", project = "", unit_no = "", unit_type = "" } = listing;
  const { beds, size_sqft, price, tenure = "", payment_plan = "", handover, institutional_intel: intel } = listing;
  return {
    ref,
    title: listingTitle(listing),
    community,
    building,
    project,
    unit_no: String(unit_no),
    unit_type,
    beds,
    size_sqft,
    price,
    priceFormatted: formatAedAmount(price),
    tenure,
    payment_plan,
    handover: formatHandoverLabel(handover),
    evidence_status: valuationOf(intel).evidence_status ?? null,
    ...evidenceContext(intel),
  };
}

/** Tells the page which home is open, as the view that shows it knows it; null once none is. */
export function syncActivePropertyContext(context: ActivePropertyContext | null): void {
  raise("zq:active-property-context", context);
  raise("zq:active-listing-context", context);
}

/**
 * A null listing passes through the `&&` as null, which is how the open home is cleared.
 */
export const publishActivePropertyContext = (listing: ListingRecord | null) =>
  syncActivePropertyContext(listing && contextOf(listing));

/** Puts a home before the member's next message to the concierge. */
export function attachPropertyToChat(listing: ListingRecord | null, prompt?: string): void {
  // Without a home nothing is raised at all, so the context told before stays as it was.
  if (!listing) return;
  publishActivePropertyContext(listing);
  // Reads like "Regarding Frond K 14 (ZQ-1, AED 8,000,000): ". An empty prompt gives way to it as
  // well as a missing one.
  const regarding = `Regarding ${listingTitle(listing)} (${listing.ref}, ${formatAedAmount(listing.price)}): `;
  raise("zq:message-the-qent-property", { prompt: prompt || regarding });
}

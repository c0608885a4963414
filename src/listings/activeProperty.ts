import { raise } from "../shell/houseEvents";
import { formatHandoverLabel } from "../ui/propertyText";
import type { ActivePropertyContext } from "../workspace/activeProperty";
import { locationOf, valuationOf, yieldOf } from "./intel/institutionalIntel";
import { formatAedAmount } from "./listingFormats";
import { type ListingRecord, listingTitle } from "./listingRecord";

function contextOf(listing: ListingRecord): ActivePropertyContext {
  const { ref, community = "", building = "", project = "", unit_no = "", unit_type = "" } = listing;
  const { beds, size_sqft, price, tenure = "", payment_plan = "", handover, institutional_intel: intel } = listing;
  const valuation = valuationOf(intel);
  const rent = yieldOf(intel);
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
    evidence_status: valuation.evidence_status ?? null,
    valuation_status: valuation.valuation_status,
    qualifying_comps_count: valuation.qualifying_comps_count ?? 0,
    yield_status: rent.status,
    location_status: locationOf(intel).status ?? "unavailable",
    estimated_value_aed: valuation.estimated_value_aed ?? null,
    gross_yield_pct: rent.gross_yield_pct ?? null,
    net_yield_pct: rent.net_yield_pct ?? null,
  };
}

/** Tells the page which home is open; null once none is. */
export function publishActivePropertyContext(listing: ListingRecord | null): void {
  const context = listing && contextOf(listing);
  raise("zq:active-property-context", context);
  raise("zq:active-listing-context", context);
}

/** Puts a home before the member's next message to the concierge. */
export function attachPropertyToChat(listing: ListingRecord | null, prompt?: string): void {
  if (!listing) return;
  publishActivePropertyContext(listing);
  const regarding = `Regarding ${listingTitle(listing)} (${listing.ref}, ${formatAedAmount(listing.price)}): `;
  raise("zq:message-the-qent-property", { prompt: prompt || regarding });
}

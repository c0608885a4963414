/*
 * Turns members' disposals into listings of the same shape as the House's own stock. Each sale
 * with a listing_ref becomes a draft for listingFrom, and what the disposal itself states is then
 * laid over the result. Sales that are paused or over stay in the answer with isListed false, so
 * that allListings can drop them while listingBehind still finds them.
 */
import { toldByPapers } from "../../src/mandates/sales/homeNames";
import { asNumber } from "../../src/session/requests/replyFields";
import { managedProperties } from "../holdings/managedProperties";
import { isSaleOf, tenancyOf } from "../holdings/sale";
import type { Kept } from "../jsonRecords";
import { type Disposal, disposals, isPaused } from "../mandates/disposals";
import { askingPriceOf, numberOf } from "../mandates/mandatePaper";
import type { Store } from "../store";
import { findDocument } from "../vault/documents";
import { isTitleDeed, readPropertyFacts } from "../vault/filing/propertyFacts";
import type { HomeType } from "./homeDrafts";
import { FIRST_REF, type Listing, listingFrom } from "./openingListings";

/**
 * A class that is missing here becomes an "Apartment" in listingOf.
 */
const types: Record<string, HomeType> = {
  villa: "Villa",
  townhouse: "Townhouse",
  penthouse: "Penthouse",
  land: "Plot",
  commercial: "Office",
};

/**
 * Square feet, for when neither the disposal nor a deed gives a size; listingFrom divides the
 * price by it.
 */
const A_HOME = 1200;

/** As the home's own title deed has it. */
function sizeByDeed(store: Store, sale: Kept<Disposal>): number | undefined {
  const deeds = [...new Set([sale.deed_node_id, ...sale.doc_node_ids])]
    .map((id) => findDocument(store, id)?.words ?? "")
    .filter((words) => isTitleDeed(words, readPropertyFacts(words)))
    .map((words) => ({ home: { ...readPropertyFacts(words) } }));
  return asNumber(toldByPapers(deeds, { ...sale }).size_sqft);
}

/** The reference tells the place among the House's listings, and so its pictures. */
function listingOf(store: Store, disposal: Kept<Disposal>, ref: string): Listing {
  const { asset_class, community, building, beds, baths, size_sqft } = disposal;
  const type = types[asset_class] ?? "Apartment";
  const number = numberOf(disposal);
  // "12" and "plot 12" both become "Plot 12". The lookahead leaves an empty number empty, so
  // unit_no is then left out.
  const unit_no = type === "Plot" ? number.replace(/^(plot )?(?=.)/i, "Plot ") : number;
  const held = managedProperties.of(store, disposal).find((property) => isSaleOf(property, disposal));
  const tenancy = held?.lease_info ? tenancyOf(held) : disposal.tenancy === "tenanted" && "Let";
  const hasRooms = !["Plot", "Office"].includes(type);
  // ZQ-8006 gives index 8006 − 2101 = 5905, from which listingFrom makes the same reference again.
  const listing = listingFrom(
    [
      community,
      building || community,
      type,
      hasRooms ? beds : null,
      size_sqft ?? sizeByDeed(store, disposal) ?? A_HOME,
      askingPriceOf(disposal),
      "the district",
    ],
    Number(ref.slice(3)) - FIRST_REF,
  );
  // Later keys win, so "Available" replaces the standing that listingFrom drew by chance. With the
  // tenancy "Let", "It is ready to move into, and…" becomes "It is let, and…"; the tenancy must
  // begin with L, since its first letter is replaced by "l".
  return {
    ...listing,
    ...(unit_no && { unit_no }),
    ...(tenancy && { tenancy, description: listing.description.replace(/ready to [^,]+/, `l${tenancy.slice(1)}`) }),
    baths: baths ?? listing.baths,
    availability: "Available",
    media_count: 3,
  };
}

/** What the House sells for its members, whether it is on the market now or was. */
export const membersHomes = (store: Store): (Listing & { isListed: boolean })[] =>
  disposals
    .all(store)
    .flatMap((sale) =>
      sale.listing_ref
        ? { ...listingOf(store, sale, sale.listing_ref), isListed: sale.status === "listed" && !isPaused(sale) }
        : [],
    );

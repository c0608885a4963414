import { describe, expect, it } from "vitest";
import { filterListingsByPanelCriteria, listingPriceAed } from "./listingMatches";

it.each([
  [{ price_aed: 0, price: 1_250_000 }, 1_250_000],
  [{ asking_price: "AED 2.5M" }, 2_500_000],
  [{ price: "on request", priceFormatted: "AED 1,250,000" }, 1_250_000],
  [{ price: Number.NaN }, null],
  [null, null],
])("the price of %j is %j", (listing, price) => {
  expect(listingPriceAed(listing)).toBe(price);
});

const rows = [
  { ref: "flat", community: "Downtown", unit_type: "Apartments", beds: 2, price: 2_000_000, tenure: "ready" },
  { ref: "studio", building: "Dubai Hills Estate", title: "Studio flat", price: "750,000", for_rent: true },
  { ref: "villa", community: "Dubai Marina", type: "villa", title: "3-bed home", price: 9_000_000, off_plan: true },
  { ref: "held", location: "Dubai Marina", type: "Penthouse", rooms: "4 + study", availability: "Reserved" },
  { ref: "sold", community: "Downtown Dubai", beds: 2, price: 2_000_000, status: "SOLD" },
  { ref: "office", community: "DIFC", asset_class: "office", listing_type: "sale", stage: "under_construction" },
];
const all = rows.map(({ ref }) => ref);
const listed = all.filter((ref) => ref !== "sold");

describe("listings pass", () => {
  it.each([
    [{}, all],
    [null, all],
    [{ tenure: "either", budget_max: null, areas: [] }, all],
    [{ match_count: 0 }, []],
    [{ matched_listing_ids: [] }, []],
    [{ matched_listing_ids: [" FLAT ", "", 7] }, ["flat"]],
    [{ matched_listing_ids: ["flat", "villa"], bedrooms: 3 }, ["villa"]],
    [{ status: "available", availability: "available" }, listed],
    [{ status: "sold" }, ["sold"]],
    [{ availability: "reserved" }, ["held"]],
    [{ community: "Downtown Dubai" }, ["flat"]],
    [{ areas: ["Dubai Hills", "DIFC"] }, ["studio", "office"]],
    [{ community: "Dubai Hills, DIFC" }, ["studio", "office"]],
    [{ purpose: "purchase" }, ["flat", "villa", "held", "office"]],
    [{ transaction_type: "rent" }, ["flat", "studio", "villa", "held"]],
    [{ purpose: "sell" }, listed],
    [{ property_type: "apartment" }, ["flat", "studio"]],
    [{ property_type: "villa, apartment" }, ["flat", "studio", "villa"]],
    [{ unitType: "Commercial" }, ["office"]],
    [{ property_type: "constructor" }, []],
    [{ property_type: "(" }, listed],
    [{ bedrooms: 0 }, ["studio"]],
    [{ beds_min: 3 }, ["villa"]],
    [{ beds: "4" }, ["held"]],
    [{ tenure: "ready" }, ["flat", "studio", "held"]],
    [{ status: "off-plan" }, ["studio", "villa", "held", "office"]],
    [{ budget_max: 2_000_000 }, ["flat", "studio"]],
    [{ minPrice: 2_000_001, maxPrice: null }, ["villa"]],
  ])("%j", (filter, refs) => {
    expect(filterListingsByPanelCriteria(rows, filter).map(({ ref }) => ref)).toEqual(refs);
  });
});

it("takes rows as they come", () => {
  expect(filterListingsByPanelCriteria(undefined, { bedrooms: 2 })).toEqual([]);
  expect(filterListingsByPanelCriteria([null, "flat", { beds: 2 }], { bedrooms: 2 })).toEqual([{ beds: 2 }]);
});

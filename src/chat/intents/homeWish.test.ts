import { expect, test } from "vitest";
import { inListingWords, readHomeWish } from "./homeWish";

test.each<[given: object, read: object]>([
  // A chat text, what the listings call it, a card, the House's own draft.
  [
    { bedrooms: 2, max_price_aed: 3_000_000, community: "Dubai Marina", property_type: "apartment" },
    { beds: 2, priceMost: 3_000_000, areas: ["Dubai Marina"], type: "apartment" },
  ],
  [
    { beds: 0, maxPrice: 9e6, location: "JVC" },
    { beds: 0, priceMost: 9e6, community: "JVC" },
  ],
  [
    { bedrooms: "3 BR", budget_max_aed: "AED 2.5m" },
    { beds: 3, priceMost: 2_500_000 },
  ],
  [
    { beds_min: null, beds: "studio", budget_max: "Dhs. 2,000,000 net" },
    { beds: 0, priceMost: 2_000_000 },
  ],
  [
    { areas: [], community: "Meydan; JVC" },
    { areas: ["Meydan", "JVC"], community: "Meydan" },
  ],
  [{ areas: ["JVC", "Marina"] }, { areas: ["JVC", "Marina"], community: "JVC" }],
  [{ assetClass: "land" }, { type: "land", isLand: true }],
  [
    { property_type: "plot", asset_class: "land" },
    { type: "plot", isLand: true },
  ],
  [{ completion_status: "off_plan" }, { tenure: "offplan", readiness: "offplan" }],
  // No guess, which would hide every home.
  [
    { budget_max: "2 to 3 million", budget_min: 0 },
    { priceMost: undefined, priceLeast: undefined },
  ],
])("%j is read as %j", (given, read) => {
  expect(readHomeWish(given)).toMatchObject(read);
  expect(readHomeWish(inListingWords({ ...given }))).toMatchObject(read);
});

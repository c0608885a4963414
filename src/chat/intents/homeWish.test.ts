import { expect, test } from "vitest";
import { inListingWords, isOtherWish, readHomeWish } from "./homeWish";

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

test.each<[now: object, text: string, isOther: boolean]>([
  [{ budget_max: 9_000_000, beds_min: 5 }, "up to 9 million, and 5 bedrooms", false],
  [{ community: "Jumeirah Village Circle", type: "" }, "in JVC", false],
  [{ areas: ["Meydan", "JVC"], property_type: "Villa" }, "a villa in Meydan or JVC", false],
  [{ property_type: "villa" }, "a villa with a second kitchen, also with a garden", false],
  [{ location: "Marina" }, "in Marina", true],
  [{ property_type: "studio" }, "a studio", true],
  [{ property_type: "villa" }, "and another villa", true],
  [{}, "Open a second purchase mandate", true],
  [{}, "I also want to buy a villa there", true],
])("after a villa in JVC, %j is another wish or the same: %s", (now, text, isOther) => {
  expect(isOtherWish({ areas: ["JVC"], property_type: "villa", budget_max: 5e6 }, now, text)).toBe(isOther);
});

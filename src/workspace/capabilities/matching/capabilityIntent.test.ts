import { expect, test } from "vitest";
import { filtersIn, parseDeterministicPanelIntent } from "./capabilityIntent";

const OPENINGS = [
  "",
  "I'm looking for ",
  "Show me ",
  "Is there ",
  "Could you send me ",
  "My parents need ",
  "My flat is too small, we want ",
  "Our lease ends in May and we need ",
  "We live in JBR. Let’s look at ",
];
const HOMES = [
  ["a villa", { property_type: "villa" }],
  ["2 bed flats", { property_type: "apartment", bedrooms: 2 }],
  ["a small office", { property_type: "office" }],
  ["a family home with 4 bedrooms", { bedrooms: 4 }],
] as const;
const PLACES = [
  ["", {}],
  [" in Dubai Hills", { community: "Dubai Hills" }],
  [" in the Marina", { community: "Dubai Marina" }],
] as const;
const ENDINGS = [
  ["", {}],
  [" under 2m", { max_price_aed: 2_000_000 }],
  [", my budget is 3 million", { max_price_aed: 3_000_000 }],
  [" for 3 million", { max_price_aed: 3_000_000 }],
  [". I can't spend more than 2m", { max_price_aed: 2_000_000 }],
  [" but not on the ground floor", {}],
  [" that isn't too loud, near my office", {}],
  [" because our flat is too small", {}],
] as const;

test.each(OPENINGS)("ordinary searches that begin with %j narrow the listings", (opening) => {
  for (const [home, kind] of HOMES) {
    for (const [place, where] of PLACES) {
      for (const [ending, limit] of ENDINGS) {
        const { location, ...filters } = filtersIn(opening + home + place + ending).filters ?? {};
        expect(filters, opening + home + place + ending).toEqual({ ...kind, ...where, ...limit });
      }
    }
  }
});

test.each([
  ["Heron Tower 1204", "Heron Tower 1204"],
  ["named DH-204", "DH-204"],
  ["Marina Gate 2", "Marina Gate 2"],
  ["in Dubai Marina", undefined],
  ["2-bedroom apartment, Saffron Quay", "2-bedroom apartment, Saffron Quay"],
  ["برج خليفة", "برج خليفة"],
  ["Bussiness Bay", undefined],
  ["the Palm", undefined],
  ["Dubai Hills villas", undefined],
  ["2 bedrooms in JVC", undefined],
  ["photos", undefined],
  ["under 2 million", undefined],
  ["prices in JVC", undefined],
])("“Show me property %s” looks up %j", (what, name) => {
  expect(parseDeterministicPanelIntent(`Show me property ${what}`, "client")?.entityQuery).toBe(name);
});

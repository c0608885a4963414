/*
 * Checks how sentences are read for listing filters and for the names of homes. Searches are put
 * together from interchangeable parts, so that a word in one part can't quietly change what
 * another yields. Names are then tested by how sure the reading is, and last come the fixed
 * phrases that need no guess.
 */
import { expect, test } from "vitest";
import { filtersIn, homeByName, parseDeterministicPanelIntent } from "./capabilityIntent";

/**
 * None of these may add a filter: "My flat" is not the type wanted, nor JBR the place.
 */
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
/**
 * Only amounts count here. "near my office" and "our flat" must not set a property type.
 */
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
      // Each opening meets 4 × 3 × 8 = 96 sentences. "2 bed flats in the Marina for 3 million"
      // must give apartment, 2 bedrooms, Dubai Marina and 3,000,000.
      for (const [ending, limit] of ENDINGS) {
        // `location` is left out of the comparison.
        const { location, ...filters } = filtersIn(opening + home + place + ending).filters ?? {};
        expect(filters, opening + home + place + ending).toEqual({ ...kind, ...where, ...limit });
      }
    }
  }
});

test.each([
  ["Heron Tower 1204", "names"],
  ["named DH-204", "names"],
  ["Marina Gate 2", "names"],
  ["2-bedroom apartment, Saffron Quay", "names"],
  ["برج خليفة", "names"],
  ["marina gate 2", "may name"],
  ["less than 2 million", "may name"],
  ["Heron Tower under 2 million", "may name"],
  ["AED 2 million", "may name"],
  ["Aed 2 Million", "may name"],
  ["1,200 Sqft", "may name"],
  ["Q4 2027", "may name"],
  ["VAT", "may name"],
  ["in Dubai Marina", "never names"],
  ["Bussiness Bay", "never names"],
  ["the Palm", "never names"],
  ["Dubai Hills villas", "never names"],
  ["2 bedrooms in JVC", "never names"],
  ["2BR", "never names"],
])("“Show me property %s” %s a home", (what, names) => {
  const home = homeByName(`Show me property ${what}`, "client");
  expect(home?.entityQuery ? (home.isGuess ? "may name" : "names") : "never names").toBe(names);
  // With every word capitalised, capitals no longer mark a name, so the reading may be a guess or
  // nothing, but never certain.
  expect(homeByName(`Show Me Property ${what}`, "client")?.isGuess).not.toBe(false);
});

// Codes count in either case and keep their spelling; plain words need capitals, and even then
// "Options" is no name.
test.each([
  ["open property INV-2211", "INV-2211"],
  ["Open Property inv-2211", "inv-2211"],
  ["open listing dh-204", "dh-204"],
  ["show me unit Heron Tower", "Heron Tower"],
  ["open property heron tower", undefined],
  ["open property Options", undefined],
  ["open property in JVC", undefined],
])("%j is a fixed phrase for the home %j", (text, name) => {
  expect(parseDeterministicPanelIntent(text, "staff")?.entityQuery).toBe(name);
});

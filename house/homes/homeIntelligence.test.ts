/*
 * Checks that the intelligence made for a home still says the same once the page's own readers
 * have parsed it. The homes are the House's opening listings, sent through JSON first, so fields
 * without a value are gone as they would be on the page.
 */
import { expect, test } from "vitest";
import { locationOf, valuationOf, yieldOf } from "../../src/listings/intel/institutionalIntel";
import { asList, asNumber, asRecord } from "../../src/session/requests/replyFields";
import { intelligenceOf } from "./homeIntelligence";
import { type Listing, openingListings } from "./openingListings";

/**
 * Every seventh home keeps the run short while still reaching many communities.
 */
const some = openingListings().filter((_, index) => index % 7 === 0);

/** As it reaches the page. */
const known = (home: Listing) => asRecord(JSON.parse(JSON.stringify(intelligenceOf(home))));

test("a home is valued by like sales of the last year, and not at all where they are too few", () => {
  const seen = new Set<string>();
  for (const home of some) {
    const { given, ...valuation } = valuationOf(known(home));
    const sales = asList(given.qualifying_comps).map(asRecord);
    seen.add(valuation.valuation_status);
    // Three is the least evidence that a valuation needs. The ref stands on both sides so that a
    // failure names the home.
    if (sales.length < 3) {
      expect([home.ref, valuation]).toEqual([home.ref, expect.objectContaining({ estimated_value_aed: undefined })]);
      expect(valuation.insufficient_evidence_reason).toBeTruthy();
      continue;
    }
    const [value = 0, low = 0, high = 0] = [
      valuation.estimated_value_aed,
      valuation.confidence_low_aed,
      valuation.confidence_high_aed,
    ];
    expect([home.ref, low <= value && value <= high]).toEqual([home.ref, true]);
    // 25% is the wider tolerance, used for the whole community. A missing difference counts as 99
    // and fails.
    expect(sales.every(({ size_diff_pct }) => Math.abs(asNumber(size_diff_pct) ?? 99) <= 25)).toBe(true);
  }
  // Both outcomes must have turned up, or one branch above would have gone untested.
  expect(seen).toEqual(new Set(["model_estimate", "insufficient_evidence"]));
});

test("a home's forecast reckons with the rent that its evidence names", () => {
  const told = some.flatMap((home) => {
    const intel = known(home);
    const { gross_yield_pct } = yieldOf(intel);
    const { gross_pct } = asRecord(asRecord(intel.forecast).yield);
    return gross_yield_pct === undefined || gross_pct === undefined ? [] : [[home.ref, gross_yield_pct, gross_pct]];
  });
  // Without this, an empty list would pass the comparison below.
  expect(told.length).toBeGreaterThan(10);
  expect(told.filter(([, evidence, forecast]) => evidence !== forecast)).toEqual([]);
});

const find = (type: Listing["unit_type"], emirate = "Dubai") => {
  const home = openingListings().find((each) => each.unit_type === type && each.emirate === emirate);
  if (!home) throw new Error(`No ${type} in ${emirate}`);
  return home;
};

// The first listing of each kind stands for it, so the order of the opening listings decides which
// home is tested.
test.each([
  ["Apartment", "Dubai", "model_estimate", "verified_rental_comps"],
  ["Apartment", "Abu Dhabi", "insufficient_evidence", "insufficient_evidence"],
  ["Retail unit", "Dubai", "insufficient_evidence", "seller_disclosed_tenancy"],
  ["Plot", "Dubai", "insufficient_evidence", "insufficient_evidence"],
] as const)("of the first %s in %s it says what its evidence allows", (type, emirate, worth, income) => {
  const intel = known(find(type, emirate));
  expect([valuationOf(intel).valuation_status, yieldOf(intel).status]).toEqual([worth, income]);
  expect(asRecord(intel.forecast).insufficient ?? false).toBe(worth === "insufficient_evidence");
  expect(asList(locationOf(intel).given.schools).length).toBeGreaterThan(0);
});

/*
 * Checks which cards the evidence of a property yields and the words on them. The cards are
 * flattened to a plain list of texts, so the tests compare what a reader would see, in order. They
 * cover missing evidence, older and newer names for the same facts, and zeros that must count as
 * figures.
 */
import { expect, test } from "vitest";
import type { AreaUnit } from "../../ui/formats/areaPrices";
import { assetCards, constructionOf, type EvidenceCard, marketCards } from "./intelligenceCards";

/**
 * Order is badge, then each value with its sub-line, then the note. Absent parts leave no gap, so
 * positions shift with what is shown.
 */
const told = (cards: EvidenceCard[]) =>
  cards.flatMap(({ badge, figures, note }) => [
    ...(badge ? [badge.label] : []),
    ...figures.flatMap(({ value, sub }) => [value, ...(sub ? [sub] : [])]),
    ...(note ? [note] : []),
  ]);
const asset = (intel: object, unit: AreaUnit = "sqft") => told(assetCards({ ...intel }, unit));

test("without evidence there is one card, and no figure in it", () => {
  // These five texts come first for any property without valuation or rental evidence, which is
  // why later tests slice from 5.
  expect(asset({})).toEqual([
    "Insufficient Comps (0/3)",
    "Insufficient Rental Evidence",
    "Awaiting verified Ejari comps",
    "3% / 5% / 7% p.a. Scenarios",
    "Illustrative sensitivity scenarios (not a forecast)",
  ]);
  // A name alone says nothing of the market, so it makes no card.
  expect(marketCards({ building_intelligence: { building_name: "A" } })).toEqual([]);
  expect(constructionOf({})).toBeNull();
});

test("the House's value and yield show once it vouches for them, from the newer names first", () => {
  const valuation = { estimated_value_aed: 9e6, weighted_psf_aed: 1500, qualifying_comps_count: 2 };
  // Without a vouching status the value is held back, yet the comparable price shows: 1500 per
  // square foot is about 16,146 per square metre.
  expect(asset({ valuation }, "sqm").slice(0, 2)).toEqual(["Insufficient Comps (2/3)", "Comp PSM: AED 16,146/m²"]);
  // The two valuations differ only slightly in price, so 1,500.25 proves which was read. The empty
  // yield_analysis mustn't hide rental_roi, and a gross yield of 0 must print as 0%.
  const intel = {
    valuation,
    valuation_and_sales: { ...valuation, valuation_status: "model_estimate", weighted_psf_aed: 1500.25 },
    yield_analysis: {},
    rental_roi: {
      status: "verified_rental_comps",
      gross_yield_pct: 0,
      net_yield_pct: 4,
      estimated_annual_rent_aed: 1e5,
    },
    forecast: { headline: "Steady" },
  };
  expect(asset(intel)).toEqual([
    ...["AED 9,000,000", "Comp PSF: AED 1,500.25/sqft", "0% Gross · 4% Net", "Est. Rent: AED 100,000/yr"],
    ...["3% / 5% / 7% p.a. Scenarios", "Steady"],
  ]);
});

test("shops and land say what is known of them, and fixed words for the rest", () => {
  expect(asset({ commercial_intelligence: { fitout_type: "Shell", renewal_share_pct: 60 } }).slice(5)).toEqual([
    ...["Mainland DED / Freezone Dual", "Shell", "60% Renewal Retention"],
  ]);
  // The tier's underscore becomes a space in capitals; the unknown facts get fixed words.
  const land = { status: "x", entitlement_tier: "verified_entitlement", far: 2, feasibility_note: "Corner" };
  expect(asset({ land_assessment: land }).slice(5)).toEqual([
    ...["VERIFIED ENTITLEMENT", "Unverified", "2", "Pending Affection Plan", "Corner"],
  ]);
  // Five texts are the base card alone, so land marked not applicable adds nothing.
  expect(asset({ land_intelligence: { ...land, status: "not_applicable" } })).toHaveLength(5);
});

test("the building's market and the case for investing show only what there is", () => {
  // The missing third scenario prints as a dash and the missing building count as 0.
  const intel = {
    building_intelligence: { building_name: "A", liquidity_tier: "very_high", community_tx_count: 9 },
    mixed_use_intelligence: { components: ["Shops", "Offices"] },
    investment_intelligence: { yield_scenarios: { bear_gross_pct: 4, base_gross_pct: 5 }, rent_reversion_pct: 3 },
  };
  expect(told(marketCards(intel))).toEqual([
    ...["VERY HIGH", "9 Community · 0 Building", "Shops + Offices"],
    ...["UNVERIFIED", "4% / 5% / —%", "+3% vs Passing Rent"],
  ]);
  // Only a rise gets a plus sign; zero has none and a fall brings its own minus.
  const reversions = [0, -2].map((rent_reversion_pct) =>
    told(marketCards({ investment_intelligence: { pricing_position: "fair", rent_reversion_pct } })).at(-1),
  );
  expect(reversions).toEqual(["0% vs Passing Rent", "-2% vs Passing Rent"]);
});

test("a building that has barely begun has its progress too", () => {
  // Zero percent is progress, unlike the empty evidence above that gives null, so a plain
  // truthiness check would lose this building.
  expect(constructionOf({ construction_intelligence: { percent_completed: 0, delivery_risk: "low_risk" } })).toEqual({
    ...{ percent: 0, handover: "Current Quarter", escrow: "", risk: "LOW RISK", isLowRisk: true },
  });
});

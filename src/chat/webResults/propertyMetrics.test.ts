import { describe, expect, test } from "vitest";
import { computePropertyMetrics } from "./propertyMetrics";
import { fieldPriceLabel, listingFactChips } from "./webFields";

const field = (value: unknown, more = {}) => ({ value, rung: "stated", ...more });

/** The texts of a listing's metrics, in the order they are shown. */
function shown(card: unknown) {
  const metrics = computePropertyMetrics(card);
  return [metrics.priceDisplay, metrics.areaDisplay, metrics.pricePerSqftDisplay, metrics.pricePerSqmDisplay];
}

describe("prices", () => {
  test.each([
    ["AED 1.2m", "AED 1,200,000"],
    ["usd 850k", "USD 850,000"],
    ["From 2.5 Million", "AED 2,500,000"],
    ["3 beds, AED 900k", "AED 900,000"],
    ["1,750,000.60", "AED 1,750,001"],
    ["AED 1.2m – 1.5m", null],
    ["2 to 3 million", null],
    ["AED 900,000 - USD 1,000,000", null],
    ["Price on application", null],
    ["0", null],
  ])("%s is read as %s", (price, expected) => {
    expect(shown({ price })[0]).toBe(expected);
  });

  test.each([
    [{ fields: { price: field(2_000_000, { currency: "EUR" }) }, currency: "USD", price: 5 }, "EUR 2,000,000"],
    [{ fields: { price: field(2_000_000, { currency: "eur" }) }, currency: "USD" }, "USD 2,000,000"],
    [{ fields: { price: { value: 2_000_000 } }, price_amount: 7 }, "AED 7"],
    [{ price_amount: 0, currency: "USD", price: "GBP 300k" }, "GBP 300,000"],
    [{ price_aed: 3_700_000, currency: "USD", price: "USD 1m" }, "AED 3,700,000"],
    [{ price: 120_000, purpose: "rent" }, "AED 120,000 / yr"],
    [{ price: "AED 10,000 / mo", purpose: "rent" }, "AED 10,000 / mo"],
    [{ price: 10_000, price_note: "per month, yearly contract" }, "AED 10,000 / mo"],
    [{ price: "AED 2,400/wk" }, "AED 2,400 / wk"],
    [{ price: "AED 900/night" }, "AED 900 / night"],
    [{ fields: { price: field(95_000, { period: "p.a." }) } }, "AED 95,000 / yr"],
    [{ price: 2_000_000, listing_type: "Leasehold, 30 days to transfer" }, "AED 2,000,000"],
  ])("%j costs %s", (card, expected) => {
    expect(shown(card)[0]).toBe(expected);
  });
});

describe("areas", () => {
  test.each([
    [{ area: "1,200 sq ft" }, "1,200 sq ft (111.48 m²)"],
    [{ area: "110 sqm" }, "1,184 sq ft (110 m²)"],
    [{ area: "110 m²" }, "1,184 sq ft (110 m²)"],
    [{ size_sqm: "110 m²" }, "1,184 sq ft (110 m²)"],
    [{ area: "111 sq. m (1,195 sq ft)" }, "1,195 sq ft (111 m²)"],
    [{ area: "1,195 sqft (111 m2)" }, "1,195 sq ft (111.02 m²)"],
    [{ sqft: 1000, fields: { size_sqm: field(95) } }, "1,000 sq ft (95 m²)"],
    [{ size_sqft: "", area: 1000 }, "1,000 sq ft (92.9 m²)"],
    [{ area: "Marina" }, null],
  ])("%j measures %s", (card, expected) => {
    expect(shown(card)[1]).toBe(expected);
  });
});

test.each([
  [{ price: 2_000_000, fields: { size_sqft: field(1000) } }, "AED 2,000 / sq ft", "AED 21,528 / m²"],
  [{ price: 2_000_000, fields: { size_sqm: field(100) } }, "AED 1,858 / sq ft", "AED 20,000 / m²"],
  [{ price: 100_000, sqft: 1000, sqm: 50, purpose: "rent" }, "AED 100 / sq ft / yr", "AED 1,076 / m² / yr"],
  [{ price_per_sqft: 1500 }, "AED 1,500 / sq ft", "AED 16,146 / m²"],
  [{ price: 2_000_000, price_per_sqm: 16_146 }, "AED 1,500 / sq ft", "AED 16,146 / m²"],
  ["no card", null, null],
])("%j costs %s and %s", (card, perSqft, perSqm) => {
  expect(shown(card).slice(2)).toEqual([perSqft, perSqm]);
});

test("a listing's facts are told in a word or two, unless nobody says where they come from", () => {
  const fields = {
    beds: field(0),
    baths: field(2),
    size_sqft: field(1234.5),
    unit_type: field("PENTHOUSE"),
    price: field(1_234_567, { currency: "AED" }),
  };
  expect(listingFactChips(fields)).toEqual([
    ["beds", "Studio"],
    ["baths", "2 bath"],
    ["size", "1,235 sq ft"],
    ["type", "Penthouse"],
  ]);
  expect(listingFactChips({ beds: { value: 3 }, baths: field("2"), unit_type: field("") })).toEqual([]);
  expect(fieldPriceLabel(fields)).toBe("AED 1,234,567");
  expect(fieldPriceLabel({ price: field(900, { currency: "dirham" }) })).toBe("900");
  expect(fieldPriceLabel({ price: field("900") })).toBeNull();
});

// The time limit of a test is far above what this takes, and far below what looking for a unit at every digit would.
test("an endless price is read at once", { timeout: 5_000 }, () => {
  expect(computePropertyMetrics({ price: "1,".repeat(100_000) })).toBeDefined();
});

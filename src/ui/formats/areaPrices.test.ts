/*
 * Checks prices per area and sizes in both units, including input that is empty, zero, negative or
 * no number, which gives "".
 */
import { expect, test } from "vitest";
import { formatDualArea, formatPerSqmPrice, formatPsfPrice } from "./areaPrices";

// In the second row the size of 0 gives way to the metres: 100 m² are about 1,076 sq.ft, and
// 8,000,000 / 1,076.39 rounds to 7,432.
test.each([
  [8_000_000, 4000, undefined, "AED 2,000 / sqft", "AED 21,528 / m²"],
  ["8000000", 0, 100, "AED 7,432 / sqft", "AED 80,000 / m²"],
  [8_000_000, undefined, undefined, "", ""],
  [0, 4000, 100, "", ""],
  ["on request", 4000, 100, "", ""],
])("%s for %s sq.ft or %s m²", (price, sqft, sqm, perFoot, perMetre) => {
  expect([formatPsfPrice(price, sqft, sqm), formatPerSqmPrice(price, sqft, sqm)]).toEqual([perFoot, perMetre]);
});

test("a size is told in both units, the chosen one first", () => {
  expect(formatDualArea(1250.4, "sqft")).toBe("1,250 sq.ft (116 m²)");
  expect(formatDualArea("1250.4", "sqm")).toBe("116 m² (1,250 sq.ft)");
  expect([null, "", "big", 0, -4].map((size) => formatDualArea(size, "sqft")).join("")).toBe("");
});

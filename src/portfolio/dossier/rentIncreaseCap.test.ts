/*
 * Checks which increase each gap to the market allows, the amounts that follow, and that a zero
 * figure gives no result.
 */
import { expect, test } from "vitest";
import { computeRentIncreaseCap } from "./rentIncreaseCap";

// Gaps of exactly 40, 30, 20 and 10 per cent belong to the lower tier.
test.each([
  [60_000, 100_000, 15],
  [59_999, 100_000, 20],
  [70_000, 100_000, 10],
  [80_000, 100_000, 5],
  [89_500, 100_000, 5],
  [90_000, 100_000, 0],
  [120_000, 100_000, 0],
])("a rent of %d where the market pays %d may rise by %d%%", (current, benchmark, allowed) => {
  expect(computeRentIncreaseCap(current, benchmark)?.allowableIncreasePct).toBe(allowed);
});

test("what may be asked for follows from the rent; without either figure nothing does", () => {
  // The gap is about 16.7 per cent, so 5 per cent is allowed: 33,333 × 1.05 = 34,999.65.
  const cap = computeRentIncreaseCap(33_333, 40_000);
  expect(cap?.maxNewRent).toBeCloseTo(34_999.65);
  expect(cap?.rentDelta).toBeCloseTo(1666.65);
  expect(computeRentIncreaseCap(0, 40_000)).toBeUndefined();
  expect(computeRentIncreaseCap(40_000, 0)).toBeUndefined();
});

import { expect, test } from "vitest";
import { parseAedToMinor } from "./moneyText";

test.each([
  ["1,250,000", 125_000_000],
  [" 99.995", 10_000],
  ["12 thousand", 1200],
  ["-3", -300],
  ["AED 500", 0],
  [null, 0],
])("%j comes to %i fils", (typed, fils) => {
  expect(parseAedToMinor(typed)).toBe(fils);
});

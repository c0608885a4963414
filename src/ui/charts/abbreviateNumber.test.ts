import { expect, test } from "vitest";
import { abbreviateNumber } from "./abbreviateNumber";

test.each([
  [1_500_000_000, "1.5B"],
  // Just below a threshold a figure rounds up within its own band.
  [999_999_999, "1000M"],
  [2_000_000, "2M"],
  [1_234_567, "1.23M"],
  [-2_500_000, "-2.5M"],
  [999_999, "1000K"],
  [12_345, "12.3K"],
  [10_000, "10K"],
  [9_999.5, "9,999.5"],
  [1_234.567, "1,234.57"],
  [0, "0"],
  ["5000", "—"],
  [Number.NaN, "—"],
  [null, "—"],
])("%s reads %s", (value, text) => {
  expect(abbreviateNumber(value)).toBe(text);
});

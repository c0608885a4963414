import { expect, test } from "vitest";
import { writtenFigure } from "./writtenAmounts";

test.each([
  ["3.2 million", 3_200_000],
  ["AED 8.1m", 8_100_000],
  ["Dhs. 900k", 900_000],
  ["AED3,200,000.00", 3_200_000],
  ["3.200.000,50", 3_200_000.5],
  ["3 200 000", 3_200_000],
  ["12,34,567", 1_234_567],
  ["8,1 million", 8_100_000],
  ["1.5 crore", 15_000_000],
  ["80 lakhs", 8_000_000],
  ["8.1", 8.1],
  ["1.005", 1.01],
  ["-1", undefined],
  ["$3m", undefined],
  ["3 or 4 million", undefined],
  ["3,20,0", undefined],
  ["9".repeat(20), undefined],
  ["", undefined],
])("%j is the amount %j", (text, amount) => {
  expect(writtenFigure(text, 2)).toBe(amount);
});

test("the device's own sign decides where a figure reads both ways", () => {
  expect(["3.200", "3,200"].map((text) => writtenFigure(text, 2, ","))).toEqual([3200, 3.2]);
  expect(["3.200", "3,200"].map((text) => writtenFigure(text, 2, "."))).toEqual([3.2, 3200]);
});

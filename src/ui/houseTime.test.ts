import { expect, test } from "vitest";
import { formatDubaiDate } from "./houseTime";

test.each([
  ["2026-07-04T22:30:00Z", "05 Jul 2026"],
  [Date.UTC(2026, 8, 9), "09 Sep 2026"],
  ["to be agreed with the seller", "to be agre"],
  ["", ""],
  [null, ""],
])("the House writes %j as %j", (value, expected) => {
  expect(formatDubaiDate(value)).toBe(expected);
});

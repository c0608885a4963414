import { expect, test } from "vitest";
import { formatDubaiDate, formatMonth } from "./houseTime";

test.each([
  ["2026-07-04T22:30:00Z", "05 Jul 2026"],
  [Date.UTC(2026, 8, 9), "09 Sep 2026"],
  ["to be agreed with the seller", "to be agre"],
  ["", ""],
  [null, ""],
])("the House writes %j as %j", (value, expected) => {
  expect(formatDubaiDate(value)).toBe(expected);
});

test("a register's month reads as a person writes it, and any other label stands", () => {
  expect(["2026-09", "2025-12", "2026-13", "Dubai Marina"].map(formatMonth)).toEqual([
    "Sep 2026",
    "Dec 2025",
    "2026-13",
    "Dubai Marina",
  ]);
});

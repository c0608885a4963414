/*
 * Runs one set of rows through applyTableFilter with `budget` as the bounded column, and compares
 * the refs that are left, in order.
 */
import { expect, test } from "vitest";
import { applyTableFilter, type TableFilter } from "./tableFilter";

/**
 * Number reads "" as 0, so M-4 passes a maximum; "8,000,000" and a missing budget give NaN and
 * fail any bound.
 */
const rows = [
  { ref: "M-1", brief: "Villa in Dubai Hills", budget: 8_000_000, beds: 4, state: "REOPENED" },
  { ref: "M-2", brief: "Flat", budget: "2000000", beds: "2", state: "closed" },
  { ref: "M-3", brief: "Office", budget: "8,000,000", status: "open" },
  { ref: "M-4", brief: "Plot", budget: "" },
  { ref: "M-5", brief: "Flat in Dubai", note: { words: "open" } },
];

test.each<[TableFilter, string[]]>([
  [{ q: "DUBAI" }, ["M-1", "M-5"]],
  [{ q: "8" }, ["M-3"]],
  [{ min: 1_000_000 }, ["M-1", "M-2"]],
  [{ max: "3000000" }, ["M-2", "M-4"]],
  [{ max: "any" }, ["M-1", "M-2", "M-4"]],
  [{ beds: 2 }, ["M-2"]],
  [{ status: "open" }, ["M-1", "M-3"]],
  [{ q: "", min: null, status: "" }, ["M-1", "M-2", "M-3", "M-4", "M-5"]],
])("%j keeps %j", (filter, kept) => {
  expect(applyTableFilter(rows, filter, "budget").map(({ ref }) => ref)).toEqual(kept);
});

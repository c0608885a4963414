/*
 * Checks in a browser that the comparison table gives each known home its own column and the right
 * text per row, and that its buttons hand back the reference of their own column. The first render
 * covers order, an unknown reference and empty values; the second covers the case where nothing is
 * left to compare.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { readListings } from "../listingRecord";
import { ListingComparisonMatrix } from "./ListingComparisonMatrix";

/**
 * B has a size of 0, so its size and its price per square foot must both read "—" although it has
 * a price.
 */
const seen = new Map(
  readListings([
    { ref: "A", building: "Frond", unit_no: 14, unit_type: "Villa", beds: 5, size_sqft: 8400, price: 38_500_000 },
    { ref: "B", title: "Crescent", size_sqft: 0, price: 5, handover: "2027-12-01" },
  ]).map((listing) => [listing.ref, listing]),
);

test("compares the homes in the member's order, without those that aren't known yet", async () => {
  const calls = { onRemove: vi.fn(), onClear: vi.fn(), onOpenRef: vi.fn() };
  const view = await render(<ListingComparisonMatrix rows={seen} compareRefs={["B", "C", "A"]} {...calls} />);
  await expect.element(page.getByText("SIDE-BY-SIDE PROPERTY COMPARISON MATRIX (2)")).toBeVisible();
  const cells = page
    .getByRole("row")
    .elements()
    .map((row) => [...row.children].map((cell) => cell.textContent));
  // A's price per square foot is 38,500,000 / 8,400 = 4,583.3, shown as 4,583. C has no record, so
  // it gets no column.
  expect(cells).toEqual([
    ["Specification", "Crescent", "Frond"],
    ["Reference", "B", "A"],
    ["Community", "—", "—"],
    ["Building / Project", "—", "Frond"],
    ["Unit & Type", "—", "14 · Villa"],
    ["Bedrooms", "—", "5 BR"],
    ["Size (Sqft)", "—", "8,400 sqft"],
    ["Ask Price", "AED 5", "AED 38,500,000"],
    ["Price / Sqft", "—", "AED 4,583/sqft"],
    ["Tenure", "—", "—"],
    ["Handover", "Q4 2027", "—"],
    ["Payment Plan", "—", "—"],
    ["Direct Action", "Open Full Listing", "Open Full Listing"],
  ]);
  await page.getByRole("button", { name: "Remove Frond from comparison" }).click();
  await page.getByRole("button", { name: "Open Full Listing" }).first().click();
  expect([calls.onRemove.mock.calls, calls.onOpenRef.mock.calls]).toEqual([[["A"]], [["B"]]]);
  // C alone leaves no home to compare, so the component renders nothing.
  await view.rerender(<ListingComparisonMatrix rows={seen} compareRefs={["C"]} {...calls} />);
  expect(page.getByRole("table").elements()).toEqual([]);
});

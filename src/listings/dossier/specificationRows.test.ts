/*
 * Checks the rows from raw reply fields onward: rowsOf adds a reference, passes the fields through
 * readListing and keeps label and value in order. The expected lists therefore depend on both the
 * reader and specificationRows.
 */
import { expect, test } from "vitest";
import { readListing } from "../listingRecord";
import { specificationRows } from "./specificationRows";

const rowsOf = (given: object) => {
  const listing = readListing({ ref: "ZQ-1", ...given });
  return listing ? specificationRows(listing).map(({ label, value }) => [label, value]) : [];
};

test("only what is known of a home has a row, and no figure is made up", () => {
  // A size of 0 yields neither a size nor a price per sqft, and empty availability still reads
  // "Available".
  expect(rowsOf({ size_sqft: 0, price: 5, availability: "", title: "Marina Gate", unit_no: 101 })).toEqual([
    ["Reference", "ZQ-1"],
    ["Price", "AED 5"],
    ["Availability", "Available"],
  ]);
  // Zero beds is a known fact and keeps its row. The rate is 2,469,000 / 1,234.5 = 2,000.
  expect(
    rowsOf({
      property_type: "Villa",
      fitout_condition: "Shell",
      beds: 0,
      size_sqft: 1234.5,
      price: 2_469_000,
      handover: "2027-11-30",
      institutional_intel: { advertising_permit_no: "7118" },
      availability: "Reserved",
    }),
  ).toEqual([
    ["Reference", "ZQ-1"],
    ["Type", "Villa"],
    ["Layout / Fit-out", "Shell"],
    ["Beds", 0],
    ["Size", "1,234.5 sqft"],
    ["Price / Sqft", "AED 2,000/sqft"],
    ["Price", "AED 2,469,000"],
    ["Handover", "Q4 2027"],
    ["Permit", "7118"],
    ["Availability", "Reserved"],
  ]);
});

/*
 * Reads each lease through `readManagedProperty` first, so `nextRentText` gets a missing expiry or
 * a missing lease just as the reader leaves it in a real record.
 */
import { expect, test } from "vitest";
import { readManagedProperty } from "./managedPropertyRecords";
import { nextRentText } from "./propertyFigures";

const next = { annual_rent_aed: 195_000, lease_start: "2027-08-16", lease_expiry: "2029-08-15" };

test.each([
  [next, ", then AED 195,000 from 2027-08-16 to 2029-08-15"],
  [{ ...next, lease_expiry: undefined }, ", then AED 195,000 from 2027-08-16"],
  [undefined, ""],
])("the lease %j follows today's rent as “%s”", (next_lease, text) => {
  expect(nextRentText(readManagedProperty({ id: "cprop-1", next_lease }).next_lease)).toBe(text);
});

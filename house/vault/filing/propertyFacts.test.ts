import { expect, test } from "vitest";
import { readPropertyFacts } from "./propertyFacts";

test.each([
  ["Unit No: 14\nBedrooms: 5", { unit_no: "14", beds: 5 }],
  ["Unit No: 14 Bedrooms: 5 Area 118.45 sqm", { unit_no: "14", beds: 5, size_sqft: 1275 }],
  ["Unit No: 14 / Bedrooms: 5", { unit_no: "14", beds: 5 }],
  ["Unit: Villa 12-B\nBedroom(s): 3", { unit_no: "Villa 12-B", beds: 3 }],
  ["A 4-bedroom villa; property: freehold", { beds: 4 }],
  ["A studio by the sea", { beds: 0 }],
  ["We met in room 12.\nBed and breakfast.", {}],
])("%j states only its own facts", (words, facts) => {
  expect(readPropertyFacts(words)).toEqual(facts);
});

// The time limit of a test is far above what this takes, and far below what looking for a unit at every digit would.
test("a long row of figures is read at once", { timeout: 5_000 }, () => {
  expect(readPropertyFacts("1,".repeat(100_000))).toEqual({});
});

/*
 * Checks how a typed home becomes the body that is sent, and how facts read from a document become
 * form fields. Each case of the table names only the fields that it changes and the part of the
 * body that it is about.
 */
import { expect, test } from "vitest";
import { factsRead, NEW_PROPERTY, type PropertyEntry, propertyBody } from "./propertyForm";

/**
 * Starts from the blank form, so its defaults apply as well: completed, tenanted and without a
 * loan.
 */
const bodyOf = (typed: Partial<PropertyEntry>) => propertyBody({ ...NEW_PROPERTY, ...typed });

test.each<[string, Partial<PropertyEntry>, object]>([
  [
    "without a title, building and unit name it",
    { title: "  ", project_name: " Il Primo ", unit_number: "3402" },
    { title: "Il Primo 3402" },
  ],
  [
    "without a valuation, it is worth its price",
    { acquisition_price_aed: "900000" },
    { current_valuation_aed: 900_000 },
  ],
  [
    "a loan that was unticked isn't sent",
    { debt_outstanding_aed: "100", lender_name: "First Dune Bank" },
    { financing: { mortgaged: false, debt_outstanding_aed: 0, interest_rate_pct: 0 } },
  ],
  [
    "an empty home has no lease",
    { occupancy_status: "vacant", annual_rent_aed: "100" },
    { occupancy_status: "vacant", lease_info: undefined },
  ],
  [
    "a plot has neither tenant nor developer",
    { category: "land", developer_name: "Lantern" },
    { occupancy_status: undefined, developer_name: undefined, construction_progress_pct: undefined },
  ],
  [
    "how far a home is built isn't sent as 0 where nobody says it",
    { category: "off_plan", construction_progress_pct: "" },
    { construction_progress_pct: undefined },
  ],
])("%s", (_name, typed, expected) => {
  // toMatchObject would want a key to exist even where undefined is expected, but propertyBody
  // leaves whole blocks out. Those keys are checked on their own below.
  expect(bodyOf(typed)).toMatchObject(
    Object.fromEntries(Object.entries(expected).filter(([, value]) => value !== undefined)),
  );
  for (const [name, value] of Object.entries(expected))
    if (value === undefined) expect(bodyOf(typed)[name]).toBeUndefined();
});

test("a document fills what it says, and leaves the rest as it was typed", () => {
  // The empty title and the 0 bedrooms count as not said and are dropped, while the number 1240
  // becomes the text that a field holds.
  expect(
    factsRead({ title: "", building_name: "Heron Tower", community: "Business Bay", bedrooms: 0, size_sqft: 1240 }),
  ).toEqual({ project_name: "Heron Tower", area: "Business Bay", size_sqft: "1240" });
});

/*
 * Checks the radius worked out from the map's bounds, and which words a category search sends.
 */
import { expect, test } from "vitest";
import { buildAreaPlacesRequest, placeSearchRadius } from "./placeSearch";

const box = (north: number, south: number, east: number, west: number) => ({ north, south, east, west });

// For 0.05° each way, 5566 m high and about 5043 m wide give half a diagonal of 3756 m. Larger and
// smaller boxes meet the limits; one without size gets the usual radius.
test.each([
  [box(25.05, 25, 55.05, 55), 3756],
  [box(25.4, 25, 55.4, 55), 15_000],
  [box(25, 25, 55, 55), 3000],
  [box(25.001, 25, 55.001, 55), 800],
  [undefined, 3000],
])("the search reaches as far as the map on screen: %j", (bounds, radius) => {
  expect(placeSearchRadius(bounds)).toBe(radius);
});

test("a category means its own words until the member has typed theirs", () => {
  const asked = { initialPlaceQuery: "hospitals near the Marina", areaCategory: "DINING" };
  const query = (pq: string) => buildAreaPlacesRequest({ ...asked, pq }).query;
  expect(query(" Hospitals near the marina")).toBe("fine dining restaurants and cafes");
  expect(query("ramen")).toBe("ramen");
  expect(buildAreaPlacesRequest({ areaCategory: "spas" })).toMatchObject({ query: "notable places", category: "spas" });
});

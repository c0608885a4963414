/*
 * Checks filtering, composition and the entity list against one small book. Its assets go through
 * the real record reader, so fields left out here hold whatever the reader fills in, as they would
 * in use.
 */
import { expect, test } from "vitest";
import { readManagedProperty } from "../../book/managedPropertyRecords";
import { ANY_ASSET, type AssetFilter, compositionOf, entitiesOf, filterAssets } from "./assetFilter";

const asset = (title: string, category: string, more: object = {}) => readManagedProperty({ title, category, ...more });
const BOOK = [
  asset("Opera Court", "completed", { spv_entity: "Haddad" }),
  asset("Marina Reach", "completed", { area: "Dubai Marina" }),
  asset("Creek Lanterns", "off_plan", { spv_entity: "Haddad" }),
  asset("Old Villa", "completed", { archived: true, spv_entity: "Meridian" }),
  asset("Parking", ""),
];

// The blanks matter: " marina" is found inside "Dubai Marina", " opera" isn't, since nothing
// precedes that word in its title, and blanks alone count as no search.
test.each<[Partial<AssetFilter>, string[]]>([
  [{}, ["Opera Court", "Marina Reach", "Creek Lanterns", "Parking"]],
  [{ kind: "completed" }, ["Opera Court", "Marina Reach"]],
  [{ kind: "archived" }, ["Old Villa"]],
  [{ entity: "Haddad", kind: "off_plan" }, ["Creek Lanterns"]],
  [{ search: "MARINA" }, ["Marina Reach"]],
  [{ search: " marina" }, ["Marina Reach"]],
  [{ search: " opera" }, []],
  [{ search: "  " }, ["Opera Court", "Marina Reach", "Creek Lanterns", "Parking"]],
])("%j keeps %j", (filter, titles) => {
  expect(filterAssets(BOOK, { ...ANY_ASSET, ...filter }).map(({ title }) => title)).toEqual(titles);
});

test("the composition leaves archived and unclassed assets out; their companies stay to choose", () => {
  // Three assets count: 2 of 3 gives 67, 1 of 3 gives 33.
  expect(compositionOf(BOOK).map(({ count, share }) => [count, share])).toEqual([
    [2, 67],
    [1, 33],
    [0, 0],
  ]);
  expect(compositionOf([]).map(({ share }) => share)).toEqual([0, 0, 0]);
  expect(entitiesOf(BOOK)).toEqual(["Haddad", "Meridian"]);
});

/*
 * Pins down when isOtherHome takes two descriptions for different homes. The first table compares
 * purchase drafts together with the member's words; the others compare bare records without any
 * text. Where two records are compared in both orders, the answer must not depend on which comes
 * first.
 */
import { expect, test } from "vitest";
import { normalizePurchaseDraft } from "../records/mandateNormalisers";
import { isOtherHome } from "./homeNames";

// The last two rows have an empty draft, so the wording alone must reveal another wish. "A second
// kitchen, also with a garden" has similar words but describes the same villa.
test.each<[now: object, text: string, isOther: boolean]>([
  [{ budget_max: 9_000_000, beds_min: 5 }, "up to 9 million, and 5 bedrooms", false],
  [{ community: "Jumeirah Village Circle", type: "" }, "in JVC", false],
  [{ areas: ["Meydan", "JVC"], property_type: "Villa" }, "a villa in Meydan or JVC", false],
  [{ property_type: "villa" }, "a villa with a second kitchen, also with a garden", false],
  [{ location: "Marina" }, "in Marina", true],
  [{ property_type: "studio" }, "a studio", true],
  [{ property_type: "villa" }, "and another villa", true],
  [{}, "Open a second purchase mandate", true],
  [{}, "I also want to buy a villa there", true],
])("after a villa in JVC, %j is another wish or the same: %s", (now, text, isOther) => {
  // A changed budget isn't another wish: 9 million against the 5 million here still expects false.
  const before = normalizePurchaseDraft({ areas: ["JVC"], property_type: "villa", budget_max: 5e6 });
  expect(isOtherHome({ ...before }, { ...normalizePurchaseDraft(now) }, text)).toBe(isOther);
});

// A community may hold a building's name: "Marina Gate" agrees with the deed through its building,
// though the deed's community is "Dubai Marina".
test.each([
  ["Marina Gate", "Marina Gate 1", false],
  ["Maple", "Maple 2", false],
  ["JVC", "Marina Gate 1", true],
])("a home in %s isn't the one whose deed says %s: %s", (community, building, isOther) => {
  const deed = { community: "Dubai Marina", building };
  expect([isOtherHome({ community }, deed), isOtherHome(deed, { community })]).toEqual([isOther, isOther]);
});

// Labels such as "Flat" and "Unit" don't count, nor does a slight misspelling, but a differing
// number or letter does: 12-A and 12-B are two homes.
test.each<[one: object, other: object, isOther: boolean]>([
  [{ unit_no: "Flat 1204" }, { unit_no: "Unit 1204" }, false],
  [{ unit_no: "Flat 1204" }, { unit_no: "Unit 807" }, true],
  [{ unit_no: "Flat 1204" }, { unit_no: "T2-1204" }, false],
  [{ unit_no: "Villa 12-A" }, { unit_no: "Villa 12-B" }, true],
  [{ building: "Canal Hights" }, { building: "Canal Heights" }, false],
  [{ building: "Burj Vista 1" }, { building: "Burj Vista Tower 1" }, false],
  [{ building: "Burj Vista 1" }, { building: "Burj Vista Tower 2" }, true],
  [{ community: "Dubai Marina" }, { community: "Marsa Dubai" }, false],
])("%j and %j are two homes: %s", (one, other, isOther) => {
  expect([isOtherHome({ ...one }, { ...other }), isOtherHome({ ...other }, { ...one })]).toEqual([isOther, isOther]);
});

// A reference that starts with "PENDING:" contradicts no deed number, so it can't make another
// home.
test.each([
  ["109 / 2023", false],
  ["PENDING:DP-1001", false],
  ["110/2023", true],
])("a home whose deed is on record as %s isn't that of 109/2023: %s", (title_deed_ref, isOther) => {
  expect(isOtherHome({ title_deed_ref }, { title_deed_ref: "109/2023" })).toBe(isOther);
});

/*
 * Checks how a home offered for sale is held against the sales on record: refuseSecondSale throws
 * an error naming the earlier sale, while knownThere returns a sentence for the member or an empty
 * string. Deed numbers are compared first, then shared papers together with the address. The last
 * table runs both functions on the same home, because a vague match is worth telling but doesn't
 * refuse.
 */
import { expect, test } from "vitest";
import { knownThere, refuseSecondSale } from "./salesOnRecord";

test("a home isn't offered for a second sale, however its deed's number is written", () => {
  const sold = [{ id: "DP-1", status: "listed", title_deed_ref: "109/2023" }];
  expect(() => refuseSecondSale(sold, { title_deed_ref: "109 / 2023" })).toThrow("DP-1");
  expect(() => refuseSecondSale(sold, { title_deed_ref: "110/2023" })).not.toThrow();
  // These rows have no `active` field, so it is their state that must take them out before the
  // deeds are compared.
  const withdrawn = sold.map((sale) => ({ ...sale, status: "withdrawn", client_paused: true }));
  expect(() => refuseSecondSale(withdrawn, { title_deed_ref: "109/2023" })).not.toThrow();
});

test("of two homes whose papers went with the first, the second can be given, too", () => {
  const flat = { building: "Acacia Rise", unit_no: "907", doc_node_ids: ["d1", "d2"] };
  const sold = [{ id: "DP-1", status: "listed", ...flat }];
  expect(() => refuseSecondSale(sold, { ...flat, doc_node_ids: ["d2"] })).toThrow("DP-1");
  // The shared paper "d2" doesn't refuse here: neither side has a deed number, and units 907 and
  // 908 make two addresses.
  expect(() => refuseSecondSale(sold, { ...flat, unit_no: "908", doc_node_ids: ["d2"] })).not.toThrow();
});

test.each<[home: object, isRefused: boolean, isTold: boolean]>([
  [{ building: "Acacia Rise", unit_no: "907", community: "Dubai Hills" }, true, true],
  [{ community: "acacia rise", unit_no: "Unit 907" }, true, true],
  // It may be another one there.
  [{ building: "Acacia Rise", community: "Dubai Hills" }, false, true],
  [{ called: "acacia rise flat" }, false, true],
  [{ building: "Acacia Rise", unit_no: "908", community: "Dubai Hills" }, false, false],
  [{ building: "Acacia Rise", unit_no: "907", community: "Sharjah" }, false, false],
  [{ building: "Acacia Rise", unit_no: "907", title_deed_ref: "12/2024" }, false, false],
  [{ building: "Heron Tower", unit_no: "907", community: "Dubai Hills" }, false, false],
])("beside the sale of a flat, %j is refused: %s, and its member told: %s", (home, isRefused, isTold) => {
  const address = { building: "Acacia Rise", unit_no: "907", community: "Dubai Hills Estate" };
  // With the deed number here, the row with "12/2024" passes despite its equal address: two known,
  // different numbers settle it before the address is looked at.
  const sold = [{ id: "DP-1", status: "listed", title_deed_ref: "109/2023", ...address }];
  const told = expect(() => refuseSecondSale(sold, { ...home }));
  if (isRefused) told.toThrow("DP-1");
  else told.not.toThrow();
  // The sentence takes building and unit from the sale on record, so it reads the same however
  // vaguely the home was described.
  expect(knownThere(sold, { ...home })).toBe(
    isTold ? "The House has Acacia Rise 907 on record for sale already, as DP-1." : "",
  );
});

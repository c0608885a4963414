import { afterEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import {
  attachVaultDocToMandate,
  briefOf,
  detailCells,
  loadMandateDossier,
  type MandateEdits,
  saveMandateEdits,
} from "./mandateDetail";

// Puts stubbed globals back, so that nothing a test has replaced is still in place for the next
// one.
afterEach(() => void vi.unstubAllGlobals());

test("saving a mandate sends only what was edited, and a paper joins those that are there by now", async () => {
  const sent = standInHouse({
    "GET /client/requirements/CM-1/detail": { id: "CM-1", doc_node_ids: ["D-1", "D-2"] },
  });
  // The typed "5000000" goes out as a number and the blank as null. The save after it has no edits
  // and sends no PATCH, hence two bodies from three calls.
  await saveMandateEdits("purchase", "CM-1", { budget_max: "5000000", completion_by: " " }, {});
  await saveMandateEdits("purchase", "CM-1", {}, {});
  await attachVaultDocToMandate("purchase", "CM-1", "D-3");
  expect(sent.filter(({ route }) => route.startsWith("PATCH")).map(({ body }) => body)).toEqual([
    { budget_max: 5_000_000, completion_by: null },
    { doc_node_ids: ["D-1", "D-2", "D-3"] },
  ]);
});

test("what another device has written into a mandate isn't written over unseen", async () => {
  // Between the two records the conditions and the budget differ, while the areas are the same.
  const begun = { id: "CM-1", sourcing_conditions: "A garden.", areas: ["JLT"], budget_max: 5_000_000 };
  const now = { ...begun, sourcing_conditions: "A garden. A study for two.", budget_max: 6_000_000 };
  const sent = standInHouse({ "GET /client/requirements/CM-1/detail": now });
  const save = (edits: MandateEdits, shown: MandateEdits) => saveMandateEdits("purchase", "CM-1", edits, shown);
  const piano = { sourcing_conditions: "A garden. Room for a piano." };
  // Refused because the conditions it would change are no longer those it began with. Given the
  // present record instead, the same edit goes through.
  await expect(save(piano, begun)).rejects.toThrow("This was changed elsewhere since you began.");
  await save(piano, now);
  // Goes through although other fields have moved: only the edited ones are compared.
  await save({ areas: ["JLT", "JVC"] }, begun);
  // Its first answer was lost.
  await save({ budget_max: "6000000" }, begun);
  const written = sent.filter(({ route }) => route.startsWith("PATCH")).map(({ body }) => body);
  // Three bodies for four saves, as the refused one never reached the House as a PATCH. The budget
  // passes because the record already holds the 6,000,000 being sent.
  expect(written).toEqual([piano, { areas: ["JLT", "JVC"] }, { budget_max: 6_000_000 }]);
});

test("a home that nobody has valued isn't worth nothing", async () => {
  // Zero in all three figures has to read as words and not as a price of nothing.
  const unvalued = { asking_price_aed: 0, expectation_aed: 0, house_figure_aed: 0 };
  standInHouse({ "GET /client/disposals/DP-1/detail": { id: "DP-1", ...unvalued } });
  const cells = detailCells("disposal", await loadMandateDossier("disposal", "DP-1"));
  expect(cells.map(({ value }) => value)).toEqual(
    expect.arrayContaining(["Subject to House Valuation", "Pending DLD Valuation Review"]),
  );
});

test("a seller's instructions name their own price, not the House's figure", async () => {
  // The two figures differ so that the ending of the brief shows which one was used.
  const figures = { expectation_aed: 4_180_000, house_figure_aed: 3_900_000 };
  standInHouse({ "GET /client/disposals/DP-1/detail": { id: "DP-1", building: "Quay", ...figures } });
  expect(briefOf("disposal", await loadMandateDossier("disposal", "DP-1"))).toMatch(/ Quay · AED 4,180,000\.$/);
});

import { afterEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { askedBefore } from "./recordedMandates";

afterEach(() => vi.unstubAllGlobals());

const FLAT = { areas: ["Dubai Marina"], beds_min: 2 };
// The second case names members that the stored rows lack; it matches because the rows are first
// filled up from an empty draft.
test.each([
  [FLAT, "CM-2"],
  [{ ...FLAT, budget_max: null, tenure: "either" }, "CM-2"],
  [{ ...FLAT, budget_max: 3_000_000 }, ""],
  [{ areas: ["JLT"], beds_min: 2 }, "CM-3"],
])("a requirement counts as asked for before only in the same words: %j", async (requirement, reference) => {
  // CM-1 and CM-2 both match the flat, and the standing one must win although the withdrawn one is
  // listed first.
  standInHouse({
    "GET /client/requirements/C-1": [
      { ...FLAT, id: "CM-1", lifecycle_state: "withdrawn" },
      { ...FLAT, id: "CM-2", lifecycle_state: "active" },
      { areas: ["JLT"], beds_min: 2, id: "CM-3", lifecycle_state: "withdrawn" },
    ],
  });
  expect(await askedBefore("C-1", requirement)).toBe(reference);
  expect(await askedBefore("C-1", requirement, true)).toBe(reference === "CM-3" ? "" : reference);
});

// A status outside the known states, such as "looked_at", counts neither as standing nor as
// withdrawn.
test.each([
  ["submitted", "CM-1", "CM-1"],
  ["withdrawn", "", "CM-1"],
  ["looked_at", "", ""],
])("a requirement of which only its status tells that it is %s stands as “%s”", async (status, standing, known) => {
  standInHouse({ "GET /client/requirements/C-1": [{ ...FLAT, id: "CM-1", status }] });
  expect(await askedBefore("C-1", FLAT, true)).toBe(standing);
  expect(await askedBefore("C-1", FLAT)).toBe(known);
});

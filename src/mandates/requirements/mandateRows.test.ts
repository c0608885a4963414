/*
 * Checks how rows are merged, labelled and given their steps, without rendering a page.
 */
import { expect, test } from "vitest";
import { type MandateListRow, mandateRows, openSteps } from "./mandateRows";

/**
 * Flattens a row to a string such as "DP-4 active pause withdraw", so that one comparison covers
 * order, state and steps.
 */
const shown = ({ id, lifecycle_state, ...row }: MandateListRow) =>
  [id, lifecycle_state, ...openSteps({ ...row, lifecycle_state })].join(" ");

test("a client's mandates come as one list, the newest first, each with what can be done to it", () => {
  // CM-4 has no date and therefore comes last.
  const purchases = [
    { id: "CM-1", created: "2026-01-02", status: "active" },
    { id: "CM-2", created: "2026-03-01", lifecycle_state: "draft" },
    { id: "CM-3", created: "2026-02-01", lifecycle_state: "fulfilled" },
    { id: "CM-4", status: "withdrawn" },
  ];
  // DP-2 was declined, which counts as withdrawn and leaves it no step despite `withdrawable`.
  // DP-3 and DP-4 are both listed, and only the flags give DP-4 its steps.
  const disposals = [
    { id: "DP-1", created: "2026-02-03", client_paused: true, withdrawable: true },
    { id: "DP-2", created: "2026-02-02", status: "declined", withdrawable: true },
    { id: "DP-3", created: "2026-04-01", status: "listed" },
    { id: "DP-4", created: "2026-04-02", status: "listed", pausable: true, withdrawable: true },
  ];
  expect(mandateRows(purchases, disposals).map(shown)).toEqual([
    "DP-4 active pause withdraw",
    "DP-3 active",
    "CM-2 draft activate withdraw",
    "DP-1 paused activate withdraw",
    "DP-2 withdrawn",
    "CM-3 fulfilled withdraw",
    "CM-1 active pause withdraw",
    "CM-4 withdrawn",
  ]);
});

// With both numbers given, the unit is named, except for land, where the plot is.
test.each([
  [{ unit_no: 1204, plot_no: "31" }, "DP-1 · Unit 1204"],
  [{ asset_class: "land", unit_no: "31", plot_no: "Plot 31" }, "DP-1 · Plot 31"],
  [{}, "DP-1"],
])("a row tells which home of a tower it is: %o", (home, label) => {
  expect(mandateRows([], [{ id: "DP-1", ...home }])).toMatchObject([{ label }]);
});

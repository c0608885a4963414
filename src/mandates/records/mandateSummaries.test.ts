/*
 * Compares exact strings for the one-line summaries of mandates and for the shared writing of
 * figures, dates and states. Time zones are stubbed through the environment and undone after each
 * test, so that none leaks into the next.
 */
import { afterEach, expect, test, vi } from "vitest";
import { humanizeStatus } from "../../ui/records/statusLabels";
import { summarizeDisposal, summarizeRequirement } from "./mandateSummaries";
import { formatAedFigure, formatRecordDate } from "./recordFormats";

afterEach(() => {
  vi.unstubAllEnvs();
});

test("a mandate is told in a line", () => {
  const villa = { property_type: "villa", beds_min: 4, beds_max: 4, areas: ["Palm Jumeirah"], budget_max: 15_000_000 };
  // Equal bounds give one number, and a minimum of 0 still counts as given. In the fourth case the
  // empty draft_source is passed over, the leading space is trimmed, and the 100 characters left
  // are cut to 77 and an ellipsis.
  const purchases: [requirement: Parameters<typeof summarizeRequirement>[0], line: string][] = [
    [villa, "villa · 4 BR · Palm Jumeirah · up to AED 15,000,000"],
    [
      { ...villa, beds_max: 5, areas: ["Deira", "JLT"], budget_min: 9_000_000, completion_by: "Q4 2027" },
      "villa · 4–5 BR · Deira / JLT · AED 9,000,000 – AED 15,000,000 · completion Q4 2027",
    ],
    [{ beds_min: 0, areas: [], budget_max: null }, "0 BR"],
    [
      { areas: [], draft_source: "", sourcing_conditions: ` ${"a".repeat(77)} ${"b".repeat(22)}` },
      `${"a".repeat(77)}…`,
    ],
    [{}, "Requirement"],
  ];
  for (const [requirement, line] of purchases) expect(summarizeRequirement(requirement)).toBe(line);

  const flat = { asset_class: "residential", beds: "2", building: "", community: "JLT", asking_price_aed: "900000" };
  // A House figure of 0 means none yet, so the asking price stands in.
  expect(summarizeDisposal({ ...flat, house_figure_aed: 0 })).toBe("residential · 2 BR · JLT · AED 900,000");
  expect(summarizeDisposal({ ...flat, house_figure_aed: 870_000 })).toBe("residential · 2 BR · JLT · AED 870,000");
  expect(summarizeDisposal({})).toBe("Asset Disposal Mandate");
});

test("figures, dates and states are written alike in every view", () => {
  expect([0, "", null, "1234.5", "n/a"].map(formatAedFigure)).toEqual(["AED 0", "", "", "AED 1,234.5", ""]);
  expect(["mortgage_required", "", null].map(humanizeStatus)).toEqual(["MORTGAGE REQUIRED", "—", "—"]);
  // A date without a time must stay the same day west of UTC, where midnight UTC still falls on 28
  // February.
  for (const zone of ["America/New_York", "Asia/Dubai"]) {
    vi.stubEnv("TZ", zone);
    expect(formatRecordDate("2027-03-01")).toBe("01 Mar 2027");
  }
  // The loop leaves Asia/Dubai set, four hours ahead of UTC, so 21:30 on the 4th is already 01:30
  // on the 5th.
  expect(formatRecordDate("2026-09-04T21:30:00Z")).toBe("05 Sep 2026");
  expect([null, "", 0].map(formatRecordDate)).toEqual(["—", "—", "—"]);
});

/*
 * Pins down how loosely written plot data is read: values as text, lists, flags, the assessment
 * with its approval and figures, and the three scenarios. The tests call the functions directly on
 * small literals, without a page or a server. Much of the input is deliberately uneven, with JSON
 * inside JSON, numbers as text and gaps, since the expected results state which reading wins.
 */
import { expect, test } from "vitest";
import { normalizeDevelopmentFlags } from "./developmentFlags";
import { isApproved, isEntitled, plotFigures, readLand } from "./landAssessment";
import { landScenarios } from "./landScenarios";
import { coerceList, displayValue, formatLandAed, formatLandNumber, formatLandPercent } from "./looseValues";

// The first filled member decides, even when it can't be used: an empty text is passed over in
// favour of the name only if firstPresent skips it, and the fourth row shows that it doesn't. A
// label that is itself a record makes the whole record appear as JSON.
test.each<[unknown, string]>([
  ["", "—"],
  [0, "0"],
  [[{ label: null, value: "Title deed" }, "", ["DM", 3]], "Title deed, DM, 3"],
  [{ text: "", name: "not reached" }, ""],
  [{ label: { en: "x" } }, '{"label":{"en":"x"}}'],
  [{ far: 4 }, '{"far":4}'],
])("%j reads %j", (value, text) => {
  expect(displayValue(value)).toBe(text);
});

test("a record that can't be written down isn't the end of the view", () => {
  const ring: Record<string, unknown> = {};
  // A record that contains itself makes JSON.stringify throw, which is what leads to the fallback.
  ring.ring = ring;
  expect(displayValue(ring, "?")).toBe("?");
});

test("a list may come as one text, or as its JSON", () => {
  // "12" is valid JSON but no list, so the text itself becomes the only item. The number 0 and the
  // record are neither lists nor texts and give nothing.
  expect(['["a",null,"b"]', "permit.pdf", "12", " ", { a: 1 }, 0].map(coerceList)).toEqual([
    ["a", "b"],
    ["permit.pdf"],
    ["12"],
    [],
    [],
    [],
  ]);
});

test("figures are read as loosely as they are written, and nothing reads as less than nothing", () => {
  // Math.round takes -2.5 up to -2, and -0.2 to -0, which is turned into a plain 0. The number 0
  // is an amount, while the text "0" counts as a field left blank.
  expect([85_000_000, " 1200.5 ", -2.5, -0.2, 0, "0", "85,000", null, true].map(formatLandAed)).toEqual([
    "AED 85,000,000",
    "AED 1,201",
    "AED -2",
    "AED 0",
    "AED 0",
    "—",
    "—",
    "—",
    "—",
  ]);
  expect([formatLandNumber("45000.12345", "sqft"), formatLandNumber("", "sqft")]).toEqual(["45,000.123 sqft", "—"]);
  // Unlike amounts, a percentage of "0" counts as text too. The minus sign goes only when the
  // rounded figure is 0.0, so -0.06 keeps it as -0.1%.
  expect([12.46, "0", -1e-9, -0.06, undefined].map(formatLandPercent)).toEqual(["12.5%", "0.0%", "0.0%", "-0.1%", "—"]);
});

test("flags come as codes, as records or in a record, and unknown ones in their own words", () => {
  const expired = {
    code: "PERMIT_EXPIRED",
    label: "PERMIT EXPIRED",
    tone: "red",
    message: "Construction permit expiry date has passed.",
  };
  const unknown = { code: "NO_ROAD_YET", label: "NO ROAD YET", tone: "amber", message: "" };
  expect(normalizeDevelopmentFlags("PERMIT_EXPIRED")).toEqual([expired]);
  expect(normalizeDevelopmentFlags('["NO_ROAD_YET", null, ""]')).toEqual([unknown]);
  expect(normalizeDevelopmentFlags('{"flags":["PERMIT_EXPIRED"]}')).toEqual([expired]);
  // The item's severity outweighs the table's amber, and its detail the table's description; the
  // label still comes from the table. An item without any code is called FLAG.
  expect(
    normalizeDevelopmentFlags([{ flag: "FAR_GFA_MISMATCH", severity: "error", detail: "By a tenth" }, { label: "x" }]),
  ).toEqual([
    { code: "FAR_GFA_MISMATCH", label: "FAR / GFA MISMATCH", tone: "red", message: "By a tenth" },
    { code: "FLAG", label: "x", tone: "amber", message: "" },
  ]);
  // Only the outermost text is taken apart: a bare text inside a record's flags is no list and
  // yields none.
  expect([undefined, 7, { flags: "PERMIT_EXPIRED" }].map(normalizeDevelopmentFlags)).toEqual([[], [], []]);
});

/**
 * Narrows the type for the tests below and fails loudly where readLand finds nothing.
 */
const landOf = (sources: Parameters<typeof readLand>[0]) => {
  const land = readLand(sources);
  if (!land) throw new Error("Nothing is known of the plot.");
  return land;
};

test("the assessment is found wherever it travels, also as text", () => {
  const assessment = { legal_title_permit: '{"plot_no":"BB-A-042"}' };
  const text = JSON.stringify(assessment);
  // Three ways in: the assessment handed over directly, carried by the listing, or two levels down
  // in a record, with text at both levels. In the last, a listing that is no record gives way to
  // the record.
  for (const sources of [
    { assessment: text },
    { listing: { land_assessment: assessment } },
    { listing: "no record", record: { institutional_intel: JSON.stringify({ land_assessment: text }) } },
  ]) {
    expect(landOf(sources).legal).toEqual({ plot_no: "BB-A-042" });
  }
  // A listing alone is enough to know a plot, but given stays undefined, so callers can tell that
  // from an empty assessment.
  expect(landOf({ listing: { plot_no: "1" } }).given).toBeUndefined();
  expect(readLand({ assessment: "nothing", listing: null })).toBeUndefined();
});

test("a plot is approved, and its planning verified, wherever the House says so", () => {
  const approved = [
    { assessment: { approval_gate: { approved_for_distribution: true } } },
    { assessment: { approval_status: "approved" } },
    { listing: { status: "live" } },
    { listing: { house_status: "accepted" } },
  ];
  expect(approved.map((sources) => isApproved(landOf(sources)))).toEqual([true, true, true, true]);
  // Neither "pending" nor "listed" is among the accepted words, so approval needs an exact match.
  expect(isApproved(landOf({ assessment: { approval_status: "pending" }, listing: { status: "listed" } }))).toBe(false);
  const entitled = (legal: object) => isEntitled(landOf({ assessment: { legal_and_planning: legal } }));
  expect(entitled({ has_affection_plan: true })).toBe(true);
  // A checklist counts over the single statements.
  expect(entitled({ has_affection_plan: true, evidence_checklist: { title_deed: true } })).toBe(false);
  expect(entitled({ planning_status: "verified" })).toBe(true);
});

// The plot and ratio imply 45,000 × 4 = 180,000, and 8% of that is 14,400. So 194,400 lies exactly
// on the limit and passes, while 195,000 is about 8.3% off and doesn't. An explicit
// far_gfa_mismatch overrules the sum, a flag raises a mismatch that the sum doesn't show, and a
// stated implied area is handed back as written.
test.each<[legal: object, rest: object, implied: unknown, mismatch: boolean]>([
  [{ buildable_gfa_sqft: 195_000 }, {}, 180_000, true],
  [{ buildable_gfa_sqft: 194_400 }, {}, 180_000, false],
  [{ buildable_gfa_sqft: 195_000, far_gfa_mismatch: false }, {}, 180_000, false],
  [{ buildable_gfa_sqft: 180_000 }, { flags: "FAR_GFA_MISMATCH" }, 180_000, true],
  [{ buildable_gfa_sqft: "100000", implied_gfa_sqft: "101000" }, {}, "101000", false],
  [{ far: "" }, {}, undefined, false],
])("a plot of 45,000 sqft at a ratio of 4, and %j with %j", (legal, rest, implied, mismatch) => {
  const plot = { plot_area_sqft: "45000", far: 4, ...legal };
  expect(plotFigures(landOf({ assessment: { legal_and_planning: plot, ...rest } }))).toMatchObject({
    implied,
    mismatch,
  });
});

test("the scenarios follow from what is underwritten, as far as that goes", () => {
  const returns = { target_sale_psf_aed: 2400, gdv_aed: 100_000_000, net_profit_aed: 20_000_000, roi_on_cost_pct: 25 };
  // The cost is a text here on purpose, as figures may arrive that way.
  const { downside, base, upside } = landScenarios(returns, { total_development_cost_aed: "80000000" }, {});
  const shown = ({ exit_psf_aed, gdv_aed, total_cost_aed, net_profit_aed, ...shares }: typeof base) => [
    ...[exit_psf_aed, gdv_aed, total_cost_aed, net_profit_aed].map(formatLandAed),
    ...[shares.roi_on_cost_pct, shares.margin_on_gdv_pct].map(formatLandPercent),
  ];
  // Revenue falls to 88% of 100 million and cost rises to 110% of 80 million, both 88 million. The
  // profit is a true zero and is shown as such, not as a dash.
  expect(shown(downside)).toEqual(["AED 2,112", "AED 88,000,000", "AED 88,000,000", "AED 0", "0.0%", "0.0%"]);
  // The base case repeats what was given, so the margin that returns lacks isn't worked out.
  expect(shown(base)).toEqual(["AED 2,400", "AED 100,000,000", "AED 80,000,000", "AED 20,000,000", "25.0%", "—"]);
  // 110 − 76 leaves 34 million: 34 / 76 is 44.7% on cost, and 34 / 110 is 30.9% on revenue.
  expect(shown(upside)).toEqual(["AED 2,640", "AED 110,000,000", "AED 76,000,000", "AED 34,000,000", "44.7%", "30.9%"]);
  // Without a cost there is no profit, and hence neither share.
  expect(shown(landScenarios(returns, {}, {}).upside)).toEqual(["AED 2,640", "AED 110,000,000", "—", "—", "—", "—"]);
});

test("scenarios that the House has worked out stand as they are, also when one is missing", () => {
  const scenarios = JSON.stringify({ downside: { target_sale_psf_aed: 2000 } });
  // The scenarios record shuts out both the calculation and the separate upside_scenario.
  const worked = landScenarios({ gdv_aed: 10, upside_scenario: { gdv_aed: 12 } }, {}, { scenarios });
  expect(worked).toMatchObject({ downside: { exit_psf_aed: 2000 }, base: {}, upside: {} });
  // Needed on its own, because an empty record in toMatchObject matches whatever members there
  // are.
  expect(worked.upside.gdv_aed).toBeUndefined();
  expect(landScenarios({ upside_scenario: { gdv_aed: 12 } }, {}, {}).upside.gdv_aed).toBe(12);
});

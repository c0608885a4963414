/*
 * Checks how reply records become titles, disposals and dossiers: naming, deed lines, search and
 * filter, and which price is shown. Sales are built by the same reader that the panel's rows come
 * from, so the defaults for absent fields are tested along with the rest.
 */
import { expect, test } from "vitest";
import { dossierFields } from "../../listings/sharedDossier/dossierFields";
import { mandateSummary } from "../../mandates/requirements/mandateRows";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { deedLine, disposalDossier, titleDossier } from "./holdingDossier";
import { disposalRows, disposalTitle, plotText, searchDisposals, searchTitles, settledTitles } from "./holdingRows";

/**
 * Absent fields get the reader's defaults, so a case names only what it is about; an `id` in
 * `given` would replace "DP-1".
 */
const sale = (given: object) => disposalRows([{ id: "DP-1", ...given }])[0] as ReturnType<typeof disposalRows>[number];

// Repeated “plot” words are cut from the number, but a number that is nothing else is kept, hence
// “Plot plot”. Land without a plot number goes by its unit, and a sale with no place at all by its
// id.
test.each([
  [{ community: "Marina", building: "Reach", unit_no: 12 }, "Marina · Reach · unit 12"],
  [{ community: "Palm", asset_class: "land", plot_no: "PLOT plot 31" }, "Palm · Plot 31"],
  [{ asset_class: "land", plot_no: "plot" }, "Plot plot"],
  [{ asset_class: "land", unit_no: "7" }, "unit 7"],
  [{}, "DP-1"],
])("%j is called %s", (given, title) => {
  expect(disposalTitle(sale(given))).toBe(title);
});

// A real reference is named whatever the state. One that starts with "PENDING:" counts as none,
// and then only the pending state has words of its own.
test.each([
  ["22-0417/2021", "verified", "title 22-0417/2021"],
  ["PENDING:DP-1", "pending_verification", "title deed pending verification"],
  ["PENDING:DP-1", "verified", ""],
  ["PENDING:DP-1", "not_uploaded", ""],
])("a deed %s that is %s is named “%s”", (title_deed_ref, deed_verification_status, line) => {
  expect(deedLine(sale({ title_deed_ref, deed_verification_status }))).toBe(line);
});

// The match is exact, so "Signed" with a capital is left out too. The search, in contrast, ignores
// case and outer spaces.
test("only a purchase that is signed is a title", () => {
  const rooms = ["signed", "Signed", "completed"].map((status, at) => ({ id: `DR-${at}`, status }));
  expect(settledTitles(rooms).map(({ id }) => id)).toEqual(["DR-0"]);
  expect(searchTitles(settledTitles(rooms), " dr-0 ")).toHaveLength(1);
});

test("a search looks at more than the title, and the filter tells what goes on from what has ended", () => {
  const sales = disposalRows([
    { id: "DP-1", status: "listed", active: true },
    { id: "DP-2", status: "delisted", active: false },
    { id: "DP-3", status: "declined", active: false },
  ]);
  // Typed from the function's third parameter, so a misspelt filter fails to compile.
  const found = (search: string, filter: Parameters<typeof searchDisposals>[2]) =>
    searchDisposals(sales, search, filter).map(({ id }) => id);
  // DP-2 is found because "delisted" contains "listed": the search takes any part of a word.
  expect(found("listed", "all")).toEqual(["DP-1", "DP-2"]);
  expect(found("", "past_disposals")).toEqual(["DP-2", "DP-3"]);
  expect(found("", "active_disposals")).toEqual(["DP-1"]);
  expect(plotText(sale({}))).toBe("");
});

test("what is listed has the price that buyers read; before that, the House's figure is none", () => {
  const given = { house_figure_aed: 21_300_000, asking_price_aed: 22_500_000 };
  // Gives the asking price as the shared dossier would show it, or an empty list when that row
  // isn't there.
  const askingOf = (record: ReplyRecord) =>
    dossierFields(record, "sqft").flatMap(({ label, value }) => (label === "Asking Price (AED)" ? value : []));
  const listed = disposalDossier(sale({ ...given, status: "listed" }), [], {});
  expect(listed).toMatchObject({ price: 22_500_000, price_label: "LISTED FIGURE" });
  expect(askingOf(listed)).toEqual([22_500_000]);
  expect(mandateSummary("disposal", { ...given, status: "listed" })).toContain("22,500,000");

  // The House's figure fills `price` but must not appear as an asking price, though a bare record
  // with only a `price` does show one.
  const valued = disposalDossier(sale({ ...given, status: "figure_issued" }), [], {});
  expect(valued).toMatchObject({ price: 21_300_000, price_label: "HOUSE FIGURE" });
  expect(askingOf(valued)).toEqual([]);
  expect(askingOf({ price: 5_000_000 })).toEqual([5_000_000]);

  // A figure of 0 is read as undefined, so the price falls through to the expectation.
  const unvalued = disposalDossier(sale({ house_figure_aed: 0, expectation_aed: 5_000_000 }), [], {});
  expect(unvalued).toMatchObject({ price: 5_000_000, price_label: "YOUR EXPECTATION" });
});

test("of a plot the dossier gets its own facts, and no bedrooms", () => {
  const given = {
    asset_class: "land",
    beds: 2,
    size_sqft: 9000,
    far: 1.2,
    land_assessment: { approval_status: "approved" },
  };
  // The sale's own `beds: 2` has to be overwritten by the plot's facts, which works only while
  // those are spread last.
  const sold = disposalDossier(sale({ ...given, title_deed_ref: "PENDING:DP-1", expectation_aed: 5_000_000 }), [], {});
  const facts = {
    asset_class: "land",
    far: 1.2,
    beds: undefined,
    plot_sqft: 9000,
    land_assessment: given.land_assessment,
  };
  // How the House holds it is no tenure of the plot's.
  expect(sold).toMatchObject({ ...facts, tenure: undefined, title_deed_no: "", ask_price: 5_000_000 });
  const [bought] = settledTitles([{ id: "DR-1", status: "signed", ...given }]);
  expect(bought && titleDossier(bought)).toMatchObject(facts);
  // The same bedrooms on an asset that isn't land are kept, as is the disposal's own tenure.
  expect(disposalDossier(sale({ beds: 2 }), [], {})).toMatchObject({ beds: 2, tenure: "Client Disposal" });
});

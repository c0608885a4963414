import { expect, test } from "vitest";
import { disposalRows, disposalTitle, plotText, searchDisposals, searchTitles, settledTitles } from "./holdingRows";

const sale = (given: object) => disposalRows([{ id: "DP-1", ...given }])[0] as ReturnType<typeof disposalRows>[number];

test.each([
  [{ community: "Marina", building: "Reach", unit_no: 12 }, "Marina · Reach · unit 12"],
  [{ community: "Palm", asset_class: "land", plot_no: "PLOT plot 31" }, "Palm · Plot 31"],
  [{ asset_class: "land", plot_no: "plot" }, "Plot plot"],
  [{ asset_class: "land", unit_no: "7" }, "unit 7"],
  [{}, "DP-1"],
])("%j is called %s", (given, title) => {
  expect(disposalTitle(sale(given))).toBe(title);
});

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
  const found = (search: string, filter: Parameters<typeof searchDisposals>[2]) =>
    searchDisposals(sales, search, filter).map(({ id }) => id);
  expect(found("listed", "all")).toEqual(["DP-1", "DP-2"]);
  expect(found("", "past_disposals")).toEqual(["DP-2", "DP-3"]);
  expect(found("", "active_disposals")).toEqual(["DP-1"]);
  expect(plotText(sale({}))).toBe("");
});

/*
 * Renders MarketCards in a browser and compares the text it shows, so that the choice of card, the
 * figures and the reported block are tested together. The helper below does the rendering and
 * returns one string; where text can't tell enough, as with links and list items, the page is
 * asked by role. The last test calls formatCompactAed directly.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { MarketPayload } from "../data/marketRecords";
import { MarketCards } from "./MarketCards";
import { formatCompactAed } from "./marketFigures";

/** What a card says, without its spaces. */
async function words(data: MarketPayload): Promise<string> {
  const { container } = await render(<MarketCards data={data} />);
  // textContent puts nothing between neighbouring elements, so a label runs straight into its
  // value, as in "REGISTERED SALES9MEDIAN PRICE". Runs of white space, line breaks included,
  // become one space.
  return (container.textContent ?? "").replace(/\s+/g, " ");
}

const both = { kind: "comps_and_rents", filters: { area: "JVC" } };

test("a register that failed is said to have failed, and gives no yield", async () => {
  // The sales half is complete and the rents half failed, so the sales figures must stay while
  // contracts and rent are named as unread, not shown as 0. The window's start is cut to its day.
  const summary = { registered_sales: 9, median_price: 2_000_000, gross_yield_pct: null, window_from: "2026-01-01T00" };
  const text = await words({ ...both, rents_error: "HTTP 503", summary });
  expect(text).toContain("PARTIAL REGISTER READ — EJARI RENTS UNAVAILABLE (HTTP 503)");
  expect(text).toContain("REGISTERED SALES9MEDIAN PRICE2,000,000 AEDCONTRACTSREAD FAILEDMEDIAN ANNUAL RENTUNAVAILABLE");
  expect(text).toContain("SOURCE: DLD OPEN DATA · SALES WINDOW 2026-01-01 — ");
  expect(text).not.toContain("YIELD");
});

// The summary counts 0 contracts and the area-wide one 300, so the labels must say that 300 isn't
// the answer to the narrower question. The note loses everything from "do not retry" on.
test("leases of the whole area are called so, and the model's instructions stay out", async () => {
  const text = await words({
    kind: "rents",
    summary: { contracts: 0 },
    area_wide_summary: { contracts: 300, median_annual_rent: 110_000 },
    room_coverage_note: "Few leases name their rooms. do not retry with another area.",
  });
  expect(text).toContain("AREA-WIDE CONTRACTS300AREA-WIDE MEDIAN RENT110,000 AED");
  expect(text).toContain("Few leases name their rooms.");
  expect(text).not.toMatch(/do not retry/i);
});

test("where nothing is registered the press is named as such, and no address but a page is linked", async () => {
  const review = { url: "https://www.gulf-review.example/a" };
  const sources = [review, review, { url: "javascript:alert(1)", title: "Script" }, { title: "A newspaper" }, {}];
  const text = await words({ ...both, summary: {}, public: { answer: "About **5%**.", sources, months: ["2026-11"] } });
  expect(text).toContain("No matching registered records were found in the House's register.");
  expect(text).toContain("PUBLICLY REPORTED (WEB) — NOT REGISTERED RECORDS · 2026-11About 5%.");
  expect(text).toMatch(/gulf-review\.example · gulf-review\.example · Script · A newspaper$/);
  expect(text).not.toContain("SOURCE:");
  expect(
    page
      .getByRole("link")
      .elements()
      .map((link) => link.textContent),
  ).toEqual(["gulf-review.example", "gulf-review.example"]);
});

// The leading dash is the missing median price. A square metre has about 10.764 square feet, so
// 21,528 a square metre gives 2,000 a square foot; a price of 0 counts as not given and is left
// out with its label.
test.each([
  [{ avg_price_per_sqm: 21_528 }, "—AVG AED / SQM21,528 AEDAVG AED / SQ FT2,000 AED"],
  [{ avg_price_per_sqm: 0, avg_price_per_sqft: 1850 }, "—AVG AED / SQ FT1,850 AED"],
  [{ avg_price_per_sqm: 0, avg_price_per_sqft: 0 }, "—"],
])("of %o it shows the prices by size that say something", async (prices, shown) => {
  const text = await words({ kind: "comps", summary: { registered_sales: 3, ...prices } });
  expect(text.match(/MEDIAN PRICE(.*)SOURCE/)?.[1]).toBe(shown);
});

// The first month lacks its plan figures, hence two dashes between 120 and 12.5 m. The second is
// both partial and from the mirror, hence both marks. Without available_from, the sentence on
// missing months ends right after 2026-09.
test("months tell what they lack", async () => {
  const text = await words({
    kind: "trend",
    months: [
      { month: "2026-10", registered_sales: 120, unknown_plan_sales: 5, gross_sales_value_aed: 12_500_000 },
      { month: "2026-11", sources: ["mirror"] },
    ],
    coverage: { missing_months: ["2026-09"], partial_month: "2026-11", available_to: "2026-11-20" },
    provenance: { mirror: "a mirror" },
  });
  for (const told of [
    "2026-10120——12.5 m",
    "2026-11 * ◦",
    "NOT HELD BY THE HOUSE: 2026-09.",
    "* 2026-11 is loaded only to 2026-11-20",
    "OFF-PLAN nor READY: 2026-10 5.",
    "Months marked ◦ come from a mirror",
  ]) {
    expect(text).toContain(told);
  }
});

test("several questions have a card each, also those without an answer and those of Abu Dhabi", async () => {
  // Eight lines go in and five list items must come out. The reported items are matched by
  // position, so the two nulls leave the first two questions as they are.
  const lines = Array.from({ length: 8 }, (_, at) => ({ project_name: `P${at}`, property_sale_price_aed: 1 }));
  const text = await words({
    kind: "multi",
    items: [
      { kind: "error", area: "JVC", rooms: "2" },
      { kind: "comps", provider: "ADREC_PUBLIC", sample: { lines } },
      { kind: "public", emirate: "Sharjah" },
    ],
    public: { items: [null, null, { answer: "x" }] },
  });
  expect(text).toContain("REGISTERED MARKET DATA UNAVAILABLE — JVC · 2");
  expect(text).toContain("ABU DHABI — NO VERIFIED FIGURES HELD");
  expect(text).toContain("SHARJAH — PUBLICLY REPORTED MARKET INTELLIGENCE · MONTHLY");
  expect(page.getByRole("list", { name: "Examples of sales" }).getByRole("listitem").elements()).toHaveLength(5);
});

// Millions and billions are shortened, and 950,000 is written in full. 0 is a figure, while an
// empty text is none and gets a dash.
test.each([
  [2_345_678_901, "2.35 bn"],
  [950_000, "950,000"],
  [0, "0"],
  ["", "—"],
])("%j is %s", (amount, text) => {
  expect(formatCompactAed(amount)).toBe(text);
});

/*
 * Checks how monthly register figures become a chart: which type and unit a metric gets, where a
 * month shows 0 and where a gap, and when there is no chart at all. Most tests call
 * marketTrendChart on the same three months; the last one stubs fetch to follow a reply's chart
 * through the request and back.
 */
import { afterEach, expect, test, vi } from "vitest";
import { fetchMarketTrendChart, marketTrendChart } from "./marketTrendChart";

afterEach(() => vi.unstubAllGlobals());

/**
 * A price given as text, a month without sales, and a month that has sales but no median: the
 * three ways in which a month's price is read or missing.
 */
const MONTHS = [
  { month: "2026-01", registered_sales: 4, offplan_sales: 3, ready_sales: 1, median_sale_price: "2100000" },
  { month: "2026-02", registered_sales: 0, median_sale_price: 0, avg_price_per_sqm: 0 },
  { month: "2026-03", registered_sales: 2, gross_sales_value_aed: 9e6, avg_price_per_sqm: 21_528 },
];

// Counts and totals fall to 0 where a month says nothing, while prices become null. March has no
// price per sq.ft, so 21,528 per sqm is converted to 2,000. An unknown metric is drawn as
// registered sales.
test.each([
  { metric: "registered_sales", type: "bar", unit: "sales", data: [[4, 0, 2]] },
  { metric: "something else", type: "bar", unit: "sales", data: [[4, 0, 2]] },
  { metric: "median_sale_price", type: "line", unit: "AED", data: [[2_100_000, null, null]] },
  { metric: "avg_price_per_sqft", type: "line", unit: "AED/sq.ft", data: [[null, null, 2000]] },
  { metric: "avg_price_per_sqm", type: "line", unit: "AED/sqm", data: [[null, null, 21_528]] },
  { metric: "gross_sales_value_aed", type: "bar", unit: "AED", data: [[0, 0, 9e6]] },
  {
    metric: "offplan_vs_ready",
    type: "stacked_bar",
    unit: "sales",
    data: [
      [3, 0, 0],
      [1, 0, 0],
    ],
  },
])("$metric is drawn from what each month has", ({ metric, data, ...drawn }) => {
  const chart = marketTrendChart({ months: MONTHS }, { metric });
  expect(chart).toMatchObject(drawn);
  expect(chart?.series.map((series) => series.data)).toEqual(data);
});

test("the chart says what it covers and what it lacks", () => {
  const coverage = { partial_month: "2026-03", missing_months: ["2025-12"] };
  const payload = { months: MONTHS, coverage, filters: { area: "Business Bay" } };
  expect(marketTrendChart(payload, { metric: "gross_sales_value_aed" })).toMatchObject({
    title: "Gross sales value — Business Bay",
    x: ["2026-01", "2026-02", "2026-03"],
    windowRange: "2026-01 — 2026-03",
    partialMonth: "2026-03",
    missingMonths: ["2025-12"],
    estimate: false,
  });
  // A single month is its own range, without a dash, and a payload without an area is titled
  // "Dubai".
  const [first] = MONTHS;
  expect(marketTrendChart({ months: [first] })).toMatchObject({
    title: "Registered sales — Dubai",
    windowRange: "2026-01",
    partialMonth: null,
    missingMonths: [],
  });
});

test("nothing is drawn from a sample, from no sales, or without a single price", () => {
  expect(marketTrendChart({ provider: "ADREC_PUBLIC", months: MONTHS })).toBeNull();
  // February alone has no sales, which rules out every metric.
  expect(marketTrendChart({ months: MONTHS.slice(1, 2) })).toBeNull();
  // January has sales but no price per sqm, and February has neither, so the line would be nothing
  // but gaps.
  expect(marketTrendChart({ months: MONTHS.slice(0, 2) }, { metric: "avg_price_per_sqm" })).toBeNull();
  expect(marketTrendChart({})).toBeNull();
});

test("the register is asked for the months and the homes of the reply", async () => {
  const fetchMock = vi.fn<typeof fetch>(async () => Response.json({ months: MONTHS }));
  vi.stubGlobal("fetch", fetchMock);
  const chart = {
    dataset: "market_trend",
    emirate: "Dubai",
    metric: "offplan_vs_ready",
    from: "2026-01",
    to: "2026-03",
    area: "Al Barsha & South",
    rooms: "",
    usage: "",
    title: "Our quarter",
  } as const;
  expect(await fetchMarketTrendChart(chart)).toMatchObject({
    type: "stacked_bar",
    title: "Our quarter",
  });
  // The ampersand in the area must be encoded, or it would begin a new field. Empty rooms and
  // usage are left out, and metric and title stay with the chart.
  expect(fetchMock).toHaveBeenCalledExactlyOnceWith(
    expect.stringMatching(
      /\/market\/monthly\?from_month=2026-01&to_month=2026-03&area=Al\+Barsha\+%26\+South&emirate=Dubai$/,
    ),
    expect.anything(),
  );
  // A refusal rejects instead of giving null, which would mean that there is nothing to draw.
  fetchMock.mockResolvedValue(new Response("", { status: 503 }));
  await expect(fetchMarketTrendChart(chart)).rejects.toThrow("market 503");
});

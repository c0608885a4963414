/*
 * Checks a forecast from its raw record to what is seen: the chart's series, the reading of a
 * conversation card, and the drawn ForecastCard. The chart tests look at plain option data without
 * drawing anything, while the card tests render in a browser. One shared path with gaps and mixed
 * spellings serves most of them.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { ForecastCard } from "./ForecastCard";
import { forecastChartOption } from "./forecastChartOption";
import { forecastFromInlineCard } from "./forecastRecords";

/**
 * Year 2 is written as "Y2", has an amount as text under the longer name, and lacks a low. Year 3
 * has no base value, so no chart below may show it.
 */
const path = [
  { year: 1, value_base: 2_100_000, value_low: 2_000_000, value_high: 2_200_000 },
  { year: "Y2", value_base_aed: "2200000", value_high: 2_400_000, value_downside: 1_900_000 },
  { year: 3 },
];

interface Drawn {
  xAxis: { data: string[] };
  series: { name: string; data: (number | null)[]; markLine?: { data: unknown[] } }[];
}
/**
 * The cast narrows the library's wide option type to the few members read here. It also hides
 * null, so this is only for forecasts that do have a chart.
 */
const drawn = (forecast: object) => forecastChartOption(forecast) as unknown as Drawn;

test("the paths ahead begin where the past ends, and a year without a low has no band", () => {
  const { xAxis, series } = drawn({
    projection: path,
    history: [
      { month: "2025-01", psm: 1 },
      { year: 2026, value: 2 },
    ],
  });
  expect(xAxis.data).toEqual(["2025-01", "2026", "Y1", "Y2"]);
  // In Y1 the range is 2,200,000 - 2,000,000 = 200,000, and the missing downside takes the low. In
  // Y2 the low line falls back to the base of 2,200,000 and the range is null. The value 2 at
  // "2026" is where the lines ahead join the past.
  expect(Object.fromEntries(series.map(({ name, data }) => [name, data]))).toEqual({
    HISTORY: [1, 2, null, null],
    LOW: [null, 2, 2_000_000, 2_200_000],
    RANGE: [null, null, 200_000, null],
    BASE: [null, 2, 2_100_000, 2_200_000],
    DOWNSIDE: [null, 2, 2_000_000, 1_900_000],
  });
  expect(series.find(({ name }) => name === "BASE")?.markLine?.data).toEqual([{ xAxis: "2026" }]);
});

test("today's price stands for a missing past, and what can't be foreseen has no chart", () => {
  // An empty projection_10y doesn't hide the shorter projection.
  expect(drawn({ projection: path, projection_10y: [], entry_price_aed: 2_000_000 }).xAxis.data).toEqual([
    "NOW",
    "Y1",
    "Y2",
  ]);
  // With neither a past nor a price, the axis starts at the first year ahead.
  expect(drawn({ projection: path }).xAxis.data).toEqual(["Y1", "Y2"]);
  for (const none of [null, { insufficient: true, projection: path }, { projection: [{ year: 1 }] }]) {
    expect(forecastChartOption(none)).toBeNull();
  }
});

test("a card of the conversation becomes a forecast, any other stays what it is", () => {
  const card = (data: object) => forecastFromInlineCard({ card_type: "market_forecast_card", data });
  expect(
    card({
      record: { status: "insufficient", growth_pct: { base: 4, downside: -2 } },
      chart: { series: { history: [1] } },
    }),
  ).toMatchObject({ insufficient: true, growth: { base_pct: 4 }, history: [1] });
  // The right card type isn't enough: without a record or a chart in its data the answer is null.
  // A record under another card type is refused as well.
  expect([card({}), forecastFromInlineCard({ card_type: "confirmation", data: { record: {} } })]).toEqual([null, null]);
});

test("a card tells the paths, the returns and the sources, and links no script", async () => {
  const screen = await render(
    <ForecastCard
      payload={{
        cohort: { area: "Dubai Marina", beds: 2, price: 2_450_000 },
        growth: { base_pct: 5.2, low_pct: -1, high_pct: 8 },
        horizons: { "5y": { base_aed: 3_150_000 } },
        projection: path,
        confidence: { level: "medium" },
        sources: [{ title: "Register", url: "javascript:alert(1)" }],
      }}
    />,
  );
  await expect.element(screen.getByText("DUBAI MARINA · 2 BED · AED 2.45M")).toBeVisible();
  await expect.element(screen.getByText("+5.2% p.a.")).toBeVisible();
  await expect.element(screen.getByText("-1.0% p.a.")).toBeVisible();
  await expect.element(screen.getByRole("cell", { name: "3.15M" })).toBeVisible();
  await expect.element(screen.getByText("CONFIDENCE · MEDIUM")).toBeVisible();
  // The source has a title, but its address is a script, so no link at all may appear on the card.
  expect(screen.getByRole("link").elements()).toEqual([]);
  expect(screen.getByText("LOW · 5Y").elements()).toHaveLength(1);
});

// The second case has too little evidence of its own, yet its comparison is still drawn, and the
// fraction 0.041 is told as a percentage.
test.each([
  [
    { status: "insufficient_evidence_with_illustrative" },
    "Registered cohort data is insufficient for a statistically grounded historical forecast.",
  ],
  [{ insufficient: true, comparison: { horizon_years: 5, items: [{ area: "JVC", base_cagr: 0.041 }] } }, "+4.1%"],
])("%j", async (payload, text) => {
  const screen = await render(<ForecastCard payload={payload} />);
  await expect.element(screen.getByText(text)).toBeVisible();
});

import type { MarketTrendChart } from "../../chat/directives/chartDirective";
import { asList, asNumber, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import type { ChartSeries, ChartSpec, ChartType } from "../../ui/charts/chartSpec";
import { SQFT_PER_SQM } from "../../ui/formats/areaUnits";
import { fetchMarketApi } from "./marketRequests";

/** What the register's figures are called. */
export const MARKET_METRIC_LABELS = {
  registered_sales: "Registered sales",
  median_sale_price: "Median sale price",
  avg_price_per_sqft: "Avg sale price / sq.ft",
  avg_price_per_sqm: "Avg sale price / sqm",
  gross_sales_value_aed: "Gross sales value",
  offplan_vs_ready: "Off-plan vs ready",
} as const;

type MarketMetric = keyof typeof MARKET_METRIC_LABELS;

interface TrendOptions {
  /** One of the metrics above; anything else counts as registered sales. */
  metric?: string;
  area?: string;
  title?: string;
}

interface TrendFigures {
  type: ChartType;
  unit: string;
  series: ChartSeries[];
}

const isMetric = (metric = ""): metric is MarketMetric => Object.hasOwn(MARKET_METRIC_LABELS, metric);

/** How many or how much there was; a month that doesn't say had none. */
const count = (value: unknown) => (typeof value === "number" && Number.isFinite(value) ? value : 0);

/** A price, which a month may lack. */
const measure = (value: unknown) => asNumber(value) ?? null;

function pricePerSqft(month: ReplyRecord): number | null {
  const perSqft = measure(month.avg_price_per_sqft) ?? 0;
  if (perSqft > 0) return perSqft;
  const perSqm = measure(month.avg_price_per_sqm) ?? 0;
  return perSqm > 0 ? Math.round(perSqm / SQFT_PER_SQM) : null;
}

function trendFigures(metric: MarketMetric, months: readonly ReplyRecord[]): TrendFigures {
  const name = MARKET_METRIC_LABELS[metric];
  const counts = (field: string) => months.map((month) => count(month[field]));
  // Without a sale there is no price: a gap in the line, not a fall to nothing.
  const prices = (read: (month: ReplyRecord) => number | null) => [
    { name, data: months.map((month) => (count(month.registered_sales) > 0 ? read(month) : null)) },
  ];
  switch (metric) {
    case "offplan_vs_ready":
      return {
        type: "stacked_bar",
        unit: "sales",
        series: [
          { name: "Off-plan", data: counts("offplan_sales") },
          { name: "Ready", data: counts("ready_sales") },
        ],
      };
    case "median_sale_price":
      return { type: "line", unit: "AED", series: prices((month) => measure(month.median_sale_price)) };
    case "avg_price_per_sqft":
      return { type: "line", unit: "AED/sq.ft", series: prices(pricePerSqft) };
    case "avg_price_per_sqm":
      return { type: "line", unit: "AED/sqm", series: prices((month) => measure(month.avg_price_per_sqm)) };
    case "gross_sales_value_aed":
      return { type: "bar", unit: "AED", series: [{ name, data: counts("gross_sales_value_aed") }] };
    case "registered_sales":
      return { type: "bar", unit: "sales", series: [{ name, data: counts("registered_sales") }] };
  }
}

const hasFigure = ({ series }: TrendFigures) => series.some(({ data }) => data.some((value) => (value ?? 0) > 0));

/** The chart of a monthly register answer, or null when there is nothing to draw. */
export function marketTrendChart(payload: ReplyRecord, options: TrendOptions = {}): ChartSpec | null {
  const months = asList(payload.months).map(asRecord);
  if (payload.provider === "ADREC_PUBLIC" || !months.some((month) => count(month.registered_sales) > 0)) return null;

  const metric = isMetric(options.metric) ? options.metric : "registered_sales";
  const figures = trendFigures(metric, months);
  if (metric.startsWith("avg_price") && !hasFigure(figures)) return null;

  const x = months.map(({ month }) => String(month ?? ""));
  const area = options.area || asText(asRecord(payload.filters).area);
  const coverage = asRecord(payload.coverage);
  return {
    ...figures,
    title: options.title || `${MARKET_METRIC_LABELS[metric]} — ${area || "Dubai"}`,
    x,
    source: "Dubai Land Department — registered transactions",
    windowRange: x.length > 1 ? `${x[0]} — ${x.at(-1)}` : x[0],
    estimate: false,
    partialMonth: asText(coverage.partial_month) || null,
    missingMonths: asList(coverage.missing_months).map(String),
  };
}

/** Asks the register for the months of a reply's trend chart and draws them; fails when the request does. */
export async function fetchMarketTrendChart(chart: MarketTrendChart): Promise<ChartSpec | null> {
  return marketTrendChart(await fetchMarketApi({ ...chart, kind: "trend" }), chart);
}

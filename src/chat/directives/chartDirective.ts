import { asList, asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { ChartSeries, ChartSpec } from "../../ui/charts/chartSpec";
import { marketEmirate } from "./emirates";
import { MARKET_USAGES, type MarketUsage, monthRange } from "./marketDirectives";
import { clippedText, exactChoice, plainText, recordOrNull, toFiniteNumber } from "./payloadFields";

export const CHART_TYPES = ["bar", "line", "area", "pie", "stacked_bar"] as const;
export const MARKET_TREND_METRICS = [
  "registered_sales",
  "median_sale_price",
  "avg_price_per_sqft",
  "avg_price_per_sqm",
  "gross_sales_value_aed",
  "offplan_vs_ready",
] as const;

const MAX_LABELS = 60;
const MAX_SERIES = 6;
const MAX_FORECAST_PRICE = 1_000_000_000_000;

/** A chart of registered figures, which the surface fetches itself. */
export interface MarketTrendChart {
  dataset: "market_trend";
  emirate: string;
  metric: (typeof MARKET_TREND_METRICS)[number];
  from: string;
  to: string;
  area: string;
  rooms: string;
  usage: MarketUsage | "";
  title: string;
}

/** A forecast, which the surface asks the back end for. */
export interface ForecastChart {
  dataset: "forecast";
  area: string;
  beds: number | null;
  price_aed: number | null;
  title: string;
}

/** What a reply asks to have drawn; without a `dataset` it brings its own figures. */
export type ChartDirective = MarketTrendChart | ForecastChart | (ChartSpec & { dataset?: undefined });

function marketTrendChart(payload: ReplyRecord): MarketTrendChart | null {
  const months = monthRange(payload);
  if (!months) return null;
  const usage = plainText(payload.usage).trim().toLowerCase();
  return {
    dataset: "market_trend",
    emirate: marketEmirate(payload.emirate),
    metric: exactChoice(MARKET_TREND_METRICS, plainText(payload.metric).trim()) ?? "registered_sales",
    ...months,
    area: clippedText(payload.area, 80),
    rooms: clippedText(payload.rooms, 20),
    usage: MARKET_USAGES.find((known) => known.toLowerCase() === usage) ?? "",
    title: clippedText(payload.title, 120),
  };
}

function forecastChart(payload: ReplyRecord): ForecastChart | null {
  const area = clippedText(payload.area, 80);
  if (!area) return null;
  const beds = toFiniteNumber(payload.beds);
  const price = toFiniteNumber(plainText(payload.price_aed) ? payload.price_aed : payload.price);
  return {
    dataset: "forecast",
    area,
    beds: beds !== null && Number.isInteger(beds) && beds >= 0 && beds <= 20 ? beds : null,
    price_aed: price !== null && price > 0 && price <= MAX_FORECAST_PRICE ? price : null,
    title: clippedText(payload.title, 120),
  };
}

function readSeries(value: unknown, labels: number): ChartSeries | null {
  const series = asRecord(value);
  const data = asList(series.data)
    .map(toFiniteNumber)
    .filter((figure) => figure !== null);
  if (data.length !== labels || asList(series.data).length !== labels) return null;
  return { name: clippedText(series.name, 60) || "Series", data };
}

function drawnChart(payload: ReplyRecord): ChartSpec | null {
  const type = exactChoice(CHART_TYPES, plainText(payload.type).trim());
  const x = asList(payload.x).map((label) => plainText(label).slice(0, 40));
  if (!type || x.length < 1 || x.length > MAX_LABELS) return null;

  const asked = asList(payload.series).slice(0, MAX_SERIES);
  const series = asked.map((one) => readSeries(one, x.length)).filter((one) => one !== null);
  // One series out of step with the labels makes the whole picture untrustworthy.
  if (series.length < asked.length || series.length < 1 || (type === "pie" && series.length > 1)) return null;
  return {
    type,
    title: clippedText(payload.title, 120),
    x,
    series,
    unit: clippedText(payload.unit, 24),
    source: clippedText(payload.source, 160),
    estimate: payload.estimate !== false,
  };
}

export function normalizeChart(value: unknown): ChartDirective | null {
  const payload = recordOrNull(value);
  if (!payload) return null;
  if (payload.dataset === "market_trend") return marketTrendChart(payload);
  if (payload.dataset === "forecast") return forecastChart(payload);
  return drawnChart(payload);
}

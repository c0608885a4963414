/*
 * Turns the cards attached to a chat message into plain objects of labelled figures. The exported
 * function takes whichever parts the message has, in the order market, forecast, chart, and hands
 * each to its own converter. A market payload may give no object, one or several, while a forecast
 * and a House chart give one each. Nothing is kept between calls.
 */
import type { ChatMessage } from "../../chat/memory/chatMessage";
import { asList, asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { ChartSpec } from "../../ui/charts/chartSpec";
import { filtersOf, type MarketPayload } from "../data/marketRecords";
import { horizonOf, isForecastLimited, type MarketForecast, pathAhead } from "../forecast/forecastRecords";
import { isRegisterEmpty, registerStats } from "./marketFigures";

const HORIZONS = ["1y", "3y", "5y", "10y"];

function figuresOfMarket(data: MarketPayload): object[] {
  // A payload that holds records in its items is treated as a bundle: each is converted in turn,
  // however deep, and the bundle's own fields are not read.
  const items = asList(data.items).filter(isRecord) as MarketPayload[];
  if (items.length > 0) return items.flatMap(figuresOfMarket);
  if (data.provider === "ADREC_PUBLIC" || data.kind === "error" || data.kind === "public") return [];
  const { requested_area, area, rooms } = filtersOf(data);
  const about = { area: asText(requested_area) || asText(area), ...(asText(rooms) && { rooms }) };
  if (data.kind === "trend") {
    const months = asList(data.months).map(asRecord);
    // Each month becomes a key with a pair as its value, such as "2025-03": [120, 1500000]; a
    // month listed twice keeps its last pair.
    const figures = months.map(({ month, registered_sales, median_sale_price }) => [
      asText(month),
      [asNumber(registered_sales), asNumber(median_sale_price)],
    ]);
    return [{ ...about, "sales and median price by month": Object.fromEntries(figures) }];
  }
  // A combined answer with a failed half doesn't count as empty, so it goes on to the line below
  // and its "READ FAILED" is passed on instead of a false zero.
  if (isRegisterEmpty(data)) return [{ ...about, "registered records": 0 }];
  return [{ ...about, ...Object.fromEntries(registerStats(data).map(({ label, value }) => [label, value])) }];
}

function figuresOfForecast(forecast: MarketForecast): object {
  const about: ReplyRecord = { forecast: forecast.cohort };
  if (isForecastLimited(forecast)) return { ...about, "too few sales": true };
  const horizons = HORIZONS.flatMap((key) => horizonOf(forecast, key) ?? []);
  // The path is used only when none of the fixed horizons is found. An entry without a year is
  // named by its place, so the third becomes "3y".
  const path = pathAhead(forecast).map(({ year, ...after }, at) => ({ key: `${year || at + 1}y`, ...after }));
  const values = horizons.length > 0 ? horizons : path;
  return {
    ...about,
    "growth a year": forecast.growth ?? forecast.growth_pct,
    "AED after": Object.fromEntries(values.map(({ key, ...after }) => [key, after])),
    "gross yield %": asRecord(forecast.yield).gross_pct,
  };
}

const figuresOfChart = ({ title, x, series }: ChartSpec): object => ({
  chart: title,
  of: x,
  ...Object.fromEntries(series.map(({ name, data }) => [name, data])),
});

/** What the House's cards below a message show, in few words; a chart that a reply drew itself is no figure of the House. */
export const cardFigures = ({ market, forecast, chart, isHouseChart }: ChatMessage): object[] => [
  ...(market ? figuresOfMarket(market) : []),
  ...(forecast ? [figuresOfForecast(forecast)] : []),
  ...(chart && isHouseChart ? [figuresOfChart(chart)] : []),
];

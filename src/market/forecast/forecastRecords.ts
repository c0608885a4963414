import type { ForecastChart } from "../../chat/directives/chartDirective";
import { askHouse } from "../../session/requests/askHouse";
import { asList, asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { abbreviateNumber } from "../../ui/charts/abbreviateNumber";

declare module "../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    forecast?: MarketForecast;
  }
}

/** How the House sees the value of a home, or of homes like it, over the next years. Every member may be missing. */
export type MarketForecast = ReplyRecord;

/** The first of these members that is a number. */
export const numberIn = (record: ReplyRecord, ...names: string[]): number | undefined =>
  names.map((name) => asNumber(record[name])).find((value) => value !== undefined);

/** A rate with its sign, such as "+5.2%". */
export const signedPercent = (value: number | undefined): string =>
  value === undefined ? "—" : `${value > 0 ? "+" : ""}${value.toFixed(1)}%`;

/** An amount in few characters, with its currency where that isn't clear. */
export const shortAmount = (value: number | undefined, currency = ""): string =>
  value === undefined ? "—" : [currency, abbreviateNumber(value)].filter(Boolean).join(" ");

/** A member's name as a label: "entry_costs_pct" is "ENTRY COSTS PCT". */
export const upperLabel = (name: unknown): string =>
  String(name ?? "")
    .replaceAll("_", " ")
    .trim()
    .toUpperCase();

export interface ProjectionPoint {
  /** Counted from now; some forecasts write it as "Y3". */
  year: string;
  downside?: number;
  low?: number;
  base?: number;
  high?: number;
  rent?: number;
}

const readProjection = (value: unknown): ProjectionPoint[] =>
  asList(value)
    .map(asRecord)
    .map((point) => ({
      year: String(point.year ?? "").replace(/^y/i, ""),
      downside: numberIn(point, "value_downside", "value_downside_aed"),
      low: numberIn(point, "value_low", "value_low_aed"),
      base: numberIn(point, "value_base", "value_base_aed"),
      high: numberIn(point, "value_high", "value_high_aed"),
      rent: numberIn(point, "cum_rent_base", "cum_rent_base_aed"),
    }));

export const longPath = (forecast: MarketForecast) => readProjection(forecast.projection_10y);
export const shortPath = (forecast: MarketForecast) => readProjection(forecast.projection);
/** As far as it looks ahead. */
export const pathAhead = (forecast: MarketForecast) =>
  asList(forecast.projection_10y).length > 0 ? longPath(forecast) : shortPath(forecast);

export interface ForecastHorizon {
  key: string;
  downside?: number;
  conservative?: number;
  base?: number;
  optimistic?: number;
  rent?: number;
}

/** What is foreseen after so many years; undefined when nothing is. */
export function horizonOf(record: ReplyRecord, key: string): ForecastHorizon | undefined {
  const horizon = asRecord(record.horizons)[key];
  if (!isRecord(horizon)) return undefined;
  return {
    key,
    downside: numberIn(horizon, "downside_value_aed", "downside_aed"),
    conservative: numberIn(horizon, "conservative_value_aed", "conservative_aed", "low_value_aed"),
    base: numberIn(horizon, "base_value_aed", "base_aed"),
    optimistic: numberIn(horizon, "optimistic_value_aed", "optimistic_aed", "high_value_aed"),
    rent: numberIn(horizon, "cumulative_gross_rent_aed", "cum_rent_base_aed"),
  };
}

/** Registered evidence is too thin to foresee anything from. */
export const isForecastLimited = ({ insufficient, status }: MarketForecast): boolean =>
  Boolean(insufficient) || status === "insufficient" || status === "insufficient_evidence_with_illustrative";

/** The forecast that a card in the conversation carries; null for any other card. */
export function forecastFromInlineCard(card: unknown): MarketForecast | null {
  const { card_type, data } = asRecord(card);
  if (card_type !== "market_forecast_card") return null;
  const { record, chart } = asRecord(data);
  if (!isRecord(record) && !isRecord(chart)) return null;
  const given = asRecord(record);
  const rates = asRecord(given.growth_pct);
  const history = asRecord(asRecord(chart).series).history;
  return {
    ...given,
    ...(given.status === "insufficient" && { insufficient: true }),
    ...(!given.growth &&
      isRecord(given.growth_pct) && {
        growth: { base_pct: rates.base, low_pct: rates.low, high_pct: rates.high },
      }),
    ...(!given.history && Array.isArray(history) && { history }),
  };
}

/** How sure the House is: a word, or a record with one. */
export const confidenceLevel = (given: unknown): string =>
  (isRecord(given) ? asText(given.level) || asText(given.label) : asText(given)).trim();

/** Asks the House to look ahead; without an area and a price there is nothing to look from. */
export async function fetchForecast({ area, beds, price_aed }: ForecastChart): Promise<MarketForecast | undefined> {
  if (!area || price_aed === null) return undefined;
  const query = new URLSearchParams({ area, ...(beds !== null && { beds: String(beds) }), price: String(price_aed) });
  const reply = await askHouse(`/market/forecast?${query}`);
  return isRecord(reply) ? reply : undefined;
}

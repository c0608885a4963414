import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asList, asNumber, asRecord, asText, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { abbreviateNumber } from "../../ui/charts/abbreviateNumber";
import { numberIn, upperLabel } from "../forecast/forecastRecords";

/** How the House sees the property market. Every member may be missing. */
export type MarketIntelligence = ReplyRecord;

/** Asks the House for its view; null where it has none. */
export async function fetchMarketIntelligence(signal?: AbortSignal): Promise<MarketIntelligence | null> {
  try {
    return asRecord(await askHouse("/market/intelligence", { signal }));
  } catch (failure) {
    if (failure instanceof HouseRefusal && failure.status === 404) return null;
    throw failure;
  }
}

/** A share or an index, and by how many per cent its price has moved. */
export interface QuoteRow {
  symbol: string;
  label: string;
  price?: number;
  /** Over a day, a month and three months. */
  changes: readonly (number | undefined)[];
}

/** The indexes, then the shares. */
export const quoteRows = ({ indexes, tape }: MarketIntelligence): QuoteRow[] =>
  [...asList(indexes), ...asList(tape)].map(asRecord).map((row) => ({
    symbol: asText(row.symbol),
    label: firstText(row, "label", "name"),
    price: asNumber(row.price),
    changes: ["1d", "1m", "3m"].map((span) => numberIn(row, `change_${span}_pct`, `chg_${span}`)),
  }));

/** What the land register counted: whatever it calls it, and how much. */
export const registeredActivity = ({ dld }: MarketIntelligence): [label: string, value: string][] =>
  Object.entries(asRecord(dld)).flatMap(([name, value]) => {
    const figure = asNumber(value);
    const text = figure === undefined ? asText(value).trim() : abbreviateNumber(figure);
    return text ? [[upperLabel(name), text]] : [];
  });

const MOST_POINTS = 8;

export const nearTermPoints = ({ near_term }: MarketIntelligence): string[] =>
  asList(asRecord(near_term).bullets)
    .map((point) => asText(point).trim())
    .filter(Boolean)
    .slice(0, MOST_POINTS);

/** By how much a year prices may rise in an area, in per cent. */
export interface AreaAhead {
  area: string;
  low?: number;
  base?: number;
  high?: number;
}

export const areasAhead = ({ long_term }: MarketIntelligence): AreaAhead[] =>
  asList(asRecord(long_term).areas)
    .map(asRecord)
    .map((given) => ({
      area: asText(given.area),
      low: numberIn(given, "low_cagr_pct", "low_pct"),
      base: numberIn(given, "base_cagr_pct", "base_pct"),
      high: numberIn(given, "high_cagr_pct", "high_pct"),
    }));

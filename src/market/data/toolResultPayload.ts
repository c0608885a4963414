/*
 * Turns the raw results of the market tools into one payload to show and, where there is a trend,
 * a chart. Results are sorted by tool, the most telling one of each is chosen, and sales and rents
 * are merged only if they speak of the same place and usage. Otherwise one kind wins, in the order
 * sales, rents, trend, public report. The accompanying text has no say in the payload; it only
 * picks the metric of the chart.
 */
import { asList, asRecord, firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { ChartSpec } from "../../ui/charts/chartSpec";
import { communityName, comparedText } from "./communityNames";
import { amountIn, asPayload, filtersOf, isPublicSample, type MarketPayload } from "./marketRecords";
import { marketTrendChart } from "./marketTrendChart";
import { mergeSalesAndRents } from "./salesAndRents";

/**
 * Any listed row is enough, even if the result is marked empty. Without rows, the summary must
 * hold at least one key and neither it nor the result may be flagged empty.
 */
function hasContent(result: ReplyRecord): boolean {
  if (["recent", "transactions", "rows"].some((name) => asList(result[name]).length > 0)) return true;
  const summary = asRecord(result.summary);
  return Object.keys(summary).length > 0 && !summary.empty && !result.empty;
}

/** Which homes a result speaks of. */
function scopeOf(result: ReplyRecord): string {
  const filters = filtersOf(result);
  // A serialised list gives a string that === can compare. Missing values get their default first,
  // so a result that names no emirate matches one that says Dubai.
  return JSON.stringify([
    comparedText(result.emirate) || "dubai",
    communityName(firstText(filters, "area_scope", "requested_area", "area")),
    comparedText(filters.usage) || "residential",
  ]);
}

function salesWithRents(sales: ReplyRecord, rents: ReplyRecord): MarketPayload {
  // A public sample on either side stands for the whole answer; it is not merged with register
  // figures.
  const sample = [sales, rents].find(isPublicSample);
  if (sample) return asPayload("comps_and_rents", sample);
  const [sold, leased] = [comparedText(filtersOf(sales).rooms), comparedText(filtersOf(rents).rooms)];
  // Equal rooms aren't enough: without a single matching lease there is no narrowed rent, and the
  // merge must turn to wider figures.
  const filtered = sold === leased && amountIn(asRecord(rents.summary), "contracts") > 0;
  // If only the sales name a room count, the halves are comparable but not filtered: wider rents
  // may be shown, yet no yield or estimate. If they name different counts, no rent is shown beside
  // the sales.
  return mergeSalesAndRents({
    sales,
    rents,
    scope: {
      filtered,
      comparable: !sold || !leased || sold === leased,
      roomsAsked: Boolean(sold || leased || rents.room_filter_applied),
      mayYield: filtered,
    },
  });
}

/** What a member's words want to see of the months; the first that fits. */
const METRICS: readonly [pattern: RegExp, metric: string][] = [
  [/\b(sqm|sq\.? *m|square *(meter|metre)s?)\b/, "avg_price_per_sqm"],
  [/\b(psf|sq\.? *ft|square *(foot|feet))\b/, "avg_price_per_sqft"],
  [/\b(off[ -]?plan|ready +vs)\b/, "offplan_vs_ready"],
  [
    /\b(gross sales? value|total (sales?|transaction) values?|sales? value in aed|transaction values?)\b/,
    "gross_sales_value_aed",
  ],
  [/\b(prices?|median|appreciation|value trend)\b/, "median_sale_price"],
];

interface ToolResult {
  tool: string;
  data: unknown;
}

/** The figures and the chart of a reply's own market research. */
export function buildMarketPayloadFromToolResults(
  results: readonly ToolResult[],
  text = "",
): { market: MarketPayload | null; chart: ChartSpec | null } {
  // Failed calls and answers that aren't records are dropped here, so the steps below needn't
  // check for them.
  const of = (tool: string) =>
    results
      .filter((each) => each.tool === tool && isRecord(each.data) && !each.data.error)
      .map(({ data }) => asRecord(data));
  // An empty answer is still better than none: if no result has content, the first is kept, and
  // null means the tool gave nothing usable.
  const best = (found: readonly ReplyRecord[]) => found.find(hasContent) ?? found[0] ?? null;
  const all = { comps: of("market_comps"), rents: of("market_rents"), trend: of("market_trend") };
  const [sales, rents, months, reported] = [all.comps, all.rents, all.trend, of("market_public")].map(best);

  let market: MarketPayload | null = null;
  // When the places differ, sales win and the rents don't enter the main figures.
  if (sales && rents && scopeOf(sales) === scopeOf(rents)) market = salesWithRents(sales, rents);
  else if (sales) market = asPayload("comps", sales);
  else if (rents) market = asPayload("rents", rents);
  else if (months) market = asPayload("trend", months);
  else if (reported) market = asPayload("public", reported);
  if (market) {
    // With several results of one kind the whole list is attached, the chosen one included,
    // whichever kind the payload itself has.
    for (const [kind, found] of Object.entries(all)) if (found.length > 1) market[`${kind}_comparisons`] = found;
    // A payload that is already the public report doesn't get itself attached again.
    if (reported && market.kind !== "public") market.public = reported;
  }

  // The patterns are written in lower case and tried in order, so "median price per sqft" gives
  // avg_price_per_sqft before the broader price pattern is reached.
  const metric = METRICS.find(([pattern]) => pattern.test(text.toLowerCase()))?.[1] ?? "registered_sales";
  const area = firstText(filtersOf(months ?? null), "area");
  // The chart depends on the trend alone, so it can accompany a payload of sales or rents.
  return { market, chart: months ? marketTrendChart(months, { metric, area }) : null };
}

/*
 * Turns a register's answer about sales, leases or both into labelled, ready-written figures, and
 * into the lines that name its source and scope. The kind of the payload decides which groups of
 * figures are built; a kind that is neither leases nor the combined one is treated as sales. One
 * choice of leases, either those asked for or the area's, feeds both the figures and the test for
 * emptiness, so the two agree on what was found. All of it is computed from the payload alone,
 * with no state.
 */
import { asNumber, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { SQFT_PER_SQM } from "../../ui/formats/areaUnits";
import { groupedFigure } from "../../ui/formats/moneyText";
import { filtersOf, type MarketPayload } from "../data/marketRecords";

/**
 * A value that gives no number becomes a dash, so that a missing figure is never written as 0.
 */
export const formatWholeNumber = (value: unknown): string => {
  const number = asNumber(value);
  return number === undefined ? "—" : groupedFigure(Math.round(number));
};

/** An amount as the register's cards write it: "2,150,000 AED". */
export const formatAedSuffixed = (value: unknown): string => {
  // The dash is also the sign that there was no number, and it must not get a currency behind it.
  const text = formatWholeNumber(value);
  return text === "—" ? text : `${text} AED`;
};

/** A large amount in few characters: "2.35 bn", "12.5 m". */
export function formatCompactAed(value: unknown): string {
  // The limits are inclusive: 1,000,000 gives "1.0 m", while 999,999 is still written out in
  // groups.
  const amount = asNumber(value);
  if (amount === undefined) return "—";
  if (amount >= 1_000_000_000) return `${(amount / 1_000_000_000).toFixed(2)} bn`;
  return amount >= 1_000_000 ? `${(amount / 1_000_000).toFixed(1)} m` : groupedFigure(Math.round(amount));
}

/**
 * Cuts the text and parses no date, so "2025-03-01T22:00:00Z" gives "2025-03-01" whatever the
 * device's time zone.
 */
export const dayOf = (value: unknown) => asText(value).slice(0, 10);
export const inCapitals = (value: unknown) => asText(value).toUpperCase();

/**
 * The first value that gives a number wins. Zero counts as a number and ends the search.
 */
const first = (...values: unknown[]) => values.map(asNumber).find((value) => value !== undefined);

/** The leases to show: those of the homes asked for, else those of the whole area. */
function rentsShown({ kind, summary, area_wide_summary }: MarketPayload) {
  const own = asRecord(summary);
  const everywhere = asRecord(area_wide_summary);
  // The presence of the key decides, not its value: a filtered count that is there but empty
  // doesn't fall back to the plain count.
  const filtered = "filtered_contracts" in own ? own.filtered_contracts : own.contracts;
  if ((asNumber(filtered) ?? 0) > 0) {
    const rent = "filtered_median_annual_rent" in own ? own.filtered_median_annual_rent : own.median_annual_rent;
    return { contracts: asNumber(filtered), rent: asNumber(rent), areaWide: false };
  }
  // Reached when no lease matched. With filtered_contracts 0 and unfiltered_contracts 40,
  // contracts becomes 40 and areaWide true, so the labels say that the figure is the area's; for
  // the kind "comps" it stays false.
  const contracts = first(own.unfiltered_contracts, everywhere.contracts, own.contracts);
  const rent = first(own.unfiltered_median_annual_rent, everywhere.median_annual_rent, own.median_annual_rent);
  return { contracts, rent, areaWide: kind !== "comps" && (contracts ?? 0) > 0 };
}

interface MarketStat {
  label: string;
  value: string;
  /** The figure that matters most. */
  leading?: boolean;
  note?: string;
}

/**
 * Writes the number as it is, without the rounding and grouping that the amounts get.
 */
const count = (value: number | undefined) => (value === undefined ? "—" : String(value));

function salesStats(payload: MarketPayload, failed: boolean): MarketStat[] {
  const summary = asRecord(payload.summary);
  // Zero and missing are alike here, and either way the row is left out below.
  const perSqm = asNumber(summary.avg_price_per_sqm) || 0;
  // Derived from the price per square metre when the register gives none per square foot: with
  // about 10.76 square feet to the square metre, 20,000 becomes about 1,858.
  const perSqft = asNumber(summary.avg_price_per_sqft) || Math.round(perSqm / SQFT_PER_SQM);
  return [
    { label: "REGISTERED SALES", value: failed ? "READ FAILED" : count(asNumber(summary.registered_sales)) },
    {
      label: "MEDIAN PRICE",
      value: failed ? "UNAVAILABLE" : formatAedSuffixed(summary.median_price),
      leading: !failed,
    },
    ...(perSqm ? [{ label: "AVG AED / SQM", value: formatAedSuffixed(perSqm) }] : []),
    ...(perSqft ? [{ label: "AVG AED / SQ FT", value: formatAedSuffixed(perSqft) }] : []),
  ];
}

function rentStats(payload: MarketPayload, failed: boolean): MarketStat[] {
  // Count, rent and both labels come from one choice, so an area-wide figure can't stand under a
  // label for the homes asked for.
  const { contracts, rent, areaWide } = rentsShown(payload);
  return [
    { label: areaWide ? "AREA-WIDE CONTRACTS" : "CONTRACTS", value: failed ? "READ FAILED" : count(contracts) },
    {
      label: areaWide ? "AREA-WIDE MEDIAN RENT" : "MEDIAN ANNUAL RENT",
      value: failed ? "UNAVAILABLE" : formatAedSuffixed(rent),
      leading: !failed,
    },
  ];
}

function yieldStats(summary: ReplyRecord): MarketStat[] {
  // At most one yield is shown. The one from the register's medians goes before the area's
  // estimate, and only it is marked as leading.
  const gross = asNumber(summary.gross_yield_pct);
  const estimate = asNumber(summary.estimated_area_gross_yield_pct);
  if (gross !== undefined) {
    const note = "Derived from register medians (rent ÷ price)";
    return [{ label: "GROSS YIELD", value: `${gross.toFixed(2)}%`, leading: true, note }];
  }
  if (estimate === undefined) return [];
  return [{ label: "EST. AREA YIELD", value: `${estimate.toFixed(2)}%`, note: "Estimate (area-wide rent)" }];
}

/** The figures of a register's answer, as far as it has them. */
export function registerStats(payload: MarketPayload): MarketStat[] {
  // An error field counts only in the combined kind, where one half may fail while the other still
  // shows its figures.
  const both = payload.kind === "comps_and_rents";
  return [
    ...(payload.kind === "rents" ? [] : salesStats(payload, both && Boolean(payload.comps_error))),
    ...(both || payload.kind === "rents" ? rentStats(payload, both && Boolean(payload.rents_error)) : []),
    ...(both ? yieldStats(asRecord(payload.summary)) : []),
  ];
}

/** How many records the registers hold of what was asked for. */
function recordCount(payload: MarketPayload): number {
  const sales = asNumber(asRecord(payload.summary).registered_sales) ?? 0;
  // Area-wide leases count too: no sales and no matching lease, but 40 leases in the area, make 40
  // records, so such an answer isn't empty.
  const { contracts = 0 } = rentsShown(payload);
  if (payload.kind === "rents") return contracts;
  return payload.kind === "comps_and_rents" ? sales + contracts : sales;
}

/** Whether the registers hold nothing of what was asked for: one that didn't answer may hold it. */
export const isRegisterEmpty = (payload: MarketPayload): boolean =>
  recordCount(payload) === 0 && !(payload.kind === "comps_and_rents" && (payload.comps_error || payload.rents_error));

/** Between which days the register was read. */
function windowOf(name: string, from: unknown, to: unknown, always = false): string {
  // One known end is enough for the window to be written. With neither, it is left out unless
  // always is set, as it is for answers of a single register.
  return from || to || always ? ` · ${name} ${dayOf(from)} — ${dayOf(to)}` : "";
}

export function registerSource({ kind, source, summary }: MarketPayload): string {
  const { window_from, window_to, rents_window_from, rents_window_to } = asRecord(summary);
  const windows =
    kind === "comps_and_rents"
      ? windowOf("SALES WINDOW", window_from, window_to) + windowOf("EJARI WINDOW", rents_window_from, rents_window_to)
      : windowOf("WINDOW", window_from, window_to, true);
  return `SOURCE: ${inCapitals(source) || "DLD OPEN DATA"}${windows}`;
}

/** The area and the months that an answer speaks of. */
export function scopeLabel(payload: MarketPayload): string {
  const { area, from_month, to_month } = filtersOf(payload);
  // The range hangs on its first month: without from_month a to_month alone isn't shown. The
  // filter below then drops empty parts, so no separator is left dangling.
  const months = from_month ? `${asText(from_month)} → ${asText(to_month)}` : "";
  return [inCapitals(area), months].filter(Boolean).join(" · ");
}

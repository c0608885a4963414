/*
 * Joins an answer about sales and one about leases into a single combined payload, either of which
 * may be missing. The caller decides beforehand how far the two halves may be compared, and that
 * scope governs which lease figures are shown and whether a yield is given, estimated or left out.
 * Values both halves could supply are settled by a fixed order of preference, mostly sales before
 * rents. If either half says it needs public figures, a joint fallback is added that tells what to
 * ask for.
 */
import { asList, asNumber, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { amountIn, filtersOf, firstOf, type MarketPayload } from "./marketRecords";

/** How far two answers of the registers speak of the same homes. */
interface SharedScope {
  /** The leases are narrowed as the sales are. */
  filtered: boolean;
  /** The leases may stand beside the sales at all. */
  comparable: boolean;
  /** Homes of a certain size were asked for. */
  roomsAsked: boolean;
  /**
   * Allows gross_yield_pct, and by the same token rules out the estimated one, so a payload never
   * holds both.
   */
  mayYield: boolean;
}

interface SalesAndRents {
  /** Null for a half that failed. */
  sales: ReplyRecord | null;
  rents: ReplyRecord | null;
  scope: SharedScope;
  /** What was asked; empty when nobody asked in so many words. */
  asked?: ReplyRecord;
}

/**
 * Zero is a number here and ends the search; null means that none of the values could be read as
 * one.
 */
const firstNumber = (...values: unknown[]): number | null =>
  values.map(asNumber).find((value) => value !== undefined) ?? null;

/**
 * Gives a percentage with two decimals: 65,000 of 1,200,000 is 0.054166…, which becomes 542 and
 * then 5.42. The whole must not be zero, which callers ensure by checking the price first.
 */
const percent = (part: number, whole: number) => Math.round((part / whole) * 10_000) / 100;

/**
 * Describes what should be looked up publicly, or undefined when neither half asks for it, in
 * which case the payload gets no public_fallback key.
 */
function publicFallback({ sales, rents, asked = {} }: SalesAndRents, area: string): ReplyRecord | undefined {
  const forSales = asRecord(sales?.public_fallback);
  const forRents = asRecord(rents?.public_fallback);
  if (!forSales.needed && !forRents.needed) return undefined;
  // What was asked comes first, then the halves' fallbacks, and the filters they applied come
  // last.
  const scoped = (name: string) =>
    firstOf(asked[name], forSales[name], forRents[name], filtersOf(sales)[name], filtersOf(rents)[name]);
  // Rents lead where both halves are in need, for the reason as well as the focus. Lacking rents
  // beside a sales half means "yields", lacking them without one means "rents", and lacking only
  // sales means "comps".
  return {
    needed: true,
    reason: asText((forRents.needed ? forRents : forSales).reason) || "fallback",
    focus: forRents.needed ? (sales ? "yields" : "rents") : "comps",
    emirate: firstOf(sales?.emirate, rents?.emirate, asked.emirate, forSales.emirate, forRents.emirate, "Dubai"),
    area: firstOf(asked.area, forSales.area, forRents.area, area),
    rooms: scoped("rooms"),
    usage: scoped("usage"),
    months: asList(forSales.months ?? forRents.months),
  };
}

function sourceOf(sales: ReplyRecord | null, rents: ReplyRecord | null): string {
  if (sales && rents) {
    // Each half falls back on its own register's name, so one unnamed source doesn't hide the
    // other.
    return `${asText(sales.source) || "DLD Open Data"} + ${asText(rents.source) || "Ejari Open Data"}`;
  }
  return asText((sales ?? rents)?.source) || "DLD + Ejari Open Data";
}

/** Lays the register of leases beside that of sales. A yield is only worked out where both speak of the same homes. */
export function mergeSalesAndRents(halves: SalesAndRents): MarketPayload {
  const { sales, rents, scope, asked = {} } = halves;
  const sold = asRecord(sales?.summary);
  const leased = asRecord(rents?.summary);
  const everywhere = asRecord(rents?.area_wide_summary);
  // Picks the lease figure to show. Narrowed leases speak for themselves; leases that are merely
  // comparable give way to the wider, unfiltered figure where there is one; otherwise null, so
  // that homes of different sizes never stand side by side.
  const shown = (name: string) => {
    if (scope.filtered) return firstNumber(leased[name]);
    return scope.comparable ? firstNumber(leased[`unfiltered_${name}`], everywhere[name], leased[name]) : null;
  };
  const contracts = shown("contracts");
  const rent = shown("median_annual_rent");
  const price = amountIn(sold, "median_price");
  // The true yield uses this rent of the narrowed leases, while the estimate below uses the shown
  // one, which may cover the whole area.
  const ownRent = amountIn(leased, "median_annual_rent");
  // An area estimate is only open when no size was asked for, since an area-wide rent says little
  // about homes of one size. It also needs both halves.
  const mayEstimate = !scope.roomsAsked && !scope.mayYield && !scope.filtered && scope.comparable && sales && rents;
  const isEstimated = mayEstimate && (contracts ?? 0) > 0 && price > 0 && (rent ?? 0) > 0;

  const [forSales, forRents] = [filtersOf(sales), filtersOf(rents)];
  const area = firstOf(asked.area, forSales.requested_area, forRents.requested_area, forSales.area, forRents.area);
  const fallback = publicFallback(halves, area);
  // Only notes that hold something are carried over, whereas the unfiltered figures below are
  // copied whenever their key exists, even if null.
  const fromRents = ["area_wide_summary", "room_coverage_caveat", "room_coverage_note"].filter((name) => rents?.[name]);
  const unfiltered = ["unfiltered_contracts", "unfiltered_median_annual_rent"].filter((name) => name in leased);
  // Order matters in the spreads: the lease figures come after those of the sales and replace any
  // of the same name. The filtered_ figures always keep the lease register's own numbers, whatever
  // was chosen for display.
  return {
    kind: "comps_and_rents",
    provider: firstOf(sales?.provider, rents?.provider, "DLD"),
    emirate: firstOf(sales?.emirate, rents?.emirate, asked.emirate, "Dubai"),
    filters: {
      ...asRecord(sales?.filters ?? rents?.filters),
      ...(area && { requested_area: area }),
      area,
      ...(asText(asked.rooms) && { rooms: asked.rooms }),
    },
    summary: {
      ...sold,
      contracts,
      median_annual_rent: rent,
      filtered_contracts: firstNumber(leased.contracts),
      filtered_median_annual_rent: firstNumber(leased.median_annual_rent),
      gross_yield_pct: scope.mayYield && price > 0 && ownRent > 0 ? percent(ownRent, price) : null,
      ...(isEstimated && { estimated_area_gross_yield_pct: percent(rent ?? 0, price) }),
      rents_window_from: leased.window_from,
      rents_window_to: leased.window_to,
      ...Object.fromEntries(unfiltered.map((name) => [name, leased[name]])),
    },
    ...Object.fromEntries(fromRents.map((name) => [name, rents?.[name]])),
    ...(fallback && { public_fallback: fallback }),
    recent: asList(sales?.recent),
    source: sourceOf(sales, rents),
  };
}

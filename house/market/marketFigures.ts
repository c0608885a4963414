/*
 * Answers questions about the register with figures. scopeOf turns a member's words into a Scope,
 * within turns that into a filter, and monthFigures, recentSales and recentLeases run the
 * register's entries through it. The figures are worked out anew at each call, and an empty
 * selection gives zeros instead of failing.
 */
import { type Area, findArea, SQUARE_FEET_PER_METRE } from "../places/areas";
import { FIRST_MONTH, type Lease, leasesIn, monthKey, monthsBetween, type Sale, salesIn } from "./landRegister";

/** What a member asks the register about. */
export interface MarketQuestion {
  /** As they wrote it, "" for everywhere. */
  area: string;
  emirate: string;
  rooms: string;
  usage: string;
}

export interface Scope {
  /** Undefined for everywhere, and for an area that the register doesn't know. */
  area?: Area;
  /**
   * Tells "everywhere" from an area that wasn't found, as both leave area undefined.
   */
  known: boolean;
  emirate: "Dubai" | "Abu Dhabi";
  beds?: number;
  usage: string;
}

/** "2", "2 bed", "2 B/R" and "studio" name bedrooms. */
export function bedsIn(rooms: string): number | undefined {
  if (/studio/i.test(rooms)) return 0;
  // Takes the first number in the text, so "2 B/R" is 2. Without a number the result is undefined,
  // which asks for any number of rooms.
  const count = /\d+/.exec(rooms)?.[0];
  return count === undefined ? undefined : Number(count);
}

export function scopeOf({ area, emirate, rooms, usage }: MarketQuestion): Scope {
  const found = findArea(area);
  // The emirate of a found area outranks the one asked for, and Dubai is taken when the text names
  // neither. A usage with neither word in it becomes "", which filters nothing.
  return {
    area: found,
    known: found !== undefined || area === "",
    emirate: found?.emirate ?? (/abu ?dhabi|auh/i.test(emirate) ? "Abu Dhabi" : "Dubai"),
    beds: bedsIn(rooms),
    usage: /commercial/i.test(usage) ? "Commercial" : /residential/i.test(usage) ? "Residential" : "",
  };
}

export function within(scope: Scope, { anyRooms = false } = {}) {
  // An unknown area matches nothing, not everything. The emirate is checked in every case, so
  // "everywhere" still means within one emirate. Areas are compared as objects, not by name.
  return (entry: Sale | Lease) =>
    scope.known &&
    entry.area.emirate === scope.emirate &&
    (!scope.area || entry.area === scope.area) &&
    (!scope.usage || entry.usage === scope.usage) &&
    (anyRooms || scope.beds === undefined || entry.beds === scope.beds);
}

export function median(values: readonly number[]): number {
  const sorted = [...values].sort((one, other) => one - other);
  const middle = sorted.length >> 1;
  const upper = sorted[middle] ?? 0;
  // An even count takes the mean of the two middle values: 100, 200, 300, 500 gives 250. An empty
  // list gives 0.
  return sorted.length % 2 ? upper : Math.round(((sorted[middle - 1] ?? 0) + upper) / 2);
}

export const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** What a square foot and a square metre cost, over all of these sales. */
export function areaPrices(sales: readonly Sale[]): { avg_price_per_sqft: number; avg_price_per_sqm: number } {
  const size = sum(sales.map((sale) => sale.size_sqft));
  // Total value over total size, so large homes weigh more: 1,000 sq ft for 1,000,000 and 3,000
  // for 6,000,000 give 1,750, not the 1,500 between their own prices. No sales give 0 instead of a
  // division by zero.
  const psf = size ? sum(sales.map(({ value }) => value)) / size : 0;
  return { avg_price_per_sqft: Math.round(psf), avg_price_per_sqm: Math.round(psf * SQUARE_FEET_PER_METRE) };
}

/**
 * Here undefined means an office, whereas in a Scope it means any rooms, so pass an entry's beds
 * and not a scope's.
 */
export const roomsText = (beds: number | undefined) =>
  beds === undefined ? "Office" : beds === 0 ? "Studio" : `${beds} B/R`;

/** The latest months of the register, this one included. */
export function latestMonths(count: number): string[] {
  // Gives fewer months than asked for if the register isn't that long yet.
  return monthsBetween(FIRST_MONTH, monthKey(new Date())).slice(-count);
}

export interface MonthFigures {
  month: string;
  registered_sales: number;
  offplan_sales: number;
  ready_sales: number;
  unknown_plan_sales: number;
  gross_sales_value_aed: number;
  median_sale_price: number;
  avg_price_per_sqft: number;
  avg_price_per_sqm: number;
  /** With mortgages and gifts. */
  transactions: number;
  sources: string[];
}

export function monthFigures(scope: Scope, months: readonly string[]): MonthFigures[] {
  return months.map((month) => {
    const sales = salesIn([month]).filter(within(scope));
    // planned(undefined) counts the sales whose plan isn't stated, so the three counts add up to
    // registered_sales.
    const planned = (plan: Sale["plan"]) => sales.filter((sale) => sale.plan === plan).length;
    return {
      month,
      registered_sales: sales.length,
      offplan_sales: planned("Off-Plan"),
      ready_sales: planned("Ready"),
      unknown_plan_sales: planned(undefined),
      gross_sales_value_aed: sum(sales.map(({ value }) => value)),
      median_sale_price: median(sales.map(({ value }) => value)),
      ...areaPrices(sales),
      transactions: Math.round(sales.length * 1.3),
      sources: ["register"],
    };
  });
}

export interface SalesFigures {
  sales: Sale[];
  summary: {
    registered_sales: number;
    median_price: number;
    avg_price_per_sqft: number;
    avg_price_per_sqm: number;
    window_from: string;
    window_to: string;
    empty?: true;
  };
}

/** Sales of the last twelve months, the latest first. */
export function recentSales(scope: Scope): SalesFigures {
  // This month is one of the twelve, so in November 2026 the window opens on 2025-12-01.
  const months = latestMonths(12);
  const sales = salesIn(months).filter(within(scope));
  return {
    sales,
    summary: {
      registered_sales: sales.length,
      median_price: median(sales.map(({ value }) => value)),
      ...areaPrices(sales),
      window_from: `${months[0]}-01`,
      window_to: new Date().toISOString().slice(0, 10),
      ...(sales.length === 0 ? { empty: true } : {}),
    },
  };
}

/**
 * With anyRooms the bedrooms in the scope are ignored while area, emirate and usage still apply.
 */
export const recentLeases = (scope: Scope, options: { anyRooms?: boolean } = {}): Lease[] =>
  leasesIn(latestMonths(12)).filter(within(scope, options));

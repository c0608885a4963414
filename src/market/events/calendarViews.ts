import type { MarketEvent } from "./marketEvents";

/** What a calendar shows: the member's own entries, the markets', or both. */
export const CALENDAR_VIEWS = [
  { view: "my", label: "My calendar", note: "your appointments and personal items only — no market rows" },
  { view: "market", label: "Market", note: "market events only — your own entries are not drawn" },
  { view: "both", label: "Both", note: "your diary with the market overlay on top of it" },
] as const;
export type CalendarViewName = (typeof CALENDAR_VIEWS)[number]["view"];

/** How the market calendar stands. */
export type MarketState = "loading" | "off" | "denied" | "failed" | "unavailable" | "ready";

const isView = (value: unknown): value is CalendarViewName => CALENDAR_VIEWS.some(({ view }) => view === value);

export const viewShowsMine = (view: CalendarViewName) => view !== "market";
export const viewShowsMarket = (view: CalendarViewName) => view !== "my";

const LIMITS = { my: { mine: 3, market: 0 }, market: { mine: 0, market: 4 }, both: { mine: 3, market: 2 } } as const;
/** How many rows of each a day has room for. */
export const viewLimits = (view: CalendarViewName) => LIMITS[view];

/** The view in force: what the member chose here, else what they chose last. Without a market calendar it is theirs. */
export function effectiveView(chosen: unknown, stored: unknown, state: MarketState): CalendarViewName {
  if (state === "off") return "my";
  return [chosen, stored].find(isView) ?? "my";
}

type ByDay = ReadonlyMap<string, readonly MarketEvent[]>;

const NO_EVENTS: readonly MarketEvent[] = [];
export const marketOnDay = (events: ByDay, day: string): readonly MarketEvent[] => events.get(day) ?? NO_EVENTS;

export type MarketBadge = { kind: "none" | "checking" | "unknown" } | { kind: "count"; count: number };

/** How many market events the days on screen hold, or why nobody knows. */
export function marketBadge(state: MarketState, events: ByDay, days: readonly string[]): MarketBadge {
  if (state === "off") return { kind: "none" };
  if (state === "loading") return { kind: "checking" };
  if (state !== "ready") return { kind: "unknown" };
  return { kind: "count", count: days.reduce((count, day) => count + marketOnDay(events, day).length, 0) };
}

import { asList, asNumber, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asId, asTrue, record } from "../../session/requests/replyRecords";

/** What follows the markets, in the order in which it is offered. */
export const MARKET_FEEDS = [
  { name: "economic", label: "Economic", note: "rates, inflation, growth" },
  { name: "earnings", label: "Earnings", note: "company results" },
  { name: "dividends", label: "Dividends", note: "ex-dividend dates" },
  { name: "splits", label: "Splits", note: "share splits" },
  { name: "ipos", label: "Public offerings", note: "new listings" },
] as const;
export type MarketFeed = (typeof MARKET_FEEDS)[number]["name"];

/** These show the companies on the member's watchlist alone. */
const COMPANY_FEEDS: readonly string[] = ["earnings", "dividends", "splits", "ipos"];
export const isCompanyFeed = (feed: string) => COMPANY_FEEDS.includes(feed);

const FEED_MARK: Readonly<Record<string, string>> = {
  economic: "●",
  earnings: "▪",
  dividends: "◦",
  splits: "◇",
  ipos: "△",
};
export const feedMark = (feed: string) => (Object.hasOwn(FEED_MARK, feed) && FEED_MARK[feed]) || "●";

export const IMPACT_LADDER = [
  ["high", "High only"],
  ["medium", "Medium and above"],
  ["low", "Low and above"],
  ["none", "Everything"],
] as const;

export const COUNTRY_CHOICES = [
  ["US", "United States"],
  ["AE", "United Arab Emirates"],
  ["GB", "United Kingdom"],
  ["EU", "Euro area"],
  ["IN", "India"],
  ["CN", "China"],
  ["RU", "Russia"],
  ["SA", "Saudi Arabia"],
  ["DE", "Germany"],
  ["FR", "France"],
  ["JP", "Japan"],
  ["CH", "Switzerland"],
  ["SG", "Singapore"],
  ["HK", "Hong Kong"],
  ["TR", "Turkey"],
  ["PK", "Pakistan"],
  ["EG", "Egypt"],
  ["ZA", "South Africa"],
  ["CA", "Canada"],
  ["AU", "Australia"],
] as const;

export interface MarketEvent extends ReplyRecord {
  id: string;
  /** "2026-12-24", as the grid names its days. */
  day: string;
  feed: string;
  title: string;
}

const readFeedStatus = record({
  selected: asTrue,
  /** "stale" for what was kept, "unavailable" for what couldn't be reached; anything else is current. */
  status: asText,
  age_s: asNumber,
  count: asNumber,
  label: asText,
  scope: asText,
  watchlist_empty: asTrue,
});
export type MarketFeedStatus = ReturnType<typeof readFeedStatus>;

/** What a member follows. A save sends it whole, also what this page doesn't know of it. */
export interface MarketCalendarPrefs extends ReplyRecord {
  feeds: readonly string[];
  countries: readonly string[];
  watchlist: readonly string[];
}

export interface MarketCalendarPayload {
  feeds: Readonly<Record<string, MarketFeedStatus>>;
  /** Undefined when none of the selected feeds was reached: that is no empty calendar. */
  events: readonly MarketEvent[] | undefined;
  /** Undefined when the House doesn't tell them whole: a save would lose the rest. */
  prefs: MarketCalendarPrefs | undefined;
  count: number | undefined;
  scope: { watchlist_empty: boolean; selected_company_feeds: readonly string[] };
}

const isTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((each) => typeof each === "string");

export function readMarketPrefs(value: unknown): MarketCalendarPrefs | undefined {
  if (!isRecord(value)) return undefined;
  const { feeds, countries, watchlist } = value;
  if (!isTexts(feeds) || !isTexts(countries) || !isTexts(watchlist)) return undefined;
  return { ...value, feeds, countries, watchlist };
}

const readEvent = (value: unknown): MarketEvent[] =>
  isRecord(value)
    ? [{ ...value, id: asId(value.id), day: asText(value.day), feed: asText(value.feed), title: asText(value.title) }]
    : [];

/** The House's answer; undefined when it can't be read. */
export function readMarketCalendar(reply: unknown): MarketCalendarPayload | undefined {
  if (!isRecord(reply) || !isRecord(reply.feeds)) return undefined;
  const { feeds, scope, count } = reply;
  const { watchlist_empty, selected_company_feeds } = isRecord(scope) ? scope : {};
  return {
    feeds: Object.fromEntries(
      Object.entries(feeds).flatMap(([feed, status]) => (isRecord(status) ? [[feed, readFeedStatus(status)]] : [])),
    ),
    events: "events" in reply ? asList(reply.events).flatMap(readEvent) : undefined,
    prefs: readMarketPrefs(reply.prefs),
    count: asNumber(count),
    scope: {
      watchlist_empty: watchlist_empty === true,
      selected_company_feeds: asList(selected_company_feeds).map(asText).filter(Boolean),
    },
  };
}

/** The events of each day; one without a day is never drawn. */
export function marketByDay(events: readonly MarketEvent[] | undefined): ReadonlyMap<string, readonly MarketEvent[]> {
  const days = new Map<string, MarketEvent[]>();
  for (const event of events ?? []) {
    if (!event.day) continue;
    const known = days.get(event.day) ?? [];
    days.set(event.day, known);
    known.push(event);
  }
  return days;
}

const LONGEST_SYMBOL = 40;

/** The symbols in what somebody typed, each once. */
export const parseWatchlist = (text: string): string[] => [
  ...new Set(text.split(/[\s,;]+/).flatMap((piece) => piece.toUpperCase().slice(0, LONGEST_SYMBOL) || [])),
];

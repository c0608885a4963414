/*
 * Checks the wording, reading and counting of the market calendar without any network. Most inputs
 * are raw replies passed through the real reader first, so the tests cover how a reply is read
 * together with what is then said of it. Tables of cases hold the boundaries and the odd inputs,
 * and a shared set of feeds serves several tests. A thread through them all is that something
 * unknown must not appear as zero or empty.
 */
import { expect, test } from "vitest";
import { effectiveView, marketBadge } from "./calendarViews";
import { groupThousands, marketDetailFields } from "./eventDetails";
import { ageLabel, degradedFeeds, feedSentence, WATCHLIST_EMPTY, windowSentence } from "./feedWording";
import { marketByDay, parseWatchlist, readMarketCalendar } from "./marketEvents";

const HOUR = 3600;

// The cases sit on both sides of each limit. The limits for hours and days apply after rounding,
// which is why halves such as 89.5 minutes and 35.5 hours are the turning points.
test.each([
  [undefined, "age unknown"],
  [-1, "age unknown"],
  [89, "less than two minutes old"],
  [90, "2 minutes old"],
  [89.49 * 60, "89 minutes old"],
  [89.5 * 60, "1 hour old"],
  [35.49 * HOUR, "35 hours old"],
  [35.5 * HOUR, "1 day old"],
  [36 * HOUR, "2 days old"],
])("events kept for %s seconds are %s", (seconds, text) => expect(ageLabel(seconds)).toBe(text));

/**
 * Both fields are needed before a feed is said to follow nothing, so they are kept together and
 * spread into the feeds below.
 */
const followsNothing = { scope: "watchlist", watchlist_empty: true };
/**
 * Some entries combine conditions to settle which one wins: "lost" has a count of 0 and an empty
 * watchlist, yet must be told as unreachable; "keptEmpty" must tell its age and its empty
 * watchlist, but not its count.
 */
const feeds = {
  reached: { status: "current", count: 1 },
  none: { count: 0 },
  silent: { status: "current" },
  lost: { selected: true, status: "unavailable", count: 0, ...followsNothing },
  kept: { selected: true, status: "stale", age_s: 600, count: 3 },
  keptInSilence: { status: "stale" },
  empty: { count: 0, ...followsNothing },
  keptEmpty: { status: "stale", age_s: 2 * HOUR, count: 0, ...followsNothing },
  ignored: { selected: false, status: "unavailable" },
};
/**
 * The reply is spread last, so a test can replace the feeds or events or add to them. Without
 * changes it is a readable answer that states no count.
 */
const read = (reply: object) => readMarketCalendar({ feeds, events: [], ...reply });

test("a feed tells what is known of it, and nothing unknown as none", () => {
  // Every feed is worded in one go, so a feed added above needs its sentence in the expected
  // object too.
  const known = Object.entries(read({})?.feeds ?? {}).map(([name, status]) => [name, feedSentence(status)]);
  expect(Object.fromEntries(known)).toEqual({
    reached: "1 event",
    none: "no events in this window",
    silent: "not reported",
    lost: "this feed could not be reached, so its events are unknown",
    kept: "showing cached events, 10 minutes old · 3 events",
    keptInSilence: "showing cached events, age unknown",
    empty:
      "your watchlist is empty, so these feeds show nothing — add a symbol and its earnings, dividends, splits and listings appear on the calendar",
    keptEmpty: `showing cached events, 2 hours old · ${WATCHLIST_EMPTY}`,
    ignored: "this feed could not be reached, so its events are unknown",
  });
  expect(feedSentence(undefined)).toBe("not reported");
  // The stale "keptInSilence" and "keptEmpty" and the unavailable "ignored" are left out because
  // they aren't selected; "reached" and others have nothing degraded.
  expect(degradedFeeds(read({})).map(({ feed }) => feed)).toEqual(["lost", "kept"]);
});

// The last three cases show that the sentence is withheld only when three things meet: a count of
// zero, an empty watchlist and at least one selected company feed.
test.each([
  [{}, "not reported"],
  [{ count: 0 }, "no events in this window"],
  [{ count: 1 }, "1 event in this window"],
  // The watchlist's editor says why.
  [{ count: 0, scope: { watchlist_empty: true, selected_company_feeds: ["splits"] } }, ""],
  [{ count: 3, scope: { watchlist_empty: true, selected_company_feeds: ["splits"] } }, "3 events in this window"],
  [{ count: 0, scope: { watchlist_empty: true, selected_company_feeds: [] } }, "no events in this window"],
])("a window with %j: “%s”", (reply, text) => expect(windowSentence(read(reply))).toBe(text));

/**
 * Supplies the fields every event must have and defaults to the economic feed; the event given is
 * spread last and may name another.
 */
const detailsOf = (event: object) =>
  marketDetailFields({ id: "E", day: "2026-12-24", title: "", feed: "economic", ...event }).map(
    ({ label, value }) => `${label}: ${value}`,
  );

// Each expected line also fixes the order of the fields. Beyond the plain feeds, the cases cover a
// pending actual figure, an actual of 0 that must be shown, a number sent as text that must not,
// blank texts that vanish, and a feed name that every object inherits.
test.each([
  [
    {
      country: "US",
      impact: "high",
      detail: { currency: " USD ", previous: 3, estimate: 3.1, change: -0.2, change_percentage: 12345.5, unit: "%" },
    },
    "Country: US · Currency: USD · Previous: 3 · Forecast: 3.1 · Actual: not reported yet · Change: -0.2 · Change %: 12,345.5 · Unit: % · Impact: high",
  ],
  [{ impact: "none", detail: { actual: 0, previous: "3" } }, "Actual: 0 · Impact: not rated"],
  [{}, "Impact: not rated"],
  [
    {
      feed: "earnings",
      symbol: "AAPL",
      detail: { eps_estimated: 1.5, eps_actual: null, revenue_estimated: 94_000_000 },
    },
    "Symbol: AAPL · EPS estimate: 1.5 · Revenue estimate: 94,000,000",
  ],
  [
    {
      feed: "dividends",
      detail: { dividend: 0.25, yield: 1.1, frequency: "Quarterly", record_date: "2026-12-24", payment_date: " " },
    },
    "Amount: 0.25 · Yield: 1.1 · Frequency: Quarterly · Record date: 2026-12-24",
  ],
  [
    { feed: "splits", symbol: "AAPL", detail: { ratio: "2:1", split_type: "stock-split" } },
    "Symbol: AAPL · Ratio: 2:1 · Type: stock-split",
  ],
  [
    {
      feed: "ipos",
      detail: {
        company: "Ostara",
        exchange: "DFM",
        actions: "Priced",
        shares: 1234,
        price_range: "5 - 8",
        market_cap: 12345,
      },
    },
    "Company: Ostara · Exchange: DFM · Action: Priced · Shares: 1234 · Price range: 5 - 8 · Market capitalisation: 12,345",
  ],
  [{ feed: "constructor", symbol: "AAPL", detail: { ratio: "2:1" } }, "Symbol: AAPL"],
])("all that a feed tells of an event: %j", (event, text) => expect(detailsOf(event).join(" · ")).toBe(text));

test("what is read of the House's answer", () => {
  // An empty list is a calendar with nothing in it and must survive as a list, unlike the missing
  // list checked next.
  expect(readMarketCalendar({ feeds: {}, events: [] })?.events).toEqual([]);
  // No feed was reached: that is no empty calendar.
  expect(readMarketCalendar({ feeds: {} })).toMatchObject({ events: undefined });
  // Without feeds the answer as a whole is unreadable, even though it has events.
  expect(readMarketCalendar({ events: [] })).toBeUndefined();
  // The view and currency aren't among the fields the reader checks; they are here to prove that
  // unknown preferences are carried through, since a save sends them back whole.
  const prefs = { feeds: [], countries: ["US"], watchlist: [], view: "my", currency: "AED" };
  expect(read({ prefs })?.prefs).toEqual(prefs);
  // Saved whole, it would lose what wasn't told.
  expect(read({ prefs: { ...prefs, watchlist: undefined } })?.prefs).toBeUndefined();
});

test("symbols are read as they are typed, each once", () => {
  // One line of input covers every separator, a symbol repeated in another case, which is kept at
  // its first place, and one of 50 letters, which is cut to 40.
  expect(parseWatchlist(` aapl, msft;AAPL  0700.hk ${"x".repeat(50)}`)).toEqual([
    "AAPL",
    "MSFT",
    "0700.HK",
    "X".repeat(40),
  ]);
  // Splitting separators alone yields empty pieces, and none of them may become a symbol.
  expect(parseWatchlist(" ,; ")).toEqual([]);
  // Four digits stay ungrouped, five are grouped, the sign doesn't count as a digit and decimals
  // are left alone.
  expect([1234, 12345, -12345, 1234567.25].map(groupThousands)).toEqual(["1234", "12,345", "-12,345", "1,234,567.25"]);
});

test("the calendar's view and the number beside it", () => {
  // With the market calendar off, even an explicit choice gives way to the member's own view.
  expect(effectiveView("both", "market", "off")).toBe("my");
  // "week" is no view, so the stored one takes over; a failed calendar doesn't change the view.
  expect(effectiveView("week", "market", "failed")).toBe("market");
  expect(effectiveView("both", "market", "ready")).toBe("both");
  const event = { id: "E", title: "", feed: "economic" };
  // One event falls on a shown day, one has no day and one lies outside the days asked for, so a
  // correct count can only be 1.
  const days = marketByDay([
    { ...event, day: "2026-12-24" },
    { ...event, day: "" },
    { ...event, day: "2027-02-01" },
  ]);
  const badge = (state: Parameters<typeof marketBadge>[0], ...shown: string[]) => marketBadge(state, days, shown);
  // The empty day is asked for on purpose: the event without a day must not have been filed under
  // it.
  expect(badge("ready", "2026-12-23", "2026-12-24", "")).toEqual({ kind: "count", count: 1 });
  // Once the calendar is ready, zero is a real count and not an unknown.
  expect(badge("ready", "2026-12-25")).toEqual({ kind: "count", count: 0 });
  // The same events are at hand in each of these states, yet no number may be given.
  expect((["off", "loading", "denied", "failed", "unavailable"] as const).map((state) => badge(state).kind)).toEqual([
    "none",
    "checking",
    "unknown",
    "unknown",
    "unknown",
  ]);
});

/*
 * Puts the state of the calendar's feeds into words, for a single feed and for the whole window.
 * Throughout, a missing figure is worded differently from a zero, so that a reader can tell "no
 * events" from "we don't know". Ages are worded on their own and then built into the sentence of a
 * feed whose events were kept.
 */
import type { MarketCalendarPayload, MarketFeedStatus } from "./marketEvents";

export const WATCHLIST_EMPTY =
  "your watchlist is empty, so these feeds show nothing — add a symbol and its earnings, dividends, splits and listings appear on the calendar";

const counted = (count: number, what: string) => `${count} ${what}${count === 1 ? "" : "s"}`;

/** How old kept events are, in words. */
export function ageLabel(seconds: number | undefined): string {
  // Also catches NaN and negative ages, which would otherwise read as fresh.
  if (seconds === undefined || !Number.isFinite(seconds) || seconds < 0) return "age unknown";
  if (seconds < 90) return "less than two minutes old";
  // Both are rounded from the seconds, not from each other. At 90 seconds the minutes already
  // round to 2, so "1 minute" never appears.
  const [minutes, hours] = [Math.round(seconds / 60), Math.round(seconds / 3600)];
  // The limit applies to the rounded value: 89.49 minutes stay "89 minutes", 89.5 become 90 and
  // are told as "1 hour".
  if (minutes < 90) return `${counted(minutes, "minute")} old`;
  // Likewise 35.5 hours round to 36 and move on to days, where 1.479 gives "1 day"; a full 36
  // hours is 1.5 and gives "2 days".
  return `${hours < 36 ? counted(hours, "hour") : counted(Math.round(seconds / 86_400), "day")} old`;
}

const countSentence = (count: number) => (count === 0 ? "no events in this window" : counted(count, "event"));

/** How a feed stands. What isn't known is never told as none. */
export function feedSentence(feed: MarketFeedStatus | undefined): string {
  if (!feed) return "not reported";
  // Must come before the count is looked at, because an unreachable feed may still report 0, which
  // would read as no events.
  if (feed.status === "unavailable") return "this feed could not be reached, so its events are unknown";
  const kept = feed.status === "stale" ? `showing cached events, ${ageLabel(feed.age_s)}` : "";
  const followsNothing = feed.scope === "watchlist" && feed.watchlist_empty;
  // An empty watchlist explains the lack of events better than a count, so it takes its place.
  const what = followsNothing ? WATCHLIST_EMPTY : feed.count === undefined ? "" : countSentence(feed.count);
  // A feed with neither age nor count leaves nothing to join and is told as not reported.
  return [kept, what].filter(Boolean).join(" · ") || "not reported";
}

/**
 * One selected company feed is enough, whatever else is selected.
 */
const isScopedToNothing = ({ scope }: MarketCalendarPayload) =>
  scope.watchlist_empty && scope.selected_company_feeds.length > 0;

/** What the whole window holds, but for an empty watchlist, which its editor tells. */
export function windowSentence(payload: MarketCalendarPayload | undefined): string {
  if (payload?.count === undefined) return "not reported";
  // Only a zero is silenced; events from other feeds are still counted aloud.
  if (payload.count === 0 && isScopedToNothing(payload)) return "";
  return payload.count === 0 ? countSentence(0) : `${countSentence(payload.count)} in this window`;
}

/** The selected feeds whose events aren't current. */
export const degradedFeeds = (payload: MarketCalendarPayload | undefined) =>
  Object.entries(payload?.feeds ?? {}).flatMap(([feed, status]) =>
    status.selected && (status.status === "stale" || status.status === "unavailable") ? [{ ...status, feed }] : [],
  );

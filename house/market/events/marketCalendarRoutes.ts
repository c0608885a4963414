/*
 * Answers the member's market calendar and reads or replaces the choice behind it. A calendar
 * request takes the member's choice, makes up the events of each selected feed that the Desk
 * hasn't lost, and merges them by day. Throughout, undefined events mean "not known" and an empty
 * list means "nothing on", and the reply keeps the two apart.
 */
import { isCompanyFeed, MARKET_FEEDS } from "../../../src/market/events/marketEvents";
import { addDays, houseTimeText } from "../../../src/ui/formats/houseTime";
import { askedDay } from "../../askedDay";
import { askedLimit } from "../../askedLimit";
import type { Routes } from "../../routes";
import { madeUpEvents } from "./madeUpEvents";
import { chooseMarkets, marketChoice } from "./marketChoices";
import { lostFeeds } from "./marketFeedDesk";

/** The House shows what it has kept of this feed for two hours. */
const CACHED = { feed: "dividends", age_s: 7200 };

/** Public dates of the markets, for the member's calendar. */
export const marketCalendarRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  members.get("/calendar/market", ({ seat, given }) => {
    const prefs = marketChoice(store, seat);
    const from = askedDay(given.start) ?? houseTimeText(new Date()).slice(0, 10);
    // The day in "to" is itself left out: 45 days from 2026-11-30 give 2027-01-14.
    const days = { from, to: addDays(from, askedLimit(given.days, 45, 366)) };
    const isEmpty = prefs.watchlist.length === 0;
    const feeds = MARKET_FEEDS.map(({ name, label }) => {
      const selected = prefs.feeds.includes(name);
      const isLost = lostFeeds(house).includes(name);
      const isCached = name === CACHED.feed;
      const events = selected && !isLost ? madeUpEvents(name, prefs, days) : undefined;
      // Told for unselected feeds as well, so that the calendar can offer them. A count left
      // undefined drops out of the JSON.
      const status = {
        selected,
        status: isLost ? "unavailable" : isCached ? "stale" : "current",
        age_s: isCached && !isLost ? CACHED.age_s : undefined,
        count: events?.length,
        label,
        ...(isCompanyFeed(name) && { scope: "watchlist", watchlist_empty: isEmpty }),
      };
      return { name, status, events };
    });
    const selected = feeds.filter(({ status }) => status.selected);
    // An empty list is truthy, so a feed that was reached but has no events still counts as
    // reached.
    const reached = selected.flatMap(({ events }) => (events ? [events] : []));
    const events = reached.flat().sort((one, other) => one.day.localeCompare(other.day));
    // With one of two selected feeds lost and the other empty, the events are [] and there is no
    // count. With both lost, neither field is sent.
    return {
      feeds: Object.fromEntries(feeds.map(({ name, status }) => [name, status])),
      // Nobody knows what a feed holds that wasn't reached.
      ...((reached.length > 0 || selected.length === 0) && { events }),
      ...((events.length > 0 || reached.length === selected.length) && { count: events.length }),
      prefs,
      scope: {
        watchlist_empty: isEmpty,
        selected_company_feeds: selected.map(({ name }) => name).filter(isCompanyFeed),
      },
    };
  });

  members.get("/calendar/market/prefs", ({ seat }) => marketChoice(store, seat));
  members.put("/calendar/market/prefs", ({ seat, given }) => chooseMarkets(store, seat, given));
};

/*
 * Tests the market calendar through its routes, with a new House and a signed-in member for each
 * test. Most tests first choose what to follow, some then lose a feed at the Desk, and they read
 * the calendar back. They pin down three things: events are repeatable, a lost feed is told apart
 * from an empty one, and a refused choice changes nothing.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { COUNTRY_CHOICES } from "../../../src/market/events/marketEvents";
import { asList, asRecord } from "../../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../../testHouse";

let house: TestHouse;
let daniel: string;
beforeEach(async () => {
  house = await openTestHouse();
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

/**
 * 45 days from 30 November end before 14 January, which is why the tests below use "2027-01-14" as
 * the first day outside.
 */
const window = async (start = "2026-11-30") =>
  (await house.get(`/calendar/market?start=${start}&days=45`, daniel)).body;
/**
 * A choice is replaced as a whole, so each call sends all the fields and spreads its changes over
 * everything.
 */
const choose = (given: object) => house.call("PUT", "/calendar/market/prefs", given, daniel);
const everything = {
  feeds: ["economic", "earnings", "dividends", "splits", "ipos"],
  countries: COUNTRY_CHOICES.map(([code]) => code),
  impact_floor: "none",
  watchlist: ["AAPL", "0700.HK"],
  view: "both",
};

test("events of every country and any symbol, the same each time, in the days asked for", async () => {
  expect((await choose(everything)).body).toEqual(everything);
  const all = await window();
  expect(all.prefs).toEqual(everything);
  const events = asList(all.events).map(asRecord);
  // Company events have no country and releases have no symbol; filter(Boolean) drops those gaps
  // before comparing.
  expect(new Set(events.map(({ country }) => country).filter(Boolean))).toEqual(new Set(everything.countries));
  // A quarterly date needn't fall within 45 days. This holds for these symbols and this start, as
  // their dates are fixed by name, but another symbol may have no event here.
  expect(new Set(events.map(({ symbol }) => symbol).filter(Boolean))).toEqual(new Set(everything.watchlist));
  expect(new Set(events.map(({ id }) => id)).size).toBe(events.length);
  expect(events.every(({ day }) => String(day) >= "2026-11-30" && String(day) < "2027-01-14")).toBe(true);
  expect(await window()).toEqual(all);
  // Another month shows the days that both hold alike.
  const january = asList((await window("2026-12-28")).events).map(asRecord);
  expect(january.filter(({ day }) => String(day) < "2027-01-14")).toEqual(
    events.filter(({ day }) => String(day) >= "2026-12-28"),
  );

  await choose({ ...everything, countries: ["US"], impact_floor: "high", watchlist: [] });
  const few = await window();
  // Company events carry no impact, so the watchlist must be empty here, or undefined would join
  // the set.
  expect(new Set(asList(few.events).map((event) => asRecord(event).impact))).toEqual(new Set(["high"]));
  expect(few.scope).toEqual({ watchlist_empty: true, selected_company_feeds: everything.feeds.slice(1) });
});

test("a feed that the Desk has lost is no empty one", async () => {
  await choose({ ...everything, feeds: ["economic", "dividends"] });
  await house.atDesk("/market-feeds/economic", { reached: false });
  const some = await window();
  expect(some.feeds).toMatchObject({
    economic: { selected: true, status: "unavailable" },
    dividends: { status: "stale", age_s: 7200, count: asList(some.events).length },
    splits: { selected: false },
  });
  // Dividends are reached but have nothing to show, while the economic feed is lost: the events
  // are an empty list, and a count of 0 would claim too much.
  await choose({ ...everything, feeds: ["economic", "dividends"], watchlist: [] });
  expect(await window()).not.toHaveProperty("count");
  await house.atDesk("/market-feeds/dividends", { reached: false });
  expect(await window()).not.toHaveProperty("events");
  // With no feed selected nothing is unknown, so the empty list and the 0 are both told, although
  // two feeds are still lost.
  await choose({ ...everything, feeds: [] });
  expect(await window()).toMatchObject({ events: [], count: 0 });
});

test("a choice with anything unknown is refused, and the one before it stays", async () => {
  await choose(everything);
  for (const wrong of [
    { feeds: ["weather"] },
    { countries: "US" },
    { impact_floor: "" },
    { watchlist: ["two words"] },
    { view: "week" },
  ]) {
    expect((await choose({ ...everything, ...wrong })).status).toBe(400);
  }
  // Reads the choice back after all five refusals, so a partly saved one would show.
  expect((await house.get("/calendar/market/prefs", daniel)).body).toEqual(everything);
});

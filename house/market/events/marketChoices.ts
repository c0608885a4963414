/*
 * Keeps what each account wants to see of the markets. chooseMarkets checks the whole choice and
 * only then writes it; marketChoice reads it back, or gives the default to an account that has
 * never chosen. Each account has one record, which later choices overwrite.
 */
import { CALENDAR_VIEWS } from "../../../src/market/events/calendarViews";
import { COUNTRY_CHOICES, IMPACT_LADDER, MARKET_FEEDS } from "../../../src/market/events/marketEvents";
import { asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { findSeatByCode, type Seat } from "../../accounts";
import { jsonRecords } from "../../jsonRecords";
import { Refusal } from "../../refusal";
import type { Store } from "../../store";

/** What a member's calendar shows of the markets. */
export interface MarketChoice {
  feeds: readonly string[];
  countries: readonly string[];
  impact_floor: string;
  watchlist: readonly string[];
  view: string;
}

const choices = jsonRecords<MarketChoice>("market choice");

const UNCHOSEN: MarketChoice = {
  feeds: ["economic", "earnings", "dividends"],
  countries: ["US", "AE"],
  impact_floor: "high",
  watchlist: [],
  view: "my",
};

export function marketChoice(store: Store, seat: Pick<Seat, "account_id">): MarketChoice {
  // Names the five fields one by one so that the record's id and account_id stay out of the reply.
  const { feeds, countries, impact_floor, watchlist, view } = choices.of(store, seat)[0] ?? UNCHOSEN;
  return { feeds, countries, impact_floor, watchlist, view };
}

const FEEDS: readonly string[] = MARKET_FEEDS.map(({ name }) => name);
const COUNTRIES: readonly string[] = COUNTRY_CHOICES.map(([code]) => code);
const FLOORS: readonly string[] = IMPACT_LADDER.map(([impact]) => impact);
const VIEWS: readonly string[] = CALENDAR_VIEWS.map(({ view }) => view);
/**
 * One to 40 characters without a space. Any such text will do: "0700.HK" passes and "two words"
 * doesn't.
 */
const isSymbol = (text: string) => /^\S{1,40}$/.test(text);

/** Each entry of a list once; a list with anything else in it is refused. */
function listed(value: unknown, isKnown: (text: string) => boolean, what: string): string[] {
  // An empty list passes, which is how a member follows nothing.
  if (!Array.isArray(value) || !value.every((each) => isKnown(asText(each)))) throw new Refusal(400, `Name ${what}.`);
  // Repeats go and the first of each keeps its place: US, AE, US becomes US, AE.
  return [...new Set<string>(value)];
}

function oneOf(value: unknown, known: readonly string[], what: string): string {
  const text = asText(value);
  if (!known.includes(text)) throw new Refusal(400, `Name ${what}: ${known.join(", ")}.`);
  return text;
}

/** Takes the place of all that was chosen before. */
export function chooseMarkets(store: Store, seat: Pick<Seat, "account_id">, given: ReplyRecord): MarketChoice {
  // Every field is checked before the store is touched. The first wrong one throws, so the earlier
  // choice stays as it was.
  const chosen: MarketChoice = {
    feeds: listed(given.feeds, (feed) => FEEDS.includes(feed), "the feeds to follow"),
    countries: listed(given.countries, (country) => COUNTRIES.includes(country), "the countries to follow"),
    impact_floor: oneOf(given.impact_floor, FLOORS, "how much a release must weigh"),
    watchlist: listed(given.watchlist, isSymbol, "the symbols to follow"),
    view: oneOf(given.view, VIEWS, "a view"),
  };
  // Changing the record that is there keeps it at one for each account; marketChoice reads only
  // the first.
  const known = choices.of(store, seat)[0];
  if (known) choices.change(store, known.id, chosen);
  else choices.create(store, { ...chosen, account_id: seat.account_id });
  return chosen;
}

export function seedMarketChoices(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  // Goes through chooseMarkets, so the seeded choice has to pass the same checks as a member's.
  // Without that seat nothing is seeded.
  if (layla) chooseMarkets(store, layla, { ...UNCHOSEN, watchlist: ["OSTR.AE", "GCRB.AE"] });
}

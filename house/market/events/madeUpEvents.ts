/*
 * Makes up market events for the calendar without storing any. madeUpEvents sends the economic
 * feed through the chosen countries and the other feeds through the watchlist; both paths get
 * their days from datesOf and then fill in the figures. All chance is drawn from generators named
 * after the country or symbol and the subject, so the same question gets the same dates and
 * figures. Only today's date changes an answer, because results are added once a day is past.
 * Changing a name or the order of draws changes the events.
 */
import {
  COUNTRY_CHOICES,
  IMPACT_LADDER,
  type MarketEvent,
  type MarketFeed,
} from "../../../src/market/events/marketEvents";
import { houseTimeText } from "../../../src/ui/formats/houseTime";
import { chance, pick } from "../../chance";
import { monthsBetween, roundTo } from "../landRegister";
import type { MarketChoice } from "./marketChoices";

/** The days asked for: from the first on, up to but without the last. */
export interface Days {
  from: string;
  to: string;
}

/**
 * Counts months without a break across years, so that a rhythm runs on over New Year: "2026-11" is
 * 24322 and "2027-02" is 24325, which leave the same remainder when divided by 3.
 */
const monthNumber = (month: string) => Number(month.slice(0, 4)) * 12 + Number(month.slice(5)) - 1;
const twoDigits = (number: number) => String(number).padStart(2, "0");

/** When something falls that comes every so many months: always on the same day, or the Monday after it. */
function datesOf(name: string, every: number, { from, to }: Days): string[] {
  const random = chance(name);
  // Which of the months in the cycle it falls in: with every 3 this is 0, 1 or 2, and with every 1
  // it is 0, so each month matches.
  const turn = Math.floor(random() * every);
  // From 2 to 26. Even moved on by two days it is at most 28, so the date exists in February too
  // and never slips into the next month.
  const usual = 2 + Math.floor(random() * 25);
  return monthsBetween(from.slice(0, 7), to.slice(0, 7))
    .filter((month) => monthNumber(month) % every === turn)
    .map((month) => {
      // Saturday (6) moves on two days and Sunday (0) one. Noon in UTC keeps the weekday that of
      // the written date, whatever the machine's time zone.
      const weekday = new Date(`${month}-${twoDigits(usual)}T12:00:00Z`).getUTCDay();
      return `${month}-${twoDigits(usual + ({ 6: 2, 0: 1 }[weekday] ?? 0))}`;
    })
    .filter((day) => day >= from && day < to);
}

interface Release {
  what: string;
  impact: "high" | "medium" | "low" | "none";
  /** In months. */
  every: number;
  /** About what it comes to. */
  level: number;
  /**
   * Figures are rounded to a multiple of this.
   */
  step: number;
  unit?: string;
}

const RELEASES: readonly Release[] = [
  { what: "rate decision", impact: "high", every: 2, level: 4, step: 0.25, unit: "%" },
  { what: "inflation", impact: "high", every: 1, level: 2.8, step: 0.1, unit: "%" },
  { what: "payrolls", impact: "high", every: 1, level: 142_000, step: 1000 },
  { what: "economic growth", impact: "high", every: 3, level: 2.4, step: 0.1, unit: "%" },
  { what: "retail sales", impact: "medium", every: 1, level: 3.1, step: 0.1, unit: "%" },
  { what: "consumer confidence", impact: "medium", every: 1, level: 98, step: 0.1 },
  { what: "business activity", impact: "medium", every: 1, level: 52, step: 0.1 },
  { what: "house prices", impact: "medium", every: 1, level: 4.6, step: 0.1, unit: "%" },
  { what: "industrial output", impact: "low", every: 1, level: 1.7, step: 0.1, unit: "%" },
  { what: "producer prices", impact: "low", every: 1, level: 2.1, step: 0.1, unit: "%" },
  { what: "trade balance", impact: "low", every: 1, level: 8200, step: 100, unit: "m" },
  { what: "money supply", impact: "none", every: 1, level: 5.2, step: 0.1, unit: "%" },
  { what: "bond auction", impact: "none", every: 1, level: 4.2, step: 0.05, unit: "%" },
];

const SHORT_NAMES: Readonly<Record<string, string>> = { US: "US", AE: "UAE", GB: "UK" };
/**
 * Pairs of country and currency, split into a lookup. A country that isn't in it has an undefined
 * currency.
 */
const CURRENCIES: Readonly<Record<string, string>> = Object.fromEntries(
  "US USD AE AED GB GBP EU EUR IN INR CN CNY RU RUB SA SAR DE EUR FR EUR JP JPY CH CHF SG SGD HK HKD TR TRY PK PKR EG EGP ZA ZAR CA CAD AU AUD"
    .match(/\w+ \w+/g)
    ?.map((pair) => pair.split(" ")) ?? [],
);

/**
 * Multiplying by a step such as 0.1 leaves tails like 0.30000000000000004; this cuts them to two
 * decimals.
 */
const exact = (number: number) => Number(number.toFixed(2));
/**
 * Between 85% and 115% of the level, on its step: a level of 4 with step 0.25 gives 3.5 to 4.5.
 * The name alone settles where in that range.
 */
const around = (name: string, { level, step }: Pick<Release, "level" | "step">) =>
  exact(roundTo(step, level * (0.85 + chance(name)() * 0.3)));

function releasesOf(country: string, floor: string, days: Days, today: string): MarketEvent[] {
  const ladder: readonly string[] = IMPACT_LADDER.map(([impact]) => impact);
  // The ladder begins with the heaviest impact, so a release passes if it stands no further down
  // than the floor. The floor "high" lets only "high" through.
  const isHeavy = ({ impact }: Release) => ladder.indexOf(impact) <= ladder.indexOf(floor);
  const name = SHORT_NAMES[country] ?? COUNTRY_CHOICES.find(([code]) => code === country)?.[1] ?? country;
  return RELEASES.filter(isHeavy).flatMap((release) => {
    const { what, impact, every, unit } = release;
    return datesOf(`${country} ${what}`, every, days).map((day) => {
      // Numbers the releases of one kind so that neighbours differ by 1. A two-monthly release in
      // November 2026 has 24322 / 2 = 12161 and its previous figure is drawn for 12160, the very
      // number September had as its actual. That is how each previous figure agrees with the
      // release before it.
      const figure = (turn: number) =>
        around(`${country} ${what} ${monthNumber(day.slice(0, 7)) / every - turn}`, release);
      const [previous, actual] = [figure(1), figure(0)];
      const change = exact(actual - previous);
      const told = { actual, change, change_percentage: exact((change / previous) * 100) };
      // The estimate lies midway between the previous and the actual figure, on the step. The
      // actual one and its change are added only from the day after the release; spreading false
      // adds nothing.
      const detail = {
        currency: CURRENCIES[country],
        previous,
        estimate: exact(roundTo(release.step, (previous + actual) / 2)),
        unit,
        ...(day < today && told),
      };
      // One kind of release falls at most once a month in a country, so these three parts make the
      // id unique.
      return {
        id: `${country}-${what}-${day}`,
        day,
        feed: "economic",
        title: `${name} ${what}`,
        country,
        impact,
        detail,
      };
    });
  });
}

/** What a company does every so many months, and what its feed tells of that. */
interface CompanyDate {
  what: string;
  every: number;
  /**
   * Draws from random in a fixed order. An extra draw put in front of the others would change all
   * the figures after it.
   */
  detail: (random: () => number, day: string, isPast: boolean, company: string) => object;
}

const amount = (random: () => number, most: number) => exact(0.1 + random() * most);

const COMPANY_DATES: Readonly<Record<Exclude<MarketFeed, "economic">, CompanyDate>> = {
  earnings: {
    what: "results",
    every: 3,
    detail: (random, _day, isPast) => {
      // Estimates are drawn first. Past results are worked out from them, 4% and 2% higher, so
      // they need no draws and the estimates stay the same once the day is over.
      const [eps, revenue] = [amount(random, 4), Math.round(random() * 9000) * 1_000_000];
      return {
        eps_estimated: eps,
        revenue_estimated: revenue,
        ...(isPast && { eps_actual: exact(eps * 1.04), revenue_actual: Math.round(revenue * 1.02) }),
      };
    },
  },
  dividends: {
    what: "dividend",
    every: 3,
    // datesOf gives no day after the 28th, so the payment never comes before the record date.
    detail: (random, day) => ({
      dividend: amount(random, 1),
      yield: amount(random, 6),
      frequency: "Quarterly",
      record_date: day,
      payment_date: `${day.slice(0, 8)}28`,
    }),
  },
  splits: {
    what: "share split",
    every: 18,
    detail: (random) => ({ ratio: pick(["2:1", "3:1", "5:1", "10:1"], random), split_type: "stock-split" }),
  },
  ipos: {
    what: "new shares",
    every: 12,
    detail: (random, _day, isPast, company) => {
      const price = 5 + Math.round(random() * 40);
      const shares = Math.round(10 + random() * 400) * 1_000_000;
      return {
        company,
        exchange: "Dubai Financial Market",
        actions: isPast ? "Priced" : "Expected",
        shares,
        price_range: `${price}.00 - ${price + 3}.00`,
        market_cap: shares * price * 4,
      };
    },
  },
};

const COMPANIES: Readonly<Record<string, string>> = {
  "OSTR.AE": "Ostara Developments",
  "GCRB.AE": "Gulf Crescent Bank",
  "LNTN.AE": "Lantern Hospitality",
};

function companyDates(feed: Exclude<MarketFeed, "economic">, symbol: string, days: Days, today: string): MarketEvent[] {
  const { what, every, detail } = COMPANY_DATES[feed];
  const company = COMPANIES[symbol] ?? symbol;
  // Each date gets a generator of its own, so its figures don't depend on how many other dates the
  // asked window holds.
  return datesOf(`${symbol} ${what}`, every, days).map((day) => ({
    id: `${symbol}-${feed}-${day}`,
    day,
    feed,
    title: `${company} ${what}`,
    symbol,
    detail: detail(chance(`${symbol} ${feed} ${day}`), day, day < today, company),
  }));
}

/** What a feed tells of these days: made up, and always the same. Figures come once their day is over. */
export function madeUpEvents(feed: MarketFeed, choice: MarketChoice, days: Days): MarketEvent[] {
  // The day by the House's clock, not the machine's, decides what is already past.
  const today = houseTimeText(new Date()).slice(0, 10);
  const { countries, impact_floor, watchlist } = choice;
  const events =
    feed === "economic"
      ? countries.flatMap((country) => releasesOf(country, impact_floor, days, today))
      : watchlist.flatMap((symbol) => companyDates(feed, symbol, days, today));
  return events.map((event) => ({ ...event, kind: "market" }));
}

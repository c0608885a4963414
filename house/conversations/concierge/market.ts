/*
 * Answers questions about prices, rents, trends and forecasts with a sentence of figures, mark-up
 * for a chart or table, and questions to go on with. aboutMarket decides whether a message is such
 * a question and then picks one answer, from the broadest case to the narrowest: other emirates,
 * several areas, no area, and then one area by topic. The helpers above it build those answers
 * from an area and an optional number of bedrooms, which is passed on to both figures and mark-up
 * so that they speak of the same homes. Undefined means that the message is left to others.
 */
import { publicEmirate } from "../../../src/chat/directives/emirates";
import { asNumber, asRecord } from "../../../src/session/requests/replyFields";
import { listingsFor } from "../../homes/listings";
import { latestMonths, median, monthFigures, recentLeases, recentSales } from "../../market/marketFigures";
import { forecastFor } from "../../market/marketForecast";
import { districtsOf, districtView } from "../../market/propertyView";
import { publicReport } from "../../market/publicReports";
import type { Area } from "../../places/areas";
import { searchPlaces } from "../../places/placeSearch";
import { wantsToRent } from "./homeWords";
import { line, nextQuestions, replyText } from "./markup";
import { aed, bedsIn, budgetIn, list, priceOf, type Question, scopeFor } from "./question";
import type { Reply } from "./replyStream";

/**
 * Zero bedrooms is a studio and undefined is a home of no particular size, so the two must not be
 * merged by a test for falsiness.
 */
const homeOf = (beds: number | undefined) =>
  beds === undefined ? "a home" : beds === 0 ? "a studio" : `a home with ${beds} bedroom${beds === 1 ? "" : "s"}`;

/**
 * Thirteen months are fetched and the last, still under way, is cut off. That leaves twelve
 * complete ones, so a chart doesn't end in a drop that is merely an unfinished month.
 */
const wholeMonths = () => latestMonths(13).slice(0, 12);

/** Which of the register's homes a chart or a table shows. */
const homesOf = ({ name, emirate }: Area, beds?: number) => ({
  emirate,
  area: name,
  rooms: beds === undefined ? "" : String(beds),
  usage: "Residential",
});

/**
 * The period runs from the first to the last whole month, and the title carries the area's name in
 * front.
 */
const trend = (area: Area, metric: string, title: string, beds?: number) =>
  line("CHART", {
    dataset: "market_trend",
    metric,
    from: wholeMonths()[0],
    to: wholeMonths().at(-1),
    ...homesOf(area, beds),
    title: `${area.name}: ${title}`,
  });

const register = (kind: string, area: Area, beds?: number) => line("MARKET", { kind, ...homesOf(area, beds) });

/** What was sold month by month, the one under way included. */
function monthly(area: Area, beds: number | undefined): Reply {
  // Seven months are the six complete ones and the current one, as the sentence below says. Change
  // the number and the wording together.
  const months = latestMonths(7);
  const sold = monthFigures(scopeFor(area, beds), months).reduce((total, month) => total + month.registered_sales, 0);
  return {
    text: replyText(
      `${sold} sales of homes in ${area.name} were registered over the last six months and the one under way.`,
      line("MARKET", { kind: "trend", from: months[0], to: months.at(-1), ...homesOf(area, beds) }),
      nextQuestions(`How did prices in ${area.name} move this year?`),
    ),
  };
}

/**
 * Needs at least one area, since the reduce has no initial value and would throw on an empty list.
 * aboutMarket calls it only with two or more.
 */
function comparison(areas: readonly Area[], beds: number | undefined): Reply {
  // At most six areas are compared; with eight, the last two appear in neither the text nor the
  // chart.
  const figures = areas.slice(0, 6).map((area) => ({ area, ...recentSales(scopeFor(area, beds)).summary }));
  // On a tie the area named first stays the dearest, because only a strictly higher price replaces
  // it.
  const dearest = figures.reduce((most, each) => (each.avg_price_per_sqft > most.avg_price_per_sqft ? each : most));
  const names = figures.map(({ area }) => area.name);
  return {
    text: replyText(
      `Of ${list(names)}, ${dearest.area.name} asks the most: a square foot there changed hands at ${aed(dearest.avg_price_per_sqft)} over the last twelve months.`,
      line("CHART", {
        type: "bar",
        title: "What a square foot costs",
        x: names,
        series: [{ name: "Registered sales", data: figures.map((each) => each.avg_price_per_sqft) }],
        unit: "AED",
        source: "Registered sales, demonstration figures of this House",
        estimate: false,
      }),
      ...figures.map(({ area }) => register("comps", area, beds)),
      nextQuestions(...names.slice(0, 2).map((name) => `What do homes in ${name} rent for?`)),
    ),
  };
}

const MOST_HOMES = 5;

/** A long answer with headings, a table and lists. */
function guide(question: Question, area: Area): Reply {
  // One table row for each size from one to three bedrooms. A median of zero shows as a dash, so
  // that missing sales don't read as a price.
  const rows = [1, 2, 3].map((beds) => {
    const { summary } = recentSales(scopeFor(area, beds));
    const rent = median(recentLeases(scopeFor(area, beds)).map((lease) => lease.annual_rent));
    return `| ${beds} bedroom${beds === 1 ? "" : "s"} | ${summary.registered_sales} | ${summary.median_price ? aed(summary.median_price) : "—"} | ${rent ? aed(rent) : "—"} |`;
  });
  const homes = listingsFor(question.store, { areas: [area.name], type: "", tenure: "either" }).slice(0, MOST_HOMES);
  const around = (kind: string) =>
    searchPlaces(`${kind} in ${area.name}`, 3).map(({ name, rating }) => `- **${name}**, rated ${rating}`);
  // The parts are joined by blank lines, but a blank line between a Markdown table's header and
  // its rows would break the table. The replace closes that one gap after "|---|"; it touches the
  // first match only, which is enough for a single table.
  return {
    text: replyText(
      [
        `## ${area.name}`,
        `${area.name} is registered as ${area.registered}. ${movement(area, undefined)}`,
        "### What homes cost",
        "| Home | Sales in 12 months | Median price | Median rent a year |\n|---|---|---|---|",
        rows.join("\n"),
        "### What the House has there",
        homes.map((home, index) => `${index + 1}. ${home.title}, ${priceOf(home)}`).join("\n") ||
          "Nothing at the moment.",
        "### To eat well",
        around("restaurants").join("\n"),
        "### For children",
        around("schools").join("\n"),
      ]
        .join("\n\n")
        .replace("|---|\n\n", "|---|\n"),
      trend(area, "avg_price_per_sqft", "price of a square foot"),
      nextQuestions(`Show me homes in ${area.name}`, `What do homes in ${area.name} rent for?`),
    ),
  };
}

/** What a year did to prices, as the House's view of the market has it. */
function movement(area: Area, beds: number | undefined): string {
  // No view means that no movement can be told, and guide and aboutMarket then show this sentence
  // in its place.
  const view = districtView(area, beds);
  if (!view) return `Too few homes changed hands in ${area.name} this year to speak of a movement.`;
  const { avg_psf, growth_yoy } = view;
  // The verb carries the direction, so the sign is taken off: -3 becomes "fell by 3%", 3 "rose by
  // 3%", and 0 "held steady".
  const moved = growth_yoy > 0 ? `rose by ${growth_yoy}%` : growth_yoy < 0 ? `fell by ${-growth_yoy}%` : "held steady";
  return `Prices in ${area.name} ${moved} against the year before: a square foot cost ${aed(avg_psf)} on average over the last twelve months.`;
}

/** The communities beside each other, the first by what is asked: what rents bring, how prices moved, or what they are. */
function allDistricts(words: string, beds: number | undefined): Reply {
  const districts = districtsOf(beds);
  // Rents are tested first, so "did rents rise?" puts the highest yield on top. A question about
  // movement alone keeps the order districtsOf gives, and anything else starts with the cheapest
  // square foot.
  if (ABOUT_RENTS.test(words)) districts.sort((one, other) => other.yield_pct - one.yield_pct);
  else if (!MOVES.test(words)) districts.sort((one, other) => one.avg_psf - other.avg_psf);
  // Only growth needs a plus written out, as a negative number brings its own sign: 4 becomes
  // "+4%", -2 stays "-2%".
  const rows = districts.map(
    ({ name, avg_psf, growth_yoy, yield_pct }) =>
      `| ${name} | ${avg_psf.toLocaleString("en-US")} | ${growth_yoy > 0 ? "+" : ""}${growth_yoy}% | ${yield_pct}% |`,
  );
  return {
    text: replyText(
      `Communities differ a good deal: this is what ${homeOf(beds)} cost and brought in each of Dubai’s over the last twelve months. Name one, and I will read its register for you.`,
      ["| Community | AED/sq ft | In a year | Yield |\n|---|---|---|---|", ...rows].join("\n"),
      nextQuestions(
        "How did prices in Dubai Marina move this year?",
        "How do Dubai Marina and Business Bay compare in price?",
      ),
    ),
  };
}

/**
 * Abu Dhabi isn't in this list because aboutMarket answers for it separately.
 */
const elsewhere = ["Sharjah", "Ajman", "Ras Al Khaimah", "Umm Al Quwain", "Fujairah"];

function reported(words: string): Reply | undefined {
  // The list's order decides, not the message's: "Ajman or Sharjah" is answered for Sharjah.
  const emirate = elsewhere.find((name) => words.toLowerCase().includes(name.toLowerCase()));
  if (!emirate) return undefined;
  const focus = /\brent/i.test(words) ? "rents" : "monthly";
  // The defaults keep the word "undefined" out of the reply when there is no report or it has no
  // answer.
  const { answer = "" } = publicReport({ emirate, area: "", rooms: "", usage: "" }, [], focus) ?? {};
  return {
    text: replyText(
      `The House holds no register for ${emirate}. This is publicly reported, not registered:\n\n${answer}`,
      line("MARKET_PUBLIC", {
        emirate: publicEmirate(emirate),
        months: wholeMonths().slice(-3),
        area: "",
        rooms: "",
        focus,
      }),
      nextQuestions("How do prices in Dubai Marina compare with Business Bay?"),
    ),
  };
}

/**
 * Where the forecast has no five-year number, the price given comes back unchanged, so the
 * sentence in aboutMarket still has an amount to show.
 */
function inFiveYears(area: Area, beds: number | undefined, price: number): number {
  const { horizons } = asRecord(forecastFor(scopeFor(area, beds), { area: area.name, beds, price }));
  return asNumber(asRecord(asRecord(horizons)["5y"]).base_value_aed) ?? price;
}

/**
 * Stems without a closing boundary, so "rental" and "investment" match; the opening one keeps out
 * "current". These patterns are shared between calls, and a global flag would make test() remember
 * its position from one message to the next.
 */
const ABOUT_RENTS = /\b(?:rent|yield|lease|invest)/i;
const MOVES = /\b(time to buy|move|moved|chang|develop|trend|ris|rose|fall|fell|grow|grew)/i;
const ASKS_WHICH = /\b(?:which|best) (?:areas?|communit(?:y|ies)|neighbou?rhoods?)\b/i;
/**
 * Deliberately broad, as aboutMarket uses it only once a place, a home or a "which area" question
 * gives the context. "On the market" is excluded from the market alternative.
 */
export const ABOUT_MARKET =
  /pric|cost|worth|how much (is|are|for)|(?<!on the )\bmarket|sell for|sold|sales|transact|trend|square f|\brent|yield|compar|forecast|appreciat|valu|invest|differen|better than|what(?:[’']s| is) .*like|\btime to buy\b/i;
/** Without a place only who speaks of homes in general means the market, or who goes on: "and the rent?" */
export const ASKS_ABOUT_PRICES =
  /\b(prices|rents|yields|(?<!\bo(?:n|ff) )the (property |real estate )?market|time to buy|forecast|in \w+ years)\b|(?<!\b(?:my|our) )\b(homes?|apartments?|flats?|villas?|townhouses?|they|there)\b.*\b(cost|rent|sell|sold|worth)\b|\b(cost|rent|price) (of|for) (an? )?(homes?|apartments?|flats?|villas?|townhouses?)\b|^\W*(and|(what|how) about)( the)? (rent|price|yield)\W*$/i;

/** Prices, rents, trends and forecasts, from the House's register. */
export function aboutMarket(question: Question): Reply | undefined {
  const { words, areas, isPlaced, home } = question;
  const beds = bedsIn(words);
  const [area] = areas;
  // Stands before the price patterns, so "tell me about Dubai Marina" needs no word about money.
  // With several areas a comparison takes the place of the guide.
  if (area && /\b(guide|everything about|in detail|tell me (all )?about)\b/i.test(words)) {
    return areas.length > 1 ? comparison(areas, beds) : guide(question, area);
  }
  if (wantsToRent(words)) return undefined;
  const asksWhich = !isPlaced && ASKS_WHICH.test(words);
  // The broad pattern applies where the subject is settled; otherwise the strict one must match.
  // "What is it worth?" therefore counts with a home at hand, but not without one.
  const asked = isPlaced || home || asksWhich ? ABOUT_MARKET : ASKS_ABOUT_PRICES;
  // "Is my rent paid?" and "What if rents fall?" are no questions to the register.
  if (!asked.test(words) || /\bif\b/i.test(words)) return undefined;
  // Must come before the areas are used, so that a question naming Sharjah isn't answered with the
  // register of another place.
  const outside = reported(words);
  if (outside) return outside;
  if (areas.length > 1) return comparison(areas, beds);
  // A "which area" question gets the whole table even if areas holds a single place.
  if (!area || asksWhich) return allDistricts(words, beds);
  // Stands ahead of the forecast, rent and price branches, so none of them quotes a typical figure
  // for Abu Dhabi.
  if (area.emirate === "Abu Dhabi") {
    return {
      text: replyText(
        `The House holds no verified figures for ${area.name}: Abu Dhabi publishes a sample of its sales only, and it says nothing of what is typical.`,
        register("comps", area, beds),
        nextQuestions(`Show me homes in ${area.name}`),
      ),
    };
  }
  if (/forecast|appreciat|in \w+ years|next .*years|\bwill prices\b/i.test(words)) {
    // A size in the message goes before that of the home. The nullish operators keep 0 for a
    // studio, and the last one turns null into undefined, which the helpers read as no particular
    // size.
    const size = beds ?? home?.beds ?? undefined;
    // The amount in the message comes first, then the home's own price, and last the median of
    // comparable sales.
    const price = budgetIn(words) ?? home?.price ?? recentSales(scopeFor(area, size)).summary.median_price;
    return {
      text: replyText(
        `Judged by what comparable homes did, a home in ${area.name} that is worth ${aed(price)} today may stand near ${aed(inFiveYears(area, size, price))} in five years. It is a view, not a promise.`,
        line("CHART", {
          dataset: "forecast",
          area: area.name,
          beds: size ?? null,
          price_aed: price,
          title: `${area.name}: forecast`,
        }),
        nextQuestions(`How did prices in ${area.name} move this year?`),
      ),
    };
  }
  // Comes after the forecast, so "what will it yield in five years" is answered there, and before
  // the monthly sales, so "monthly rent" gets rents.
  if (ABOUT_RENTS.test(words)) {
    const leases = recentLeases(scopeFor(area, beds));
    const rent = median(leases.map((lease) => lease.annual_rent));
    const bring = districtView(area, beds)?.yield_pct;
    // Without a yield, or with one of zero, the sentence is left out whole.
    const share = bring ? ` That is ${bring}% of the median price.` : "";
    return {
      text: replyText(
        `The median rent of ${homeOf(beds)} in ${area.name} is ${aed(rent)} a year, over ${leases.length} leases registered in the last twelve months.${share}`,
        register(/yield|price|invest/i.test(words) ? "comps_and_rents" : "rents", area, beds),
        nextQuestions(`What do homes in ${area.name} cost?`, `Show me homes in ${area.name}`),
      ),
    };
  }
  if (/\b(each|every|per|by) month|monthly/i.test(words)) return monthly(area, beds);
  // What is left asks about prices in one area. A word of movement puts the year's change before
  // the median; otherwise the price of a square foot follows it.
  const { summary } = recentSales(scopeFor(area, beds));
  const typical = `The median price of ${homeOf(beds)} in ${area.name} is ${aed(summary.median_price)}, over ${summary.registered_sales} sales registered in the last twelve months.`;
  return {
    text: replyText(
      MOVES.test(words)
        ? `${movement(area, beds)} ${typical}`
        : `${typical} A square foot cost ${aed(summary.avg_price_per_sqft)}.`,
      register("comps", area, beds),
      trend(area, "avg_price_per_sqft", "price of a square foot", beds),
      nextQuestions(`What do homes in ${area.name} rent for?`, `Show me homes in ${area.name}`),
    ),
  };
}

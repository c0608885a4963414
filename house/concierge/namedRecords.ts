import { isAboutProperty, readPropertyFacts } from "../files/propertyFacts";
import { recentSales } from "../records/marketFigures";
import { showListings } from "../records/webRuns";
import { findArea } from "../seed/areas";
import type { Listing } from "../seed/listings";
import { placeKindIn } from "../seed/places";
import { described } from "./homes";
import { nextQuestions, replyText } from "./markup";
import { aed, bedsIn, budgetIn, list, type Paper, type Question, scopeFor } from "./question";
import type { Reply } from "./replyStream";

const states = {
  Available: "It is still to be had.",
  Reserved: "It is reserved at present.",
  Sold: "It has been sold.",
};

/** Whether a home is still to be had, and how its price compares. */
export function aboutHome(home: Listing): string {
  const area = findArea(home.community);
  const { avg_price_per_sqft: usual } = recentSales(scopeFor(area)).summary;
  const asked = home.price === null ? "" : `A square foot of it comes to ${aed(home.price / home.size_sqft)}.`;
  const sold = usual && `Homes in ${home.community} sold at ${aed(usual)} a square foot over the last twelve months.`;
  return [states[home.availability], asked, sold].filter(Boolean).join(" ");
}

/** What a deed, a contract or a brochure says about its home, and what the register makes of it. */
export function aboutPaper({ words }: Paper, name: string): Reply {
  const facts = readPropertyFacts(words);
  const area = findArea(facts.community ?? "");
  if (!area || !isAboutProperty(words, facts)) {
    const beginning = words.replace(/\s+/g, " ").trim().slice(0, 120);
    return {
      text: beginning
        ? `${name} begins: “${beginning}${beginning.length < 120 ? "" : "…"}”. What would you like done with it?`
        : "What would you like done with it?",
    };
  }
  const home = [
    facts.building ?? (facts.unit_no ? `unit ${facts.unit_no}` : "a home"),
    `in ${area.name}`,
    facts.beds ? `with ${facts.beds} bedroom${facts.beds === 1 ? "" : "s"}` : "",
    facts.size_sqft ? `on ${facts.size_sqft.toLocaleString("en-US")} sq ft` : "",
  ];
  const { avg_price_per_sqft: usual } = recentSales(scopeFor(area)).summary;
  const reading =
    facts.size_sqft && usual
      ? ` At what a square foot there has cost over the last twelve months it would stand near ${aed(facts.size_sqft * usual)}; take that as a first reading, not as a valuation.`
      : "";
  return {
    text: replyText(
      `${name} names ${home.filter(Boolean).join(" ")}.${reading}`,
      nextQuestions(`What do homes in ${area.name} rent for?`, `How did prices in ${area.name} move this year?`),
    ),
  };
}

/** Whether a message asks for something else than the records that it names or brings. */
export const asksForMore = (words: string) =>
  placeKindIn(words) !== undefined ||
  bedsIn(words) !== undefined ||
  budgetIn(words) !== undefined ||
  /\b(looking for|find|show me|rent|yield|forecast|in \w+ years|market|compare)\b/i.test(words);

/** Homes and notes that a message names with "@", and documents that it names or brings. */
export function aboutNamedRecords({ words, homes, documents, brought, store, speaker }: Question): Reply | undefined {
  const comparesHomes = homes.length > 1 && /\bcompare\b/i.test(words);
  if (asksForMore(words) && !comparesHomes) return undefined;
  const [home] = homes;
  if (home) {
    const one = homes.length === 1;
    return {
      text: replyText(
        one
          ? `That is ${described(home)}. ${aboutHome(home)}`
          : `Side by side: ${list(homes.map(described))}. The cards below set out the rest.`,
        nextQuestions(`What do homes in ${home.community} rent for?`, `Which schools are close to ${home.community}?`),
      ),
      events: [{ tool: showListings(store, speaker.seat, homes) }],
    };
  }
  const papers = [...documents, ...brought];
  const paper = papers.find((each) => isAboutProperty(each.words, readPropertyFacts(each.words))) ?? papers[0];
  return paper && aboutPaper(paper, papers.length === 1 && brought.length === 1 ? "It" : `“${paper.title}”`);
}

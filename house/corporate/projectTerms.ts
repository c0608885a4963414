import { NUMBER, OTHER_MONEY, plainNumber } from "../../src/chat/intents/aedAmounts";
import { BRIEF_FIELD_CHANGE_PATTERNS } from "../../src/corporate/brief/corporateTurns";
import { AUXILIARY, GOING_ON, PRONOUN } from "../../src/ui/formats/closedClasses";
import { UNIT, unitFactor } from "../../src/ui/formats/writtenAmounts";
import { aed } from "../conversations/concierge/question";

export const TIMES =
  "(?:asap|soon|\\w*days?|weeks?|months?|quarters?|years?|spring|summer|autumn|winter|january|february|march|april|may|june|july|august|september|october|november|december|ramadan|eid|christmas|20\\d\\d)";

const OTHER = String.raw`(?:us )?(?:${OTHER_MONEY}|\$)`;
const CURRENCY = `(?:aed|dirhams?|dhs?|${OTHER})`;
const AMOUNT = new RegExp(
  String.raw`(?<written>(?:${CURRENCY}\s*)?(?<digits>${NUMBER})(?<unit>${UNIT})?(?:\s*${CURRENCY}(?![a-z]))?)(?<next>\s+[a-z]+)?`,
  "gi",
);
/** "40,000 patients" cost nothing. */
const GOES_ON = new RegExp(`^\\s+(?:${GOING_ON}|${AUXILIARY})$`, "i");
/** Below that a bare number may be a year, or a count. */
const LEAST_BARE = 10_000;

/** What the member says that it may cost, as the brief names it; "" for nothing. Other currencies stay as written. */
export function costIn(words: string): string {
  const named = Array.from(words.matchAll(AMOUNT), ({ groups = {} }) => {
    const { written = "", digits = "", unit = "", next } = groups;
    const amount = plainNumber(digits) * (unitFactor(unit) ?? 1);
    const isBare = written === digits + unit;
    const isMoney = !isBare || ((unit || amount >= LEAST_BARE) && (!next || GOES_ON.test(next)));
    return isMoney ? [{ amount, text: new RegExp(OTHER, "i").test(written) ? written : aed(amount) }] : [];
  }).flat();
  return named.sort((one, other) => other.amount - one.amount)[0]?.text ?? "";
}

export const estimateFor = (budget: string) =>
  budget ? `Up to ${budget}, subject to the House's formal quotation` : "Subject to the House's formal quotation";

/** "20k a month" says how much. */
const PER_TIME = /(?<=\d\S*(?: [a-z]+)?) (?:an?|per|every|each) (?:day|week|month|year)\b/gi;
const saysWhen = (words: string): boolean =>
  new RegExp(String.raw`\b${TIMES}\b`, "i").test(words.replace(PER_TIME, ""));

/** "I think", "I'd say", "we need it": what stands around an answer. */
const HEDGE =
  /\b(?:i|we)(?:['’]?d| would)? (?:think|guess|hope|say|believe|suppose|(?:need|want|like|prefer|rather have) it)\b|\b(?:maybe|perhaps|probably|roughly|ideally|somewhere|no|sorry|actually|please|pls|thanks|thank you)\b/gi;
const OF_PRICES = new RegExp(
  `^(?:${GOING_ON}|${AUXILIARY}|actually|all|be|budget|change|costs?|excl\\w*|go|incl\\w*|less|let|make|may|more|most|my|no|not|our|rather|s|say|set|spend|the|total|vat)$`,
  "i",
);
const OF_DATES = new RegExp(
  `^(?!(?:${PRONOUN})$)(?:${GOING_ON}|${TIMES}|an?|the|this|that|of|q|end|start|beginning|middle|mid|early|late|latest|time|possible|few|couple|half|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|eighteen|st|nd|rd|th)$`,
  "i",
);
const wordsBesideSums = (words: string): string[] =>
  words
    .replace(HEDGE, " ")
    .replace(AMOUNT, " $<next> ")
    .match(/[a-z]+/gi) ?? [];

/**
 * Whether words name a price and nothing else: "lunch was 200 dirhams" does not. What the `wish` speaks of may stand
 * beside it: "2 million for the hotel", for the hotel's website.
 */
export const isPrice = (words: string, wish = ""): boolean =>
  costIn(words) !== "" &&
  wordsBesideSums(words).every(
    (word) => OF_PRICES.test(word) || (word.length > 4 && new RegExp(`\\b${word}\\b`, "i").test(wish)),
  );

/** The same for when something is needed, if with its price: "in nine months", but not "in May the clinic closes for a month". */
export const isDate = (words: string): boolean =>
  saysWhen(words) && wordsBesideSums(words).every((word) => OF_DATES.test(word));

/** "In nine months" of "in nine months, up to 60k". */
export const dateIn = (words: string): string => {
  const clauses = words.split(/(?=, | and | for )/).filter((each) => !isPrice(each));
  return clauses.join("").replace(/^(?:,| and| for) /, "");
};

/** How members name what is their project's. */
export const OF_PROJECT = "(?:(?:an?|the|our|this|its|my(?! name)) )?(?:(?:new|project|target|total|overall) )?";
const { budget, timeline } = BRIEF_FIELD_CHANGE_PATTERNS;
const SETS_TERM = new RegExp(
  String.raw`^(?:make|set|put|(?!compare)\w+(?= .+ to )) (?:it|${OF_PROJECT}(?:${budget?.source}|${timeline?.source}))(?: from .+(?= to ))?(?: to)? (.+)$`,
  "i",
);
/** The date or sum that an order puts in place: "six months" of "make it six months", "250k" of "lower the budget to 250k". */
export function termOrdered(order: string): string {
  const [, term = ""] = SETS_TERM.exec(order) ?? [];
  return isPrice(term) || isDate(term) ? term : "";
}

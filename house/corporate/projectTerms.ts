import { AROUND_PRICE, NUMBER, OTHER_MONEY, plainNumber } from "../../src/chat/intents/aedAmounts";
import { QUESTION_OPENING_PATTERN } from "../../src/chat/intents/memberTurn";
import { wholeWords } from "../../src/chat/intents/wholeWords";
import { AUXILIARY, GOING_ON } from "../../src/ui/formats/closedClasses";
import { UNIT, unitFactor } from "../../src/ui/formats/writtenAmounts";
import { aed } from "../conversations/concierge/question";

export const TIMES =
  "(?:asap|soon|\\w*days?|weeks?|months?|quarters?|years?|spring|summer|autumn|winter|january|february|march|april|may|june|july|august|september|october|november|december|ramadan|eid|christmas|20\\d\\d)";

const OTHER = String.raw`(?:us )?(?:${OTHER_MONEY}|\$)`;
const CURRENCY = `(?:aed|dirhams?|dhs?|${OTHER})`;
const AMOUNT = new RegExp(
  String.raw`(?<written>(?:${CURRENCY}\s*)?(?<digits>${NUMBER}|half an?\b)(?<unit>${UNIT})?(?:\s*${CURRENCY}(?![a-z]))?)(?<next>\s+[a-z]+)?`,
  "gi",
);
/** "40,000 patients" cost nothing. */
const GOES_ON = new RegExp(`^\\s+(?:${GOING_ON}|${AUXILIARY})$`, "i");

/** What the member says that it may cost, as the brief names it; "" for nothing. Other currencies stay as written. */
export function costIn(words: string): string {
  const named = Array.from(words.matchAll(AMOUNT), ({ groups = {} }) => {
    const { written = "", digits = "", unit = "", next } = groups;
    const amount = (/half/i.test(digits) ? 0.5 : plainNumber(digits, unit)) * (unitFactor(unit) ?? 1);
    const isBare = written === digits + unit;
    // A small number without a unit may be a year, or a count.
    const isMoney = !isBare || ((unit || amount >= 10_000) && (!next || GOES_ON.test(next)));
    return isMoney ? [{ amount, text: new RegExp(OTHER, "i").test(written) ? written : aed(amount) }] : [];
  }).flat();
  return named.sort((one, other) => other.amount - one.amount)[0]?.text ?? "";
}

const TIME = new RegExp(String.raw`\b${TIMES}\b`, "i");
/** "20k a month", "lower it by 10k" */
const NO_TOTAL =
  /\d\S*(?: [a-z]+)? (?:an?|per|every|each) (?:day|week|month|year)\b|\bby (?:aed )?\d\S*(?:k|000| million)\b/i;
const AROUND_TERMS = new RegExp(
  wholeWords`
    ${TIMES} | q\d | \d+(st | nd | rd | th)? | half | end | start | beginning | middle | mid | early | late | latest | time | possible |
    few | couple | this | that | two | three | four | five | six | seven | eight | nine | ten | eleven | twelve | eighteen |
    costs? | spend | total | excl\w* | incl\w* | vat | ${AROUND_PRICE}
  `,
  "gi",
);

/**
 * When a project is needed and what it may cost, by their fields, where words name that and nothing else: "in nine months,
 * up to 60k", but not "in May the clinic closes for a month". What the `wish` speaks of may stand beside it: "2 million for
 * the hotel", for the hotel's website.
 */
export function termsIn(words: string, wish = ""): [field: string, term: string][] {
  const isOfWish = (word: string) => word.length > 4 && new RegExp(`\\b${word}\\b`, "i").test(wish);
  const others = words.replace(AMOUNT, " $<next> ").replace(AROUND_TERMS, " ");
  // "What's on today?"
  const isOther = NO_TOTAL.test(words) || QUESTION_OPENING_PATTERN.test(words);
  if (isOther || !(others.match(/[a-z]+/gi) ?? []).every(isOfWish)) return [];
  const clauses = words.split(/(?=, | (?:and|for|by|before|in|within) )/).filter((each) => !costIn(each));
  const timeline = clauses.join("").replace(/^(?:,| and| for)? /, "");
  const terms = { timeline: TIME.test(timeline) ? timeline : "", budget: costIn(words) };
  return Object.entries(terms).filter(([, term]) => term);
}

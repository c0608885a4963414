import { GOING_ON } from "../../ui/formats/closedClasses";
import { UNIT, unitFactor, writtenFigure } from "../../ui/formats/writtenAmounts";
import { HOME, HOMES, NAMED_IN_FULL } from "./propertyWords";
import { phrases } from "./wholeWords";

/** A written number, read from its first digit on. Phone numbers ("+971…", "050…") are none. */
export const NUMBER = String.raw`(?<!\+|\d[.,'’]?)(?!0\d)(?:\d{1,3}(?: \d{3}(?!\d)){1,4}|\d+)(?:[.,'’]\d+)*`;
export const CURRENCY = String.raw`(?:aed|dhs|\$)\s*`;

const AMOUNT_RANGE = new RegExp(
  String.raw`(?:\b(?<lead>between|from|budget)\s*(?:[:=-]\s*)?)?` +
    `(?<lowCurrency>${CURRENCY})?(?<low>${NUMBER})(?<lowUnit>${UNIT})?` +
    String.raw`\s*(?:to|and|[-–—])\s*` +
    `(?<highCurrency>${CURRENCY})?(?<high>${NUMBER})(?<highUnit>${UNIT})?`,
  "gi",
);

/** Money that is no AED. "$" is, as members write it, but not "US$". */
export const OTHER_MONEY =
  String.raw`[€£₹¥₽]|\b[a-z]{1,3}\$|(?<![a-z])(?:usd|eur|gbp|inr|chf|sar|kwd|qar|omr|bhd|cad|aud|cny|rub|dollars?|euros?|` +
  "pounds?|quid|rupees?|francs?|riyals?|rials?|dinars?|lira|ro?ubles?|yuan|yen)(?![a-z])";

/** Who names a sum a year or a month speaks of a rent, a fee or an income. */
const A_YEAR = phrases`
  ((aed | dhs? | dirhams?) ?)?(((a | per | each | every | /) ?)?(year | yr | month | annum) | yearly | annually | monthly)
`;
const AFTER_OTHER = new RegExp(
  String.raw`^[\s-]*(?:%|(?:in\s+)?(?:(?!aed|dhs?\b|dirham)[a-z]+\s+)?(?:${OTHER_MONEY})|(?:${phrases`
    sq ft | sqft | sqm | sq | m² | square | (away )?(from | to | of) (the | a | my | our) |
    ${A_YEAR}
  `})(?![a-z]))`,
  "i",
);
const BEFORE_OTHER = new RegExp(String.raw`(?:${OTHER_MONEY})\s*$`, "i");
/** What says that a small figure stands for millions; else it counts what follows it: "up to 8 people". */
const IS_AMOUNT = new RegExp(`${CURRENCY}\\d|\\d${UNIT}|(?:[5-9]\\d\\d|\\d[ .,'’]?\\d{3})$`, "i");
const ENDS_HERE = new RegExp(`^(?:${NAMED_IN_FULL}|\\s*(?:aed|dhs?|dirhams?|${HOME}|${HOMES})\\b)`, "i");

/** "Apartment 12B" is a door, where "2 bn" is money. */
const DOOR = /\d\s*b\b/i;

/** Whether a figure that was found in a text counts people, rooms, time or anything else, or is other money. */
export function isOtherFigure(text: string, { 0: found, index }: RegExpExecArray): boolean {
  const after = text.slice(index + found.length, index + found.length + 24);
  const counts = DOOR.test(found) || !(IS_AMOUNT.test(found) || ENDS_HERE.test(after));
  return counts || AFTER_OTHER.test(after) || BEFORE_OTHER.test(text.slice(Math.max(index - 10, 0), index));
}

/** Two figures of a text with "to", "and" or a dash between them, as they were written. */
export interface AmountRange {
  lead: string;
  hasCurrency: boolean;
  low: string;
  lowUnit: string;
  high: string;
  highUnit: string;
}

/** The ranges that may be money, from left to right. */
export function amountRanges(text: string): AmountRange[] {
  return [...text.matchAll(AMOUNT_RANGE)]
    .filter((match) => !isOtherFigure(text, match))
    .map(({ groups = {} }) => ({
      lead: (groups.lead ?? "").toLowerCase(),
      hasCurrency: Boolean(groups.lowCurrency || groups.highCurrency),
      low: groups.low ?? "",
      lowUnit: groups.lowUnit ?? "",
      high: groups.high ?? "",
      highUnit: groups.highUnit ?? "",
    }));
}

/** What a written number counts, NaN for none. Without a unit "60.000" has thousands, as much of Europe writes them. */
export const plainNumber = (number: string, unit = ""): number =>
  writtenFigure(unit ? number : number.replace(/^(\d{2,3})\.(\d{3})$/, "$1$2"), 6) ?? Number.NaN;

/** Whether a number reads as a price without further words: "1,200" or 100000. */
export function isWrittenOut(number: string): boolean {
  return plainNumber(number) >= (number.includes(",") ? 1_000 : 100_000);
}

/** The unit that a number takes over from its neighbour, as in "2 to 3m"; in "900,000 to 2m" the first needs none. */
export function borrowedUnit(number: string, unit: string): string {
  return plainNumber(number) < 10_000 ? unit : "";
}

/**
 * Whole AED, or null for no amount. A small number without a unit means millions here; the budget of a property
 * requirement (chatRequirement.ts) is stricter on purpose.
 */
export function parseAedAmount(
  number?: string | null,
  unit?: string | null,
  fallbackUnit?: string | null,
): number | null {
  const value = plainNumber(number ?? "", unit ?? "");
  if (!(value > 0)) return null;
  const factor = unitFactor(unit || borrowedUnit(number ?? "", fallbackUnit ?? "")) ?? (value < 500 ? 1_000_000 : 1);
  return Math.round(value * factor);
}

const AMOUNT = new RegExp(`(${NUMBER})(${UNIT})?`, "gi");

/** All amounts of a text that may be AED, as they are written: "3 or 4m" has 3 and 4,000,000. */
export const amountsIn = (text: string): number[] =>
  [...text.matchAll(AMOUNT)]
    .filter((match) => !isOtherFigure(text, match))
    .map(([, number = "", unit = ""]) => Math.round(plainNumber(number, unit) * (unitFactor(unit) ?? 1)));

const RENT = new RegExp(`(${NUMBER})(${UNIT})?\\s*(?:${A_YEAR})(?![a-z])`, "gi");

/** What a text names a year, in AED, also where it names it a month. */
export const sumsAYear = (text: string): number[] =>
  [...text.matchAll(RENT)].flatMap(([written, number = "", unit = ""]) => {
    const sum = Math.round(plainNumber(number, unit) * (unitFactor(unit) ?? 1));
    return /month/i.test(written) ? [sum, sum * 12] : [sum];
  });

/**
 * What people put around a price that they name: "I'd say 2.4 million at most, please". Beside any other word, a sum may
 * be a rent, a fee or what a neighbour got.
 */
export const AROUND_PRICE = phrases`
  ${GOING_ON} | is | are | has | have | can | could | would | may | must | should( cost)?(?! (i | we)\b) | be | there | an? | one | the | no | not |
  ok | sorry | thanks? | oh | hm+ | actually | instead | just | maybe | perhaps | probably | ideally | roughly | something | all |
  make | set | let's | go | say | think(ing)? | guess | hop(e | ing) | (want | need | like)(?! an?\b) | rather | accept | mean\w* | ask(ing)? |
  expect\w* | down | lower | raise | reduce | increase | drop | change | update | ((my | our) )?(price | budget) | more | less | most | least | better |
  min(imum)? | net | negotiable | (good | great | fine | nice)(?=\W*$)
`;

import { phrases } from "./wholeWords";

const REFUSING = phrases`
  no longer | not | never | nothing | don't | dont | do not | won't | avoid | forget | cancel |
  stop(?= \w+ing) | except | instead of | (?<!(with | there is | there are | have) )no
`;
/** What follows is wanted again: "nothing but villas", "not only villas". */
const WANTED_AGAIN = "but|only|just";
/** A comma or a point between digits is part of an amount. */
const WITHIN_CLAUSE = String.raw`(?:[^.,;:?!\n]|[.,](?=\d))`;

const AMOUNT = String.raw`(?=\s(?:[a-z]{3}\.?\s?|\$)?\d)`;
const limit = (words: string) =>
  new RegExp(String.raw`\b(?:${REFUSING})(?:\s+(?!(?:${WANTED_AGAIN})\b)[\w'’-]+){0,8}?\s+(?:${words})${AMOUNT}`, "gi");
const NO_MORE_THAN = limit(
  phrases`(more | higher | greater | bigger) than | over | above | beyond | exceeding | exceed`,
);
const NO_LESS_THAN = limit(phrases`(less | fewer | lower | smaller) than | under | below`);

/** "Unit no 12" refuses nothing, nor does "No, apartments". */
const REFUSED = new RegExp(
  String.raw`\b(?:${REFUSING})(?=\s+(?!\d))(?:(?!\b(?:${WANTED_AGAIN})\b)${WITHIN_CLAUSE})*`,
  "gi",
);

/** A message without what it refuses. The limit in a refusal stays: "no more than 40 million" is "up to 40 million". */
export const withoutRefusals = (text: string): string =>
  text.replace(NO_MORE_THAN, "up to").replace(NO_LESS_THAN, "at least").replace(REFUSED, "");

const HOMES = phrases`
  flat | apartment | penthouse | villa | townhouse | house | home | studio | duplex | property | unit | plot | office
`;
/** What a member has, and who lives there for rent: "my 2 bed flat", "our tenant". */
export const OWN_HOME = phrases`
  (my | our) ((\d+ )?[\w-]+ )?((${HOMES} | tenant)s? | properties | rent | lease | tenancy)
`;
/** "Flats near my office" looks for flats. */
const ABOUT_OWN_HOME = new RegExp(String.raw`(?<!\b(?:near|by|to|from|around|like|than)\s)\b${OWN_HOME}\b`, "i");
const CLAUSE_END = /(?<=[.,;:?!\n](?!\d))/;

/** What a message may look for among the homes on offer: neither what it refuses nor what the member has already. */
export const searchWordsIn = (text: string): string =>
  withoutRefusals(text)
    .split(CLAUSE_END)
    .filter((clause) => !ABOUT_OWN_HOME.test(clause))
    .join("");

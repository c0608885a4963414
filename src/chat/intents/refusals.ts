import { AUXILIARY, BE, GOING_ON, PRONOUN, REFUSING } from "../../ui/formats/closedClasses";
import { HOMES } from "./propertyWords";
import { phrases, wholeWords } from "./wholeWords";

export const WISH = phrases`(?:want | need | wish | like)s? | prefer\w* | look(?:ing)? | show | find`;

/** "All but", "anywhere but", "any area but". */
const ALL = phrases`all | (?:any | every)(?:\w+ | (?:area | place))?`;
const GOES_ON = phrases`
  (?<!\b(?:${ALL}) )but | because | so (?:please | an? | ${PRONOUN}) | (?<=\btoo \w+ )(?:${PRONOUN}) |
  in(?<=\b(?:that | which) (?:\w+ not | ${REFUSING}) (?!in\b)[^.,;]{1,60} in) | (?:(?<!\bme )and | so)(?: \S+){0,3}? (?:${WISH})
`;
/** A clause ends at a sign, unless that is part of an amount or of "JVC? Too far", and where something else begins. */
const CLAUSE_END = new RegExp(
  String.raw`(?<=[.,;:?!\n()](?!\d|(?<=\?)\s+too\b)|\s[-–—]\s(?!\d))|(?=\b(?:${GOES_ON})\b)`,
  "i",
);

/** The clauses of a text, each with its sign. */
export const clausesIn = (text: string): string[] => text.split(CLAUSE_END);

/** "Unit no 12", "deed no TD-7" and "with no pool" refuse nothing, nor does "No, apartments" or "no it's a villa". */
const NO = phrases`(?<!(with | there is | there are | have) )no(?= (?!\S*\d | (${PRONOUN})\b))`;
const NOT = phrases`${REFUSING} | not(?! (just | only)) | never | nothing | avoid | ${NO}`;
/** Stand behind what they refuse: "apartments aren't for us", "the Marina is too loud". */
const VERB = phrases`
  ${REFUSING} | (${AUXILIARY})( \w+)? (not | never) | (?<!there )(${BE}) no | too(?= (?!(${GOING_ON})\b)\w)
`;
const REFUSAL = wholeWords`
  (?<verb>${VERB}) | ${NOT} | refuse | hates? | forget | cancel | withdraw | stop \w+ing | except | exclud(e | ing) | hide |
  ignore | skip | remove(?! ((all | the | my) )*filters?) | (filter | leave) out | (other | rather) than | instead of |
  apart from | (${ALL}) but | changed (my | our) mind about | decided against |
  (with(out | no) | enough | (tired | sick | enough) of( \w+)?)(?= (${HOMES}))
`;

const limit = (words: string) =>
  new RegExp(wholeWords`(${NOT})( \S+){0,8}? (${words})(?= ([a-z]{3}\.? ?|\$)?\d)`, "gi");
const NO_MORE_THAN = limit(phrases`(more | higher | greater | bigger) than | over | above | beyond | exceed(ing)?`);
const NO_LESS_THAN = limit(phrases`(less | fewer | lower | smaller) than | under | below`);

/** "… but I don't", "… but we can't afford one", "… or maybe not", "… I changed my mind" */
const TAKEN_BACK = wholeWords`
  (but( \w+){1,3} (${REFUSING} | not)( \w+ (one | it | them | that | those))? | never ?mind | no thanks |
    (but | or)( \w+)? not( (now | yet | for (me | us)))? | (forget | decided against) (it | that) |
    (i | we | but)('ve | have)?( \w+)? changed (my | our) minds?)(?=\W{0,9}$)
`;

/** "Villas that aren't off-plan" are villas all the same. */
const STAYS = wholeWords`(${PRONOUN} | this | that | which | who | there)(?=\s*$)`;

/** A clause up to its refusal. A verb that refuses takes its subject along. */
function wantedIn(clause: string, keepsSubjects: boolean): string {
  const { index, groups } = REFUSAL.exec(clause) ?? {};
  if (index === undefined) return clause;
  const before = clause.slice(0, index);
  const sign = /[.,;:?!\n]?$/.exec(clause)?.[0] ?? "";
  return keepsSubjects || !groups?.verb || STAYS.test(before) ? before + sign : sign;
}

/** "Not more than 40 million" refuses nothing: it is "up to 40 million". */
export const withPlainLimits = (text: string): string =>
  text.replace(NO_MORE_THAN, "up to").replace(NO_LESS_THAN, "at least");

/**
 * A message without what it refuses, for everyone who reads it. The limit in a refusal stays: "no more than 40 million"
 * is "up to 40 million". With `keepsSubjects`, "My villa in JVC isn't rented" still names a villa in JVC.
 */
export function withoutRefusals(text: string, { keepsSubjects = false } = {}): string {
  if (TAKEN_BACK.test(text)) return "";
  return clausesIn(text)
    .map((clause) => wantedIn(withPlainLimits(clause), keepsSubjects))
    .join("");
}

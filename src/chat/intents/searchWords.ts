import { ASKING, AUXILIARY, GOING_ON, PRONOUN } from "../../ui/formats/closedClasses";
import { FIGURES_PATTERN, INFORMATION_PATTERN } from "./inventoryQuestions";
import { ASKS_ADVICE_PATTERN, QUESTION_OPENING_PATTERN, wantsAnswer } from "./memberTurn";
import { isInventoryQuestion } from "./panelIntent";
import { BEDROOMS, HOME, HOMES, NAMED_IN_FULL, PLACES, PROPERTY } from "./propertyWords";
import { clausesIn, WISH, withoutRefusals } from "./refusals";
import { phrases, wholeWords } from "./wholeWords";

/** "My dream villa" is looked for. */
export const NOT_YET_OWN = phrases`dream | first | next | ideal | future | saved | favou?rite`;
/** A word that names or describes something, as "off-plan" does and "off" doesn't. */
const WORD = String.raw`(?!(?:${AUXILIARY}|${PRONOUN}|${GOING_ON})(?![\w-]))[\w-]+`;
const HOME_OR_LEASE = phrases`${HOME} | building | rent | lease | tenancy | tenants?`;
/** What a member has, and who lives there for rent: "my 2 bed flat", "our tenant". */
export const OWN_HOME = phrases`
  (my | our) ((?!(${NOT_YET_OWN} | ${WISH})\b)${WORD} ){0,3}?(${HOMES} | ${HOME_OR_LEASE})
`;
/** "Do you have" and "I'd like to live in" are no such words. */
const HAS = phrases`
  (?<!(you | to | rather | must | should)( also)? )(has | have | had | owns? | bought | saw | viewed | showed \w+ | (live[sd]? | grew up) in)
`;
const BESIDE = phrases`in | on | at | near | by | around | from`;
/** "My villa in Meydan", "we live in a flat in JVC" */
export const OWNED_HOME = new RegExp(
  wholeWords`
    (${OWN_HOME} | (i | we) (have | own | live in) an? (${WORD} ){0,4}(${HOME}))( (${BESIDE})( ${WORD}){1,3})?
  `,
  "gi",
);
/** One of the homes that are listed: "the second one", "the 2 bed one". */
const ONE_OF_THEM = phrases`(the | this | that) ((?!\w+est\b)${WORD} ){0,3}?one`;
export const POINTS_AT_ONE = wholeWords`${ONE_OF_THEM}`;
/** "My flat in JVC", "the second one" and "he has a villa" speak of known homes, "the villas" and "the cheapest one" don't. */
export const KNOWN_HOME = new RegExp(
  wholeWords`
    (${OWN_HOME} | (his | her | your | their | this | that | these | those) ((?!an?\b)${WORD} )?(${HOMES} | ${HOME_OR_LEASE}) |
      the ((?!\w+est\b)${WORD} )?(${HOME_OR_LEASE}) | ${ONE_OF_THEM} |
      ${HAS} (${WORD} ){0,5}(${HOMES} | ${HOME} | ${BEDROOMS}))( (${BESIDE})( ${WORD}){1,3})?
  `,
  "gi",
);

/** "Only villas" goes on with the search under way, where "villas" begins another. */
export const NARROWS = wholeWords`only | instead | also | ^(ok )?and`;

export const BUY = phrases`buy | buying | purchase | acquire | source`;
const NAMES_HOME = phrases`
  (${PROPERTY})${NAMED_IN_FULL} | ${HOMES} | an? (${WORD} ){0,4}(${HOME}) | ${BEDROOMS} |
  (any | some)(thing | where | (?= (${BESIDE})))
`;
const ON_OFFER = phrases`((still | now | currently) )?(available( for sale)? | for sale | on the market)`;
const WHAT_IS_ON_OFFER = phrases`what( else)?( is | '?s) ${ON_OFFER}`;
export const LOOKS_FOR = wholeWords`
  (${WISH} | love)s? | ${BUY} | search(ing)? | (is | are) there | you have | what (can | could) (i | we) get | got | make |
  would | should | must | has to | meant | is (ok | okay | fine | enough) | ${WHAT_IS_ON_OFFER} | budget | up to |
  spend | afford | (could | \w+'d) (pay | go | stretch) | ${NAMES_HOME}
`;
const TELLS = wholeWords`${AUXILIARY} | ${PRONOUN} | (?<=^\W*)(my | our)`;
const OFFERS = wholeWords`(?<!you )sell(ing)? | sold for | offer(ed)? (aed )?\d\S* | (rent | renting | let | list | put) (out )?(my | our)`;

/** "Villa 12, Al Wasl Road" */
const ADDRESS = new RegExp(
  wholeWords`(${HOME}) \d{1,4}[a-f]?(?=[,.;?!](?!\d) | $)(,( ${WORD}){1,4}(?=[,.;?!] | $))*`,
  "gi",
);

/** "Marina too, we are 6": beside what a message tells, a place alone is none to look for homes in. */
export const onlyTells = (text: string): boolean => TELLS.test(text) && !LOOKS_FOR.test(searchWordsIn(text));

const QUESTION_WORD = wholeWords`${ASKING} | ${AUXILIARY}`;
/** "What is available to me?" asks for no homes, "what is available in the Marina?" does. */
const ASKS_FOR_STOCK = wholeWords`
  do you have | have you got | ${WHAT_IS_ON_OFFER} (${BESIDE})( the)? (${PLACES}) |
  (what | which) (${WORD} ){0,3}?(${HOMES}) are ${ON_OFFER}
`;

/** "What villas do you have?", or a question that only names homes: "And in JVC?" */
export function asksWhichHomes(text: string): boolean {
  const isOther = [QUESTION_OPENING_PATTERN, QUESTION_WORD, FIGURES_PATTERN, INFORMATION_PATTERN].some((words) =>
    words.test(text),
  );
  return !isOther || ASKS_FOR_STOCK.test(text) || isInventoryQuestion(text);
}

/** What a clause looks for, without the homes that are known; "" where it only tells, or asks for something else. */
function lookedForIn(clause: string, isAboutOne: boolean): string {
  const rest = clause.replace(KNOWN_HOME, "");
  const tellsOnly = OFFERS.test(clause) || (TELLS.test(clause) && !LOOKS_FOR.test(rest));
  const asksOther = isAboutOne ? wantsAnswer(clause) && !asksWhichHomes(clause) : ASKS_ADVICE_PATTERN.test(clause);
  return tellsOnly || asksOther ? "" : rest;
}

/**
 * What a message may look for among the homes on offer: neither what it refuses, nor what it only tells. "The middle one, how
 * much rent" asks about a home that is listed.
 */
export function searchWordsIn(text: string): string {
  const isAboutOne = POINTS_AT_ONE.test(text);
  return clausesIn(withoutRefusals(text.replace(ADDRESS, "")))
    .map((clause) => lookedForIn(clause, isAboutOne))
    .join("");
}

import { AUXILIARY, PRONOUN } from "../../ui/formats/closedClasses";
import { ASKS_ADVICE_PATTERN } from "./memberTurn";
import { HOME, HOMES } from "./propertyWords";
import { clausesIn, WISH, withoutRefusals } from "./refusals";
import { phrases, wholeWords } from "./wholeWords";

/** "My dream villa" is looked for. */
export const NOT_YET_OWN = phrases`dream | next | ideal | future`;
/** What a member has, and who lives there for rent: "my 2 bed flat", "our tenant". */
export const OWN_HOME = phrases`
  (my | our) ((?!(${NOT_YET_OWN})\b)(\d+ )?[\w-]+ )?(${HOME} | ${HOMES} | tenants? | rent |
    lease | tenancy)
`;
const ABOUT_OWN_HOME = wholeWords`${OWN_HOME}`;
/** "Flats near my office" looks for flats. */
const NEAR_OWN_HOME = new RegExp(
  phrases`\b(near | by | from | around | like | than | (close | next | similar) to) ${OWN_HOME}\b`,
  "gi",
);

/** "A villa", "a quiet 2 bed flat". */
const ONE_HOME = phrases`an? ((?!(in | at | on | of | for | with | to)\b)[\w-]+ ){0,4}(${HOME})`;
/** What has happened is told, whoever it was: "Nadia called". "A tower called Ocean" is there. */
export const HAPPENED = phrases`
  called(?! (?!(again | back | me | us | about | for | from | to | and | this | today | yesterday)\b)\w) | phoned | rang |
  texted | emailed | wrote | arrived | came | went | forgot | missed | visited | failed
`;
/** "I'll buy it", "we would rent it out", "sell or rent?", "my brother has a villa", "we own two flats". */
const SPEAKS_OF_KNOWN = wholeWords`
  (?<!you )sell(ing)? |
  (buy | rent | lease | let | take | purchase | acquire)(ing)? (it | them | (that | one)(?! \w) | the \w+ one) |
  (?<!(you | they | does | to | should | must) )(has | have | had | owns? | saw | viewed | bought | rented |
    (lived? | grew up) in) (${ONE_HOME} | (\w+ )?(${HOMES}))
`;
/** "The villa in JVC" or "the second one" is known already; "the cheapest one" and "the villas" are looked for. */
const KNOWN_HOME = new RegExp(
  String.raw`\b(?:the|this|that|his|her|your|their)\s+(?:${HOME}|rent|lease|land|purchase|(?:\w+(?<!est)\s+)?one)\b` +
    String.raw`(?:\s+(?:in|on|at|near|by|i|we|you|that|which)\b[^.,;:?!\n]*)?`,
  "gi",
);

/** "Only villas" goes on with the search under way, where "villas" begins another. */
export const NARROWS = wholeWords`only`;

/** What members ask about besides homes. */
const ELSE = phrases`
  schools? | nursery | restaurants? | cafes? | hospitals? | clinics? | doctors? | gyms? | malls? | supermarkets? |
  plumber | electrician | cleaner | notary | lawyer | agent | meeting | insurance | regist(ration | ry) | papers |
  agreement | contract | fees? | tax(es)? | department | loan | mortgage | landlord | tenants? | address | number | rules |
  traffic
`;
const NAMES_ELSE = wholeWords`${ELSE}`;
const SAYS_WHICH = wholeWords`(${HOME} | ${HOMES})(?! (${ELSE})\b) | \d+ ?(br | beds? | bedrooms? | k | m | mio | million)`;
const BESIDE_HOME = /\b(?:with|near|by|around|to)\s.*/i;
/** "Schools near JVC", "home insurance", "a plumber in the Marina"; but "something near a school" looks for a home. */
const asksForElse = (clause: string) => NAMES_ELSE.test(clause.replace(BESIDE_HOME, "")) && !SAYS_WHICH.test(clause);

const TELLS = wholeWords`${AUXILIARY} | ${PRONOUN} | (there | that | who)'?s | (?<=^\W*)(my | our)`;
/** "Villa in JVC that has a pool" */
const RELATIVE_CLAUSE = /(?<=\w\s)(?:that|which|where)\s.*/i;
const HOME_VERB = "buy|rent|live|move|see|find|look|have|invest";
const LOOKS_FOR = wholeWords`
  (want | need | like | love | prefer)\w*(?! to (?!(${HOME_VERB})\b)) | show | find | looking | any(thing | where)? |
  something | do you have | make it | meant | rather | budget | spend | afford | must | should | has to |
  would be | ${ONE_HOME} | ${HOMES}
`;
const TELLS_WHAT_HAPPENED = wholeWords`${HAPPENED}`;
const WISHES = wholeWords`${WISH} | love`;
const tellsOnly = (clause: string) =>
  TELLS_WHAT_HAPPENED.test(clause)
    ? !WISHES.test(clause)
    : TELLS.test(clause.replace(RELATIVE_CLAUSE, "")) && !LOOKS_FOR.test(clause);

/**
 * What a message may look for among the homes on offer: neither what it refuses, nor a home that is known already, nor
 * what it tells besides.
 */
export const searchWordsIn = (text: string): string =>
  clausesIn(withoutRefusals(text))
    .map((clause) => clause.replace(NEAR_OWN_HOME, ""))
    .filter((clause) => !(ABOUT_OWN_HOME.test(clause) || SPEAKS_OF_KNOWN.test(clause.replace(KNOWN_HOME, "it"))))
    .map((clause) => clause.replace(KNOWN_HOME, ""))
    .filter((clause) => !(tellsOnly(clause) || asksForElse(clause) || ASKS_ADVICE_PATTERN.test(clause)))
    .join("");

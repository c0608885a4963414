import { REFUSING_AUXILIARY } from "../../vault/filing/filingIntent";
import { ASKS_ADVICE_PATTERN } from "./memberTurn";
import { phrases, wholeWords } from "./wholeWords";

const BE = "is|are|was|were|am";
export const AUXILIARY = `${BE}|do|does|did|has|have|had|can|could|will|would|shall|should|must|might`;

const HOME = phrases`
  flat | apartment | penthouse | villa | townhouse | mansion | house | home | studio | duplex | property | unit | plot |
  office
`;
const HOMES = `(?:${HOME})s|properties`;

/** What refuses in a few words what was just named: "JVC? Too far", "villas are nice, but we can't afford one". */
const OF_THE_SAME = phrases`
  too | never | no(?=\W*$) | (?:i | we)(?: \w+)? (?:${REFUSING_AUXILIARY} | cannot) (?:afford | want | need | like)
    (?:one | it | them | that | those)
`;
/** Stand behind what they refuse: "apartments aren't for us", "the Marina is too loud", "JVC? Too far". */
const REFUSING_VERB = phrases`
  (but | \?) (${OF_THE_SAME}) | ${REFUSING_AUXILIARY} | cannot |
  (${AUXILIARY})( \w+)? (not | never | no longer) | (?<!there )(${BE}) no |
  (${BE} | \w+'(s|re))( (just | far | way | really | much))? too(?= \w) |
  too (far | remote | loud | noisy | busy | \w*expensive | pricey | much | big | large | small | old | dark)
`;
/** "Unit no 12", "deed no TD-7" and "with no pool" refuse nothing, nor does "No, apartments". */
const NO = phrases`(?<!(with | there is | there are | have | unit | apt | villa | plot | deed | ref) )no(?= (?!\d))`;
/** "All but", "anywhere but", "any area but". */
const ALL = phrases`all | (?:any | every)(?:\w+ | (?:area | place))?`;
const REFUSING = wholeWords`
  (?<verb>${REFUSING_VERB}) | ${NO} | not | never | nothing | no longer | avoid | refuse | hates? | forget | cancel |
  (with(out | no) | enough | (tired | sick | enough) of( \w+)?)(?= (${HOMES})) |
  except | exclud(e | ing) | hide | remove | ignore | skip | (filter | leave) out | (other | rather) than | instead of |
  apart from | (${ALL}) but | changed (my | our) mind about | decided against | stop \w+ing | withdraw
`;

const BEFORE_WISH = phrases`now | please | i | we | i'm | we're | i'd | we'd | my \w+ | would | do | rather | am | are`;
const WISH = phrases`(?:want | need | wish | like | prefer)s? | looking | show | find | (?<=\bso .{0,30})sell`;
/** A clause ends at a sign, unless that is part of an amount, and where something else is wished for. */
const CLAUSE_END = new RegExp(
  String.raw`(?<=[.,;:?!\n()](?!\d|(?<=\?)\s+(?:${OF_THE_SAME})\b)|\s[-–—]\s(?!\d))|` +
    String.raw`(?=\b(?:(?<!\b(?:${ALL})\s)but(?!\s+(?:${OF_THE_SAME})\b)|(?:and|so)\s+(?:(?:${BEFORE_WISH})\s+)*(?:${WISH}))\b)`,
  "i",
);

/** The clauses of a text, each with its sign. */
export const clausesIn = (text: string): string[] => text.split(CLAUSE_END);

const AMOUNT = String.raw`(?=\s(?:[a-z]{3}\.?\s?|\$)?\d)`;
const NOT = `${REFUSING_AUXILIARY}|not|never|nothing|avoid|${NO}`;
const limit = (words: string) =>
  new RegExp(String.raw`\b(?:${NOT})(?:\s+(?!(?:but|only|just)\b)[\w'’-]+){0,8}?\s+(?:${words})${AMOUNT}`, "gi");
const NO_MORE_THAN = limit(
  phrases`(more | higher | greater | bigger) than | over | above | beyond | exceeding | exceed`,
);
const NO_LESS_THAN = limit(phrases`(less | fewer | lower | smaller) than | under | below`);

/** At the end of a message: "… but I don't", "… or maybe not", "… I changed my mind". */
const TAKEN_BACK = new RegExp(
  String.raw`\b(?:${phrases`
    but( \w+){1,3} (${REFUSING_AUXILIARY} | cannot | not) | (but | or)( \w+)? not( (now | yet | for (me | us)))? |
    (i | we | but)('ve | have)?( \w+)? changed (my | our) minds? | never ?mind |
    (forget | decided against) (it | that) | no thanks
  `})[^\w]{0,9}$`,
  "i",
);

/** "Villas that aren't off-plan" are villas all the same. */
const STAYS_BEFORE = /\b(?:i|you|he|she|it|we|they|this|that|which|who|there)\s*$/i;
/** "Villas, because flats are too small": only the flats are refused. */
const REASON = /^.*\b(?:because|since|though|although|while|if|when)\b/i;
const WANTED_AGAIN = /\b(?:only|just)\b.*/is;
const SIGN = /[.,;:?!\n]$/;

function wantedIn(clause: string, keepsSubjects: boolean): string {
  const refusal = REFUSING.exec(clause);
  if (!refusal) return clause;
  const [before, after] = [clause.slice(0, refusal.index), clause.slice(refusal.index + refusal[0].length)];
  const isKept = keepsSubjects || !refusal.groups?.verb || STAYS_BEFORE.test(before);
  const wanted = isKept ? before : (REASON.exec(before)?.[0] ?? "");
  return wanted + ((WANTED_AGAIN.exec(after) ?? SIGN.exec(clause))?.[0] ?? "");
}

/**
 * A message without what it refuses, for everyone who reads it. The limit in a refusal stays: "no more than 40 million"
 * is "up to 40 million". With `keepsSubjects`, "My villa in JVC isn't rented" still names a villa in JVC.
 */
export function withoutRefusals(text: string, { keepsSubjects = false } = {}): string {
  if (TAKEN_BACK.test(text)) return "";
  return clausesIn(text.replace(NO_MORE_THAN, "up to").replace(NO_LESS_THAN, "at least"))
    .map((clause) => wantedIn(clause, keepsSubjects))
    .join("");
}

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

const PRONOUN = "i|you|he|she|it|we|they";
const TELLS = wholeWords`${AUXILIARY} | (?!well\b)(${PRONOUN})('?(m | s | ve | re | ll | d))? | (there | that | who)'?s | (?<=^\W*)(my | our)`;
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

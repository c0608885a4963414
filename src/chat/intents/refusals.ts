import { AUXILIARY, BE, PRONOUN, REFUSING } from "../../ui/formats/closedClasses";
import { HOMES } from "./propertyWords";
import { phrases, wholeWords } from "./wholeWords";

/** What refuses in a few words what was just named: "JVC? Too far", "villas are nice, but we can't afford one". */
const OF_THE_SAME = phrases`
  too | never | no(?=\W*$) | (?:i | we)(?: \w+)? (?:${REFUSING}) (?:afford | want | need | like)
    (?:one | it | them | that | those)
`;
/** Stand behind what they refuse: "apartments aren't for us", "the Marina is too loud", "JVC? Too far". */
const REFUSING_VERB = phrases`
  (but | \?) (${OF_THE_SAME}) | ${REFUSING} |
  (${AUXILIARY})( \w+)? (not | never | no longer) | (?<!there )(${BE}) no |
  (${BE} | \w+'(s|re))( (just | far | way | really | much))? too(?= \w) |
  too (far | remote | loud | noisy | busy | \w*expensive | pricey | much | big | large | small | old | dark)
`;
/** "Unit no 12", "deed no TD-7" and "with no pool" refuse nothing, nor does "No, apartments". */
const NO = phrases`(?<!(with | there is | there are | have | unit | apt | villa | plot | deed | ref) )no(?= (?!\d))`;
/** "All but", "anywhere but", "any area but". */
const ALL = phrases`all | (?:any | every)(?:\w+ | (?:area | place))?`;
const REFUSAL = wholeWords`
  (?<verb>${REFUSING_VERB}) | ${NO} | not | never | nothing | no longer | avoid | refuse | hates? | forget | cancel |
  (with(out | no) | enough | (tired | sick | enough) of( \w+)?)(?= (${HOMES})) |
  except | exclud(e | ing) | hide | remove(?! ((all | the | my) )*filters?) | ignore | skip | (filter | leave) out | (other | rather) than | instead of |
  apart from | (${ALL}) but | changed (my | our) mind about | decided against | stop \w+ing | withdraw
`;

const BEFORE_WISH = phrases`now | please | i | we | i'm | we're | i'd | we'd | my \w+ | would | do | rather | am | are`;
export const WISH = phrases`(?:want | need | wish | like | prefer)s? | looking | show | find | (?<=\bso .{0,30})sell`;
/** A clause ends at a sign, unless that is part of an amount, and where something else is wished for. */
const CLAUSE_END = new RegExp(
  String.raw`(?<=[.,;:?!\n()](?!\d|(?<=\?)\s+(?:${OF_THE_SAME})\b)|\s[-–—]\s(?!\d))|` +
    String.raw`(?=\b(?:(?<!\b(?:${ALL})\s)but(?!\s+(?:${OF_THE_SAME})\b)|(?:and|so)\s+(?:(?:${BEFORE_WISH})\s+)*(?:${WISH}))\b)`,
  "i",
);

/** The clauses of a text, each with its sign. */
export const clausesIn = (text: string): string[] => text.split(CLAUSE_END);

const AMOUNT = String.raw`(?=\s(?:[a-z]{3}\.?\s?|\$)?\d)`;
const NOT = `${REFUSING}|not|never|nothing|avoid|${NO}`;
const limit = (words: string) =>
  new RegExp(String.raw`\b(?:${NOT})(?:\s+(?!(?:but|only|just)\b)[\w'’-]+){0,8}?\s+(?:${words})${AMOUNT}`, "gi");
const NO_MORE_THAN = limit(
  phrases`(more | higher | greater | bigger) than | over | above | beyond | exceeding | exceed`,
);
const NO_LESS_THAN = limit(phrases`(less | fewer | lower | smaller) than | under | below`);

/** At the end of a message: "… but I don't", "… or maybe not", "… I changed my mind". */
const TAKEN_BACK = new RegExp(
  String.raw`\b(?:${phrases`
    but( \w+){1,3} (${REFUSING} | not) | (but | or)( \w+)? not( (now | yet | for (me | us)))? |
    (i | we | but)('ve | have)?( \w+)? changed (my | our) minds? | never ?mind |
    (forget | decided against) (it | that) | no thanks
  `})[^\w]{0,9}$`,
  "i",
);

/** "Villas that aren't off-plan" are villas all the same. */
const STAYS_BEFORE = new RegExp(String.raw`\b(?:${PRONOUN}|this|that|which|who|there)\s*$`, "i");
/** "Villas, because flats are too small": only the flats are refused. */
const REASON = /^.*\b(?:because|since|though|although|while|if|when)\b/i;
const WANTED_AGAIN = /\b(?:only|just)\b.*/is;
const SIGN = /[.,;:?!\n]$/;

function wantedIn(clause: string, keepsSubjects: boolean): string {
  const refusal = REFUSAL.exec(clause);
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

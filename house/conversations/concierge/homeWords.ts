import { FIGURES_PATTERN } from "../../../src/chat/intents/inventoryQuestions";
import { isResetOrBrowseAllPrompt, NAMED_IN_FULL } from "../../../src/chat/intents/propertyWords";
import { clausesIn, withoutRefusals } from "../../../src/chat/intents/refusals";
import { NOT_YET_OWN, OWN_HOME, searchWordsIn } from "../../../src/chat/intents/searchWords";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { filtersIn } from "../../../src/workspace/capabilities/matching/capabilityIntent";
import { findAreas, otherPlaceIn, withoutAreas } from "../../places/areas";
import { placeKindIn } from "../../places/places";
import { bedsIn, budgetIn } from "./question";

const HOME =
  "(?:homes?|houses?|propert(?:y|ies)|listings?|residences?|apartments?|flats?|penthouses?|villas?|townhouses?|studios?|mansions?|duplex(?:es)?|plots?|land|offices?|shops?|warehouses?)";

export const HOMES = new RegExp(String.raw`\b${HOME}\b`, "i");

/** Between the verb and the home nothing else is asked for: who needs a plumber for a flat, or home insurance, needs no home. */
const ASKED_FOR = new RegExp(
  [
    String.raw`\b(?:show|find|list|see|buy|buying|acquire|you have|have you|any|which|what|(?:look|search|hunt)(?:ing)? for|(?:are|is) there`,
    "|(?:want|need|like|love)(?: to (?:buy|see|find|get|have|acquire|own|view))?)",
    String.raw`(?: (?!(?:for|of|about|on|to|in|if|whether|how|why|when|who|(?:my|our)(?! (?:${NOT_YET_OWN}))|this|that)\b)[^\s.?!]+){0,7}? ${HOME}(?:(?<=s)\b|${NAMED_IN_FULL})`,
  ].join(""),
  "i",
);

/** What somebody has they don't look for. */
const OWN = new RegExp(
  String.raw`\b(?:my|our) (?!(?:${NOT_YET_OWN})\b)(?:\w+ )?${HOME}\b|\b(?:i|we) (?:own|have|live)\b`,
  "i",
);

const FEATURE = "(?:pool|garden|gym|sea|beach)";
const COMPARISON = "(?:(?:more|less|too) expensive|cheap(?:er|est)|dearer|bigger|larger|smaller)";
const TELLING = new RegExp(String.raw`\b(?:${HOME}|${FEATURE}|${COMPARISON})\b`, "i");

/** What else people write who only say which home they want. */
const filling = new Set(
  `a an the hi hello any some something anything somewhere one ones i im m ve d am we re us me family children kids please pls too ok and or but not
  no also only just maybe rather instead then what how about for in on at near by around close to with without of
  from up under over below above between max maximum min minimum less more expensive least most than budget price priced aed
  dhs dirhams million mio mn k thousand two three four five six seven bed beds bedroom bedrooms br bhk bath baths sq
  ft sqft square feet good nice quiet big small large new modern ready off plan furnished view views own its private
  looking look search searching want need would like show find see give have do you got there is are does which
  cheap metro school schools station park golf dubai abu dhabi my this that those these them same nothing sale asap exclude hide
  filter out except it should prefer prefers wife husband can get buy our let s say make it actually sorry could be move`.split(
    /\s+/,
  ),
);
const isFilling = (word: string) => filling.has(word) || /^\d/.test(word);

/** What stands behind these belongs to a home, or lies near what is looked for. */
const BESIDE = /\b(?:with|near|by|close to|in|on|at|around|own|private) [^,;.?!]*/gi;

/** "In total", "in the morning"; a place is known by then. "A canal view" */
const BY_THE_WAY = /\bin (?:the )?\p{L}+|\p{L}+(?=[ -]views?\b)/giu;

function saysNothingElse(words: string): boolean {
  const others = withoutAreas(words)
    .replace(BY_THE_WAY, "")
    .split(" ")
    .filter((word) => word && !isFilling(word) && !TELLING.test(word));
  const place = unknownPlaceIn(words).toLowerCase().split(/\W+/);
  return others.every((word) => place.includes(word));
}

/** Whether a message says which home is wanted and nothing else: "2 bed under 2 mio", "something bigger". */
function saysOnlyAWish(words: string): boolean {
  if (OWN.test(words)) return false;
  const saysWhich = HOMES.test(words) || /\bviews?\b/i.test(words) || (bedsIn(words) ?? budgetIn(words)) !== undefined;
  // "Schools near Dubai Marina" asks for places.
  if (!saysWhich && placeKindIn(words.replace(BESIDE, ""))) return false;
  const isAnything = /\b(?:any|some)thing\b/i.test(words) && otherPlaceIn(words) !== undefined;
  const isTold = saysWhich || isAnything || TELLING.test(words) || findAreas(words).length > 0;
  return isTold && saysNothingElse(words);
}

/** "Which villa did I see last week?" asks for something else, though it names a home. */
const asksForElse = (words: string) => !/\w/.test(searchWordsIn(words)) && withoutRefusals(words) === words;

/** Whether the page narrows its listings by a message. */
export const narrowsListings = (words: string): boolean => filtersIn(words).filters !== undefined;

const FIGURES_ASKED = /\bhow\b|\bwhat(?:['’]?s| is| are| does| did| would| do (?!you|we))\b|\bprices?\b/i;

/** "What's the rent for a 2 bed in JVC?" */
export const asksForFigures = (words: string): boolean => FIGURES_PATTERN.test(words) || FIGURES_ASKED.test(words);

/** Whether somebody looks for a home to rent. */
export const wantsToRent = (words: string): boolean =>
  filtersIn(words).filters?.purpose === "rent" && !asksForFigures(words);

/** Those that name a place, a purpose or a status alone may ask for anything. */
export function narrowsByMore(words: string): boolean {
  const { community, location, purpose, transaction_type, status, ...others } = filtersIn(words).filters ?? {};
  return Object.keys(others).length > 0;
}

/** Whether a message asks for homes that are to be had. */
export const asksForHomes = (words: string): boolean =>
  narrowsByMore(words) ||
  (ASKED_FOR.test(words) && !asksForElse(words)) ||
  saysOnlyAWish(words) ||
  asksForStock(words) ||
  (isResetOrBrowseAllPrompt(words) && /\b(everything|all|have|clear|reset|filters?)\b/i.test(words));

/** "We can spend 4 million", but not "it's rented for 300k". */
const AFFORDS = wholeWords`
  (can | could | would | will | might | \w+['’](d | ll)) (\w+ )?(spend | pay | afford | invest | stretch | go) | to spend
`;

/** Whether a message may say more of a home that is looked for already. */
export const tellsMore = (words: string): boolean =>
  !wholeWords`${OWN_HOME}`.test(words) &&
  (new RegExp(COMPARISON, "i").test(words) ||
    (AFFORDS.test(words) && budgetIn(words) !== undefined) ||
    (unknownPlaceIn(words) !== "" && saysNothingElse(words)));

/**
 * Whether a clause says more of the home that is wanted and nothing else: "3 bedrooms, for my parents", but not "the one next
 * door sold for 6m". Any other search may only show something.
 */
export const saysWish = (words: string): boolean =>
  AFFORDS.test(words) ||
  clausesIn(words).some(
    (clause) =>
      saysNothingElse(clause) &&
      (/\d/.test(clause) || TELLING.test(clause) || narrowsListings(clause) || unknownPlaceIn(clause) !== ""),
  );

/** "Show me what you have", "what have you got in JVC?": asks for what is looked for, without its name. */
export const asksForStock = (words: string): boolean =>
  /\b(?:(?:show|see|view|know)(?: me| us)? what (?:you have|you['’]?ve got)|what have you got)(?=\W*$| (?:in|on the|available|for (?:me|us|sale)|there|now)\b)/i.test(
    words,
  );

/** "In March", "in English" */
const NO_PLACE =
  /^(?:dubai|abu dhabi|uae|united arab|emirates|summer|winter|spring|autumn|january|february|march|april|may|june|july|august|september|october|november|december|english|arabic)\b/i;

/** A place that the House has no homes in, nor any figures of: "Al Barsha"; "" for none. */
export function unknownPlaceIn(words: string): string {
  const wanted = searchWordsIn(words) || withoutRefusals(words);
  const known = otherPlaceIn(wanted);
  if (known) return known;
  // Others are known by their capitals: "in stock" and "in the moment" name none.
  for (const [, named = ""] of wanted.matchAll(/\b[Ii]n ((?:the )?(?:\p{Lu}[\p{L}'’-]*(?: |\b)){1,4})/gu)) {
    const place = named.trim();
    const isOther = NO_PLACE.test(place) || place.split(" ").every((word) => isFilling(word.toLowerCase()));
    if (!isOther && !TELLING.test(place)) return place;
  }
  return "";
}

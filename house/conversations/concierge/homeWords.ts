import { FIGURES_PATTERN } from "../../../src/chat/intents/inventoryQuestions";
import { isQuestion } from "../../../src/chat/intents/memberTurn";
import { isResetOrBrowseAllPrompt, NAMED_IN_FULL } from "../../../src/chat/intents/propertyWords";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { LOOKS_FOR, OWN_HOME, searchWordsIn } from "../../../src/chat/intents/searchWords";
import { tradeWishIn } from "../../../src/chat/intents/tradeWish";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { saleFacts } from "../../../src/mandates/sales/toldOfSale";
import { readTurnFlags } from "../../../src/portal/concierge/turn/turnFlags";
import { toTurnInput } from "../../../src/portal/concierge/turn/turnInput";
import { MONTH } from "../../../src/ui/formats/closedClasses";
import { filtersIn } from "../../../src/workspace/capabilities/matching/capabilityIntent";
import { findAreas, otherPlaceIn } from "../../places/areas";
import { placeKindIn } from "../../places/places";
import { bedsIn, budgetIn } from "./question";

const HOME =
  "(?:homes?|houses?|propert(?:y|ies)|listings?|residences?|apartments?|flats?|penthouses?|villas?|townhouses?|studios?|mansions?|duplex(?:es)?|plots?|land|offices?|shops?|warehouses?)";

/** "Home insurance" is none. */
const NAMED_HOME = String.raw`${HOME}(?:(?<=s)\b|${NAMED_IN_FULL})`;

export const HOMES = new RegExp(String.raw`\b${HOME}\b`, "i");

const COMPARISON = "(?:(?:more|less|too) expensive|cheap(?:er|est)|dearer|bigger|larger|smaller)";
const SAYS_WHICH = new RegExp(String.raw`\b(?:(?<!\b(?:my|our) )${NAMED_HOME}|(?:${COMPARISON}|views?)\b)`, "i");
/** "The garden needs work" speaks of one that is there. */
const FEATURE = /(?<!(?<!\b(?:near|by|at|on|to) )\b(?:the|my|our) )\b(?:pool|garden|gym|sea|beach|furnished)\b/i;

/** "A sea view", "with a private pool": told of a home that is known. */
export const describesHome = (words: string): boolean =>
  (FEATURE.test(words) || /\bviews?\b/i.test(words)) &&
  !(HOMES.test(words) || /\b(?:any|some)thing\b/i.test(words) || isQuestion(words) || findAreas(words).length > 0);

/** "Around 2 million" or "make it 2.5", and nothing else, is what a home may cost. */
const SUM_ALONE = /^\W*(?:up |make )?(?:\w+\W+)?\d\S*(?: mi\w*)?\W*$/i;

/** What stands behind these belongs to a home, or lies near what is looked for. */
const BESIDE = /\b(?:with|near|by|close to|in|on|at|around|own|private) [^,;.?!]*/gi;

/** Whether a message says which home is wanted, or isn't: "2 bed under 2 mio", "something bigger", "no villas". */
function saysWish(words: string): boolean {
  // Who wants to see a certain home is shown it; else what is told of those that are known asks for none.
  const isWhole = withoutRefusals(words) !== words || /\b(?:to see|show me)\b/i.test(words);
  const wanted = isWhole ? words : searchWordsIn(words);
  if (bedsIn(wanted) !== undefined || SAYS_WHICH.test(wanted)) return true;
  if (budgetIn(words) !== undefined && (SUM_ALONE.test(words) || LOOKS_FOR.test(wanted))) return true;
  // "Schools near Dubai Marina" asks for places.
  if (placeKindIn(words.replace(BESIDE, ""))) return false;
  if (FEATURE.test(wanted) || findAreas(wanted).length > 0) return true;
  return /\b(?:any|some)thing\b/i.test(wanted) && (budgetIn(wanted) ?? otherPlaceIn(wanted)) !== undefined;
}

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
  saysWish(words) ||
  asksForStock(words) ||
  (isResetOrBrowseAllPrompt(words) && /\b(everything|all|have|clear|reset|filters?)\b/i.test(words));

/** Whether a message orders a mandate to buy. */
export const ordersPurchase = (words: string): boolean =>
  readTurnFlags(toTurnInput(words), false).mandate === "purchase" ||
  /\blike to acquire\b|^\s*acquire\b/i.test(tradeWishIn(words));

/** "No, 4.5", "my budget is 3 million": what a home may cost, where nothing else is said of the sum. */
export const priceToldIn = (words: string): number | undefined =>
  Number(saleFacts(words.replace(/\b(?:budget|limit)\b/i, "price")).expectation_aed) || undefined;

/** Whether a message says more of a home that is looked for already. */
export const saysMore = (words: string): boolean =>
  !wholeWords`${OWN_HOME}`.test(words) &&
  (new RegExp(COMPARISON, "i").test(words) ||
    budgetIn(searchWordsIn(words)) !== undefined ||
    (SUM_ALONE.test(words) && priceToldIn(words) !== undefined) ||
    unknownPlaceIn(words) !== "");

/** Whether it may do so: "I have 2 million" may tell of something else. */
export const tellsMore = (words: string): boolean => saysMore(words) || priceToldIn(words) !== undefined;

/** "Show me what you have", "what have you got in JVC?": asks for what is looked for, without its name. */
export const asksForStock = (words: string): boolean =>
  /\b(?:(?:show|see|view|know)(?: me| us)? what (?:you have|you['’]?ve got)|what have you got)(?=\W*$| (?:in|on the|available|for (?:me|us|sale)|there|now)\b)/i.test(
    words,
  );

/** "In March" */
const NO_PLACE = new RegExp(String.raw`^(?:uae|${MONTH})\b`, "i");

/** A place besides the House's communities: a building, an emirate, or one that it has nothing in; "" for none. */
export const unknownPlaceIn = (words: string): string => placeNamedIn(searchWordsIn(words));

/** Any place that a text names behind "in". */
export function placeNamedIn(wanted: string): string {
  // Others are known by their capitals: "in stock" and "in the moment" name none.
  const named = wanted.matchAll(/\b[Ii]n ((?:the )?(?:\p{Lu}[\p{L}'’-]*(?: |\b)){1,4})/gu);
  const places = Array.from(named, ([, place = ""]) => place.trim());
  return otherPlaceIn(wanted) ?? places.find((place) => !NO_PLACE.test(place) && !HOMES.test(place)) ?? "";
}

import { kindsIn, namesAnother } from "../../../src/chat/intents/homeWish";
import { extractPanelFilters } from "../../../src/chat/intents/listingFilters";
import { ANY_PRICE_PATTERN, isResetOrBrowseAllPrompt, OTHER_AREAS } from "../../../src/chat/intents/propertyWords";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { callsHome } from "../../../src/mandates/sales/toldOfSale";
import { keepsSearch, placesAfter } from "../../../src/workspace/panels/searchGoingOn";
import { isFeature, type ListingWish } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import { isAtWork, mandatesOf } from "../../mandates/mandates";
import { findAreas } from "../../places/areas";
import { likeThis, searchIn, shownIn } from "./homeSearch";
import {
  asksForHomes,
  asksForStock,
  HOMES,
  ordersPurchase,
  priceToldIn,
  tellsMore,
  unknownPlaceIn,
  wantsToRent,
} from "./homeWords";
import { asking, bedsIn, budgetIn, type Question } from "./question";

/** Kinds of homes as the House names them, where members say something else. */
const kinds: Readonly<Record<string, string>> = { mansion: "villa", duplex: "", commercial: "retail unit" };

function typeIn(words: string): string {
  if (/\bwarehouses?\b/i.test(words)) return "warehouse";
  if (/\bshops?\b/i.test(words)) return "retail unit";
  const { property_type: type = "" } = extractPanelFilters(words);
  const named = kindsIn(type).map((kind) => kinds[kind] ?? kind);
  return named.includes("") ? "" : named.join(", ");
}

/** "No apartments, please" goes on with a search for villas, and is no search by itself. */
export const leavesNothing = (words: string, { type }: ListingWish): boolean =>
  HOMES.test(words) && !HOMES.test(withoutRefusals(words)) && (!type || type === typeIn(words));

/** What a conversation looks for. */
export interface HomeWish extends ListingWish {
  /** "Cheaper" than what was shown: that counts until the next such limit. */
  compared?: Partial<ListingWish>;
  /** False for who says that they buy. */
  isToRent?: boolean;
  /** The member's messages that told it. */
  said?: string[];
}

/** "With a pool", "canal view", but not "a view". */
const FEATURE = /\b(?:pool|garden|gym|sea|beach|furnished|\p{L}{4,}(?=[ -]views?\b))\b/giu;

/** What a message itself says of the home that is wanted. */
export function wishIn({ words, areas, told }: Question): HomeWish {
  const wanted = withoutRefusals(words);
  const { bedrooms, min_price_aed, max_price_aed, readiness, purpose } = extractPanelFilters(wanted);
  const wantedAreas = findAreas(wanted);
  const except = findAreas(words).flatMap((area) => (wantedAreas.includes(area) ? [] : area.name));
  // "We have about 5 million. 3 bedrooms would be ok" names it beside what is looked for, "our flat is 3 million" doesn't.
  const said = told.at(-1) ?? "";
  const sum = callsHome(said) ? wanted : said;
  return {
    areas: areas.map(({ name }) => name).filter((name) => !except.includes(name)),
    except,
    beds: bedrooms ?? bedsIn(wanted),
    priceMin: min_price_aed,
    priceMax: max_price_aed ?? (min_price_aed === undefined ? (budgetIn(wanted) ?? priceToldIn(sum)) : undefined),
    type: typeIn(wanted),
    tenure: readiness === "off_plan" ? "offplan" : (readiness ?? "either"),
    isToRent: purpose === "purchase" ? false : wantsToRent(wanted) || undefined,
    features: [...new Set(wanted.toLowerCase().match(FEATURE)?.filter(isFeature))],
  };
}

const pricesOf = (homes: readonly Listing[]) => homes.flatMap(({ price }) => price ?? []);
const sizeOf = ([first]: readonly Listing[]) => first?.size_sqft ?? 0;

/** "Cheaper" means cheaper than all homes that were shown, "bigger" bigger than the first of them. */
const comparisons: readonly (readonly [asked: RegExp, limit: (shown: readonly Listing[]) => Partial<ListingWish>])[] = [
  [/\b(cheaper|less expensive|too expensive)\b/i, (shown) => ({ priceMax: Math.min(...pricesOf(shown)) - 1 })],
  [/\b(dearer|more expensive)\b/i, (shown) => ({ priceMin: (pricesOf(shown)[0] ?? 0) + 1 })],
  [/\b(bigger|larger|too small)\b/i, (shown) => ({ sizeMin: sizeOf(shown) + 1 })],
  [/\b(smaller|too (big|large))\b/i, (shown) => ({ sizeMax: sizeOf(shown) - 1 })],
];

/** Where a message looks: in communities, or in another place, which the House may not know. */
function placesIn({ words, isPlaced }: Question, { areas }: ListingWish): string[] | undefined {
  const place = isPlaced || refusesPlace(words) ? "" : unknownPlaceIn(words);
  // "Not in JVC" says where not.
  const places = isPlaced ? areas : [place].filter(Boolean);
  return places.length > 0 ? places : undefined;
}

/** "Hmm, not there", "and in other areas?": said of where the search was and where the homes lie that were shown. */
const refusesPlace = (words: string) =>
  wholeWords`${OTHER_AREAS} | other places?`.test(words) ||
  /(?:^|[,.;:?!]\s*)(?:(?:no|hmm|ok|but|oh|well|please|just)\W+)*not there(?! yet)\b|where else\b/i.test(words);

/** "Which ones are there?", "Show me those": asks for what is looked for, without its name. */
const asksOn = (words: string) =>
  /^\W*(?:what|which)(?: else| ones?)? (?:is|are) there\W*$|^\W*(?:any|show me)(?: the)? (?:others?|rest|those|them|more|some)\W*$/i.test(
    words,
  );

/**
 * Whether a message goes on with a search though it doesn't ask for homes by itself. What nothing else answers does so as
 * soon as it tells a little more: "how much is the cheapest?", "and in Jumeirah?"
 */
export function goesOnSearching(question: Question, isLast: boolean): boolean {
  const { words, isPlaceAlone } = question;
  if (!wishBefore(question)) return false;
  if (ANY_PRICE_PATTERN.test(words)) return true;
  return isPlaceAlone || refusesPlace(words) || asksOn(words) || (isLast && tellsMore(words));
}

/** A wish with what a message says on top, unless that begins another one. */
function wishWith(known: HomeWish | undefined, question: Question, shown: readonly Listing[]): HomeWish {
  const { words, answersCard, isPlaced } = question;
  const own = wishIn(question);
  const places = placesIn(question, own);
  if (isResetOrBrowseAllPrompt(words)) return { ...own, areas: places ?? [] };

  const compared = comparisons.find(([asked]) => shown.length > 0 && asked.test(words))?.[1](shown);
  const before: HomeWish | undefined = known ?? (compared && likeThis(shown[0]));
  const goesOn = !places && keepsSearch(words, !own.type || own.type === before?.type);
  const isWhole = HOMES.test(withoutRefusals(words)) || (isPlaced && own.beds !== undefined);
  if (!before || answersCard || (isWhole && !goesOn)) {
    // Where the member has looked for something else isn't where they look for this.
    return { ...own, areas: places ?? (before ? [] : own.areas), compared };
  }

  const refused = refusesPlace(words) ? [...before.areas, ...shown.map(({ community }) => community)] : [];
  const except = [...(before.except ?? []), ...(own.except ?? []), ...refused].filter(
    (area) => !places?.includes(area),
  );
  const { priceMin, priceMax } = own;
  const isPriced = (priceMin ?? priceMax) !== undefined || ANY_PRICE_PATTERN.test(words);
  return {
    ...before,
    ...(isPriced && { priceMin, priceMax }),
    compared: isPriced ? undefined : (compared ?? before.compared),
    areas: places ? placesAfter(words, before.areas, places) : before.areas.filter((area) => !except.includes(area)),
    except,
    type: own.type || before.type,
    beds: own.beds ?? before.beds,
    tenure: own.tenure === "either" ? before.tenure : own.tenure,
    isToRent: own.isToRent ?? before.isToRent,
    features: [...new Set([...(before.features ?? []), ...(own.features ?? [])])],
  };
}

/** The same, with the messages that tell it: those for another place or kind are others. */
function wishAfter(before: HomeWish | undefined, question: Question, shown: readonly Listing[] = []): HomeWish {
  const wish = wishWith(before, question, shown);
  // "Anything cheaper?" asks for others, and tells nothing more of what is wanted.
  const told = JSON.stringify({ ...wish, compared: undefined });
  if (told === JSON.stringify({ ...before, compared: undefined }) && !ordersPurchase(question.words)) return wish;
  const { type, areas, said = [] } = before ?? wish;
  const isElsewhere = areas.length > 0 && !areas.some((area) => wish.areas.includes(area));
  const isOther = isElsewhere || (type && type !== wish.type) || namesAnother(question.words);
  return { ...wish, said: [...new Set([...(isOther ? [] : said), ...question.told.slice(-1)])] };
}

/** What the conversation looks for by now, also what the page has answered by itself: "I'm looking for a villa in JVC". */
function wishBefore(question: Question): HomeWish | undefined {
  const { store, speaker, conversation, told, words: latest, isPlaced } = question;
  const search = searchIn(store, speaker, conversation)?.wish;
  // Who only asks what there is looks for what their newest mandate says.
  const asksAlone = !search && !isPlaced && asksForStock(latest);
  const mandate = asksAlone ? mandatesOf(store, speaker.seat).findLast(isAtWork) : undefined;
  const since = told.slice(told.lastIndexOf(search?.said?.at(-1) ?? "") + 1, -1);
  return [mandate?.brief ?? "", ...since]
    .filter(asksForHomes)
    .reduce((before, words) => wishAfter(before, { ...asking(question, words), told: [words] }), search);
}

/** The home that is looked for. A message that names no kind of home goes on with the search that is under way. */
export function wishedFor(question: Question): HomeWish {
  const { store, speaker, conversation, open, isPlaceAlone } = question;
  const shown = open ? [open] : shownIn(store, searchIn(store, speaker, conversation));
  const before = wishBefore(question);
  // A place alone goes on with the search, whatever was said in between.
  return wishAfter(before, before && isPlaceAlone ? { ...question, words: "" } : question, shown);
}

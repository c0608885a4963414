import { kindsIn, readHomeWish } from "../../chat/intents/homeWish";
import { FIGURES_PATTERN } from "../../chat/intents/inventoryQuestions";
import { extractPanelFilters } from "../../chat/intents/listingFilters";
import { wantsAnswer } from "../../chat/intents/memberTurn";
import { type MergedRequirement, mergePropertyDossiers } from "../../chat/intents/mergePropertyDossiers";
import {
  ANY_LOCATION_PATTERN,
  ANY_PRICE_PATTERN,
  BEDROOMS,
  HOME,
  HOMES,
  isResetOrBrowseAllPrompt,
} from "../../chat/intents/propertyWords";
import { withoutRefusals } from "../../chat/intents/refusals";
import { NARROWS, onlyTells, searchWordsIn } from "../../chat/intents/searchWords";
import { phrases, wholeWords } from "../../chat/intents/wholeWords";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { filtersIn } from "../capabilities/matching/capabilityIntent";
import { conversationSearch } from "./listingsChatFilter";

const SEVERAL = wholeWords`${HOMES}`;

/**
 * Whether a message that names a kind of home goes on with the search under way: "my husband prefers a villa", "only
 * villas", and "which villas do you have?" where villas are looked for.
 */
export const keepsSearch = (text: string, isSameKind: boolean): boolean =>
  !SEVERAL.test(text) || NARROWS.test(text) || (isSameKind && wantsAnswer(text));

/** Whether a message asks for some homes: "all villas", "everything under 30 million". */
export const asksForSome = (text: string): boolean => filtersIn(text).filters !== undefined;

const DROPPED = wholeWords`forget | never ?mind`;
const ALL_HOMES = phrases`
  of | the | your | these | those | them | that | you | available | house | zorv | qent | in | on | again | please |
  homes | listings? | inventory | properties | stock | units | options | records | results | filters? | search(es)?
`;
/** "Show all my documents" drops no search. */
const ALL_ELSE = wholeWords`all (?!(${ALL_HOMES})\b)\w+`;

/** Whether a message drops the search, or asks for all homes. */
export const asksForAll = (text: string): boolean =>
  isResetOrBrowseAllPrompt(DROPPED.test(text) ? text : withoutRefusals(text)) &&
  !ALL_ELSE.test(text) &&
  !asksForSome(text);

const NAMES_HOME = wholeWords`${HOME} | ${HOMES} | ${BEDROOMS}`;

/** "Homes in JVC" and "to buy" where it was "to rent" begin another search, "and in JVC?" doesn't. */
function goesOn(text: string, search: object): boolean {
  const words = searchWordsIn(text);
  const { community, property_type: kind, purpose } = extractPanelFilters(words);
  const before = readHomeWish(search);
  const isOther = community ? NAMES_HOME.test(words) : kind && !keepsSearch(text, kindsIn(before.type).includes(kind));
  const isOtherPurpose = purpose && before.purpose && purpose !== before.purpose;
  return !(isOther || isOtherPurpose || isResetOrBrowseAllPrompt(text));
}

/** "Also in JVC", "JVC too"; "too far" adds nothing. */
const ADDS = /\b(?:add|also|as well|too(?!\s+\w))\b/i;

/** Where a search looks after a message that names places: there, or there as well. */
export const placesAfter = (text: string, before: readonly string[], named: readonly string[]): string[] => [
  ...new Set([...(ADDS.test(text) ? before : []), ...named]),
];

/** A search without what a message lifts from it: "any price", "in any area". */
function withoutLifted(search: object, text: string) {
  const { community, location, query, draft_source, ...wish } = asRequirement(search);
  // The member's own words stay, but no place that only stands in for them.
  const source = draft_source === query ? "" : draft_source;
  return {
    ...wish,
    ...(ANY_LOCATION_PATTERN.test(text)
      ? { areas: [], draft_source: source }
      : { community, location, query, draft_source }),
    ...(ANY_PRICE_PATTERN.test(text) && { budget_min: null, budget_max: null }),
  };
}

/** What any filter asks for, without what it leaves open. */
function asRequirement(filter: object | null) {
  const { areas, community, type, purpose, status, query, ...wish } = readHomeWish(filter);
  return {
    areas,
    ...(community && { community, location: community }),
    ...(purpose && { purpose }),
    ...(status && { status }),
    ...(query && { query }),
    property_type: type || null,
    beds_min: wish.beds ?? null,
    beds_max: wish.bedsMost ?? null,
    budget_min: wish.priceLeast ?? null,
    budget_max: wish.priceMost ?? null,
    tenure: wish.readiness || ("either" as const),
    draft_source: wish.source,
  };
}

/** A search with another filter on top, whatever names the two have for the same criterion. */
export const searchWith = (search: object, asked: object | null): MergedRequirement =>
  mergePropertyDossiers(asRequirement(search), asRequirement(asked));

/**
 * The conversation's search with what a message asks for on top: "only those under 30 million". Null where there is
 * none, or where the message begins another one by a place, a kind of home or a purpose.
 */
export function searchGoingOn(text: string, asked: object | null): MergedRequirement | null {
  const search = conversationSearch();
  if (!search || !goesOn(text, search)) return null;
  const before = withoutLifted(search, text);
  const now = searchWith(before, asked);
  return { ...now, areas: placesAfter(text, before.areas, now.areas) };
}

/** What the listings are narrowed to by a message alone; undefined where it looks for nothing. */
export function searchBy(text: string): ReplyRecord | undefined {
  const { filters } = filtersIn(text);
  // "Marina vs JVC, yields" asks about the places.
  if (FIGURES_PATTERN.test(text) && !NAMES_HOME.test(text)) return undefined;
  const isLess = [ANY_LOCATION_PATTERN, ANY_PRICE_PATTERN].some((lifted) => lifted.test(text));
  const search = (filters || isLess) && searchGoingOn(text, filters ?? null);
  if (search) return { ...search };
  const { community, location, ...others } = filters ?? {};
  return Object.keys(others).length > 0 || (community && !onlyTells(text)) ? { ...filters } : undefined;
}

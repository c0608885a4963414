import { publicEmirate } from "../../../chat/directives/emirates";
import type { ReplyDirectives } from "../../../chat/directives/parseDirectives";
import { normalizePropertyDossier, type PropertyDossierQuery } from "../../../chat/directives/propertyDossierQuery";
import { sumsAYear } from "../../../chat/intents/aedAmounts";
import { type ChatRequirement, extractChatRequirement } from "../../../chat/intents/chatRequirement";
import { areDifferent, kindsIn, readHomeWish } from "../../../chat/intents/homeWish";
import { extractPanelFilters } from "../../../chat/intents/listingFilters";
import { isToRent, spacedWords } from "../../../chat/intents/listingMatches";
import { isFollowUpTurn, wantsAnswer } from "../../../chat/intents/memberTurn";
import { mergePropertyDossiers } from "../../../chat/intents/mergePropertyDossiers";
import { hasExplicitPanelIntent } from "../../../chat/intents/panelIntent";
import { communitiesIn } from "../../../chat/intents/propertyWords";
import { clausesIn, withoutRefusals } from "../../../chat/intents/refusals";
import { asksWhichHomes, KNOWN_HOME, searchWordsIn } from "../../../chat/intents/searchWords";
import { isAnswerTurn } from "../../../chat/questions/questionAnswers";
import {
  forgetFoundListings,
  listingsFilterInForce,
  setListingsChatFilter,
} from "../../../workspace/panels/listingsChatFilter";
import { dispatchPanelFilter } from "../../../workspace/panels/panelFilterEvents";
import { asksForAll, searchBy, searchGoingOn } from "../../../workspace/panels/searchGoingOn";
import type { PanelWish } from "../../../workspace/splitView/panelCommand";
import { type TurnInput, turnOptions } from "./turnInput";

/** What a message looks for. Its requirement knows no "villas", lowest price or "to rent", which the listing filter does. */
function requirementIn(input: TurnInput): ChatRequirement | null {
  const words = searchWordsIn(input.text);
  const found = extractChatRequirement(words, turnOptions(input));
  const { property_type = null, min_price_aed, max_price_aed = null, purpose } = extractPanelFilters(words);
  return (
    found && {
      ...found,
      ...(min_price_aed !== undefined && { budget_min: min_price_aed, budget_max: max_price_aed }),
      ...(purpose && { purpose }),
      property_type: property_type ?? found.property_type,
      draft_source: input.text.trim(),
    }
  );
}

/** What the words of a message say of the homes that are wanted: "2 bed apartments marina max 3m". */
const searchNamedIn = (text: string) => (!wantsAnswer(text) || asksWhichHomes(text) ? searchBy(text) : undefined);

const typesIn = (text: string) => kindsIn(extractPanelFilters(text).property_type ?? "");

/** A search without the places or the kinds of home that a message refuses, and its reply leaves out. */
function withoutRefused(search: object | null, text: string, reply: PropertyDossierQuery): object | null {
  // "Nothing in JBR?" refuses nothing, "I don't like the second villa in JVC" only that home.
  if (!search || wantsAnswer(text)) return search;
  const said = text.replace(KNOWN_HOME, "");
  const wants = withoutRefusals(said);
  const wanted = [...communitiesIn(wants), ...typesIn(wants), ...reply.areas, ...kindsIn(reply.property_type ?? "")];
  const isRefused = (name: string) => wanted.every((other) => areDifferent(name, other));
  const refused = clausesIn(said).flatMap((clause) => {
    const [places, types] = [communitiesIn(clause).filter(isRefused), typesIn(clause).filter(isRefused)];
    // "No townhouses in JVC" leaves both to look for.
    if (places.length > 0 && types.length > 0) return [];
    // "No off-plan villas" refuses only some of them, unless the reply goes on with another kind.
    const isWholeKind = Object.keys(extractPanelFilters(clause)).length === 1;
    return reply.property_type || isWholeKind ? [...places, ...types] : places;
  });
  const isLeft = (name: string) => refused.every((other) => areDifferent(name, other));
  const { areas, type, query, source } = readHomeWish(search);
  if ([...areas, ...kindsIn(type)].every(isLeft)) return search;
  const left = areas.filter(isLeft);
  return {
    ...search,
    areas: left,
    community: left[0],
    location: left[0],
    property_type: kindsIn(type).filter(isLeft).join(", "),
    query: "",
    // The member's own words go on record, but no place that only stands in for them.
    draft_source: source === query ? "" : source,
  };
}

/** The kinds of home that are looked for. A reply has room for one, where the member may have named several. */
function kindsWanted(text: string, search: object | null, found: PropertyDossierQuery): string | null {
  const before = readHomeWish(search).type;
  const isOneOf = kindsIn(before).includes(found.property_type ?? "");
  return extractPanelFilters(searchWordsIn(text)).property_type ?? (isOneOf ? before : found.property_type);
}

const isNamedIn = (text: string, name: string) =>
  spacedWords(text.toLowerCase()).includes(spacedWords(name.toLowerCase()));

/** A building or another place that no list knows, and the reply does: "Show me the lantern". */
function placeAsked(text: string, { query }: PropertyDossierQuery): string {
  const isName = /^(?:\p{Lu}[\p{L}'’]*|\d+)(?:\s+(?:\p{Lu}[\p{L}'’]*|\d+))*$/u.test(query) && !publicEmirate(query);
  const isOther = Object.keys(extractPanelFilters(query)).length > 0;
  return isName && !isOther && isNamedIn(text, query) ? query : "";
}

/** The places that are looked for: a reply may name only some of them, or one more exactly. */
function areasWanted(search: object | null, { areas }: PropertyDossierQuery): string[] {
  const before = readHomeWish(search).areas;
  const isPart = areas.every((area) => before.some((place) => !areDifferent(area, place)));
  return isPart && areas.length < before.length ? before : areas;
}

/** Looking around files nothing with the House, whatever its reply says. */
const lookFor = (search: object) =>
  setListingsChatFilter({ ...search, auto_submit: false, autoFileRequirement: false, autoOpen: true });

/** Shows the listings what the member asks for, before the House's words arrive. Answers what they look for, if anything. */
export function narrowListingsBy(input: TurnInput): ChatRequirement | null {
  forgetFoundListings();
  if (asksForAll(input.text)) {
    setListingsChatFilter(null);
    dispatchPanelFilter({ clear: true, replace: true, filters: {} });
    return null;
  }
  if (isAnswerTurn(input.text) || isFollowUpTurn(turnOptions(input))) return null;
  const found = requirementIn(input);
  if (!found) {
    // The capabilities, which narrow the listings by any other message, hear no questions.
    const search = wantsAnswer(input.text) ? searchNamedIn(input.text) : undefined;
    if (search) dispatchPanelFilter({ filters: search, replace: true, query: input.text });
    return null;
  }
  const requirement = { ...found, ...searchGoingOn(input.text, found) };
  lookFor(requirement);
  return requirement;
}

interface ListingsReply {
  input: TurnInput;
  requirement: ChatRequirement | null;
  directives: Pick<ReplyDirectives, "propertyDossier">;
  openPanel: (wish: PanelWish) => void;
}

const LISTINGS = { type: "custom", key: "zqlistings", title: "Zorv Qent Property & Land Dossier" } as const;

/** Opens the listings on what the member asked for, as the House's reply understood it: "the third one" is a home there. */
export function openFoundListings({ input, requirement, directives, openPanel }: ListingsReply): void {
  const asksForPanel = hasExplicitPanelIntent(input.text, turnOptions(input));
  const [home] = /^[A-Z]{2,}-\d+$/.exec(directives.propertyDossier?.query ?? "") ?? [];
  // "I want to buy ZQ-2226"
  const isMeant =
    home &&
    !wantsAnswer(input.text) &&
    !isFollowUpTurn(turnOptions(input)) &&
    isNamedIn(withoutRefusals(input.text), home);
  if (home && (asksForPanel || isMeant)) {
    openPanel({ ...LISTINGS, entity_id: home, filters: listingsFilterInForce() ?? undefined });
    return;
  }
  const named = requirement ?? searchNamedIn(input.text);
  const place = (!named && directives.propertyDossier && placeAsked(input.text, directives.propertyDossier)) || "";
  // Who asks for a place alone wants to see all of it.
  const propertyDossier = place ? normalizePropertyDossier({ areas: [place] }) : directives.propertyDossier;
  const search = named ?? (place ? null : searchGoingOn(input.text, null));
  // "AED 3 million" answers which homes of the search are meant.
  const isSearch = Boolean(named || (search && isAnswerTurn(input.text)));
  const isWanted = isSearch || asksForPanel;
  if (!(search || place || isWanted) || !(requirement || propertyDossier) || isFollowUpTurn(turnOptions(input))) return;
  if (globalThis.__zqZeroMatchTurn) return;
  // Without one the listings are narrowed already, by the member's words or by the House itself.
  if (propertyDossier) {
    const before = withoutRefused(search, input.text, propertyDossier);
    const property_type = kindsWanted(input.text, before, propertyDossier);
    const isRent = sumsAYear(input.text).includes(propertyDossier.budget_max ?? 0);
    const areas = areasWanted(before, propertyDossier);
    const found = mergePropertyDossiers(before, { ...propertyDossier, areas, property_type });
    lookFor({ ...found, ...(isRent && { purpose: "rent" }) });
  }
  // A panel that is opened without a filter drops the one in force.
  const filters = listingsFilterInForce() ?? undefined;
  // The list has homes for sale: who wants to rent would find it empty.
  if (isWanted && !isToRent(readHomeWish(filters))) openPanel({ ...LISTINGS, filters });
}

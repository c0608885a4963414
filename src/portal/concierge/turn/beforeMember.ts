/*
 * Puts into words what the client has before them, so that a message such as "the second one" can
 * be matched to a home, a figure or a place. beforeMember reads the open panel and the thread's
 * messages, picks the blocks that apply and joins them. The homes come from listedHomes and the
 * kept filter, which are read at the moment of the call, not from the arguments. A block with
 * nothing to tell is an empty string and drops out.
 */
import { readHomeWish } from "../../../chat/intents/homeWish";
import { type ListedHomes, listedHomes } from "../../../listings/listedHomes";
import { availabilityLabel, isListingAvailable } from "../../../listings/listingAvailability";
import { type ListingRecord, listingTitle } from "../../../listings/listingRecord";
import { filledIn } from "../../../mandates/records/mandateNormalisers";
import { cardFigures } from "../../../market/answers/cardFigures";
import type { ThreadMessage } from "../../../workspace/conversation/threadMessages";
import { isListingsPanelKey } from "../../../workspace/panels/listingPanelKeys";
import { isOfConversation, keptListingsFilter } from "../../../workspace/panels/listingsChatFilter";
import type { TerminalRecord } from "../../state/terminalStore";

const MOST_HOMES = 20;
/** As many as cards have letters for. */
const LETTERS = "ABCDEFGH";

/**
 * One home as a JSON array whose order must match the headings that homesLines writes. A missing
 * field becomes null in the JSON, so later values keep their position. A home that can't be bought
 * gets an eighth entry, its availability label.
 */
function homeRow(home: ListingRecord): string {
  const { ref, community, beds, price, size_sqft, handover, tenure } = home;
  const row = [ref, listingTitle(home), community, beds, price, size_sqft, handover || tenure];
  return JSON.stringify(isListingAvailable(home) ? row : [...row, availabilityLabel(home)]);
}

function emptyLine({ typed = [] }: ListedHomes): string {
  const { areas, type, beds, priceLeast, priceMost, readiness, purpose, status } = readHomeWish(keptListingsFilter());
  const search = filledIn({ areas, type, beds, priceLeast, priceMost, readiness, purpose, status, typed });
  return `The client's list of homes is empty. The page has looked for ${JSON.stringify(search)}, which may not be all that they asked for.`;
}

function cheapestLine({ all = [] }: ListedHomes, told: readonly ListingRecord[]): string {
  // filter makes a new array, so sorting it leaves the shared list in its own order. Homes without
  // a price are left out, or they would sort as the cheapest.
  const [cheapest] = all
    .filter((home) => home.price && isListingAvailable(home))
    .sort((one, other) => Number(one.price) - Number(other.price));
  return cheapest && !told.includes(cheapest)
    ? `\nThe cheapest on this list that can still be bought: ${homeRow(cheapest)}`
    : "";
}

export function homesLines(isListOpen = true): string {
  const list = listedHomes();
  if (!list) return "";
  const { homes, count } = list;
  // What isn't on screen may have been no search of theirs.
  if (count === 0) return isListOpen ? emptyLine(list) : "";
  const told = homes.slice(0, MOST_HOMES);
  const rows = told.map((home, at) => `${at + 1}. ${homeRow(home)}`);
  // With a count of 45 and 20 rows told, this reads ", 20 of 45"; when the rows cover the count it
  // adds nothing.
  const some = count > told.length ? `, ${told.length} of ${count}` : "";
  return `The client's list of homes, in its order (reference, name, place, beds, AED, sq ft, when${some}):\n${rows.join("\n")}${cheapestLine(list, told)}`;
}

/** "Which of the two yields more?" may mean two cards. */
const CARDS_TOLD = 2;

function figuresLines(messages: readonly ThreadMessage[]): string {
  // Messages without figures go first, so the two that are kept are the last two that have some,
  // however many plain messages follow them.
  const cards = messages.map(cardFigures).filter(({ length }) => length > 0);
  const figures = cards.slice(-CARDS_TOLD).flat();
  if (figures.length === 0) return "";
  return `The House's figures on the cards that came last:\n${figures.map((each) => JSON.stringify(each)).join("\n")}`;
}

function placesLine(messages: readonly ThreadMessage[]): string {
  const found = messages.findLast(({ places }) => places?.results.length)?.places?.results ?? [];
  // Ten places found give the letters A to H, and the last two are not told.
  const told = found
    .slice(0, LETTERS.length)
    .map(({ name, rating, address }, at) => [LETTERS[at], [name, rating, address]]);
  return told.length > 0
    ? `Places on the client's card, by their letters: ${JSON.stringify(Object.fromEntries(told))}`
    : "";
}

/** What the client may mean by "the second one", "B" or "the median there". */
export function beforeMember({ concierge: { panel } }: TerminalRecord, messages: readonly ThreadMessage[]): string {
  const shown = panel.open ? panel.context : null;
  // What another conversation has searched for is before them only as long as they see it.
  const isListOpen = isListingsPanelKey(shown?.key);
  return [
    (isListOpen || isOfConversation()) && homesLines(isListOpen),
    figuresLines(messages),
    // The map has letters of its own, which the panel tells.
    shown?.kind === "map" ? "" : placesLine(messages),
  ]
    .filter(Boolean)
    .map((lines) => `\n\n${lines}`)
    .join("");
}

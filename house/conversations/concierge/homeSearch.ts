import { findListing, type ListingWish } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import { jsonRecords, type Kept } from "../../jsonRecords";
import type { Store } from "../../store";
import { showListings } from "../../web/webRuns";
import type { Question, Speaker } from "./question";
import type { HomeWish } from "./wish";

/** What a conversation looks for, and which homes it was shown. */
interface HomeSearch {
  conversation_id: string;
  wish: HomeWish;
  /** Their references, in the order of their cards. */
  shown: string[];
  /** The one that was spoken of last. */
  latest: string;
}

const searches = jsonRecords<HomeSearch>("home_search");

/** The search that goes on in a conversation of the seat's. */
export const searchIn = (store: Store, { seat }: Speaker, conversation: string): Kept<HomeSearch> | undefined =>
  conversation ? searches.of(store, seat).find(({ conversation_id }) => conversation_id === conversation) : undefined;

export const shownIn = (store: Store, search: HomeSearch | undefined): Listing[] =>
  (search?.shown ?? []).flatMap((ref) => findListing(store, ref) ?? []);

const KIND = "(?:home|house|property|villa|apartment|flat|penthouse|townhouse|unit|plot|place)";
const ORDER = ["first", "second", "third", "fourth", "1st", "2nd", "3rd", "4th"];
const PICKS = new RegExp(
  String.raw`(?<!\b(?:my|our|a) )\b(?:${ORDER.join("|")}|last)(?= (?:one|to my|${KIND})\b)|(?<=^(?:open |show me )?the )(?:${ORDER.join("|")}|last)(?=\W*$)`,
  "i",
);
/** Words that stand for one home, or ask what only a home has. */
const SPEAKS_OF_ONE = new RegExp(
  [
    String.raw`\b(?:its?|th(?:is|at) one|(?<!with )(?:photos|pictures)|more details|tell me more(?=\W*$)|nearby|close by|floor ?plans?|add to my|service charges?|hand(?:ed)?[ -]?over|(?<!with .{0,6})parking|(?:an?|book|virtual|private) viewing|(?:make|place|submit) an offer|(?:i|we) (?:visit|view))\b`,
    String.raw`\b(?:the|this|that) (?:price|rent|size|view|costs(?! (?:of|when))|brochure|${KIND})\b|\bis there an? (?:pool|garden|gym)\b`,
    String.raw`\b(?:see|visit|book|take|want|like|love|buy|about) (?:this|that)\b`,
    String.raw`\b(?:i|we)(?:['’]ll|['’]d| will| would| can| could)?(?: like to| want to)?(?: make an)? offer\b`,
  ].join("|"),
  "i",
);

/** "The second one." */
export const picksOne = (words: string) => PICKS.test(words);

/** "The biggest" means a home of all that fit, "the biggest risk" doesn't. */
export const ranksHomes = (words: string) =>
  /\b(?:(?:bigg|larg|cheap)est|most expensive)(?: one\b| of\b|(?: please)?\W*$)/i.test(words);

/** Whether a message speaks of one home without its name. */
export const speaksOfOne = (words: string) => picksOne(words) || SPEAKS_OF_ONE.test(words);

/** The home that is meant: the one picked from those shown, else the open one, else the one that was shown last. */
export function homeMeant(store: Store, words: string, open?: Listing, search?: HomeSearch): Listing | undefined {
  const [picked] = PICKS.exec(words) ?? [];
  if (picked) return shownIn(store, search).at(ORDER.indexOf(picked.toLowerCase()) % 4);
  return SPEAKS_OF_ONE.test(words) ? (open ?? findListing(store, search?.latest ?? "")) : undefined;
}

/** What somebody looks for who goes on from one home. */
export const likeThis = (home?: Listing): ListingWish => ({
  areas: home ? [home.community] : [],
  type: home?.unit_type.toLowerCase() ?? "",
  tenure: "either",
});

/** Keeps what was shown. With a wish it is what a search has found, else a home that is spoken of. */
export function rememberHomes(
  { store, speaker, conversation }: Question,
  homes: readonly Listing[],
  wish?: HomeWish,
): void {
  if (!conversation) return;
  const shown = homes.map(({ ref }) => ref);
  const [latest = ""] = shown;
  const search = searchIn(store, speaker, conversation);
  // "The second one" stays the second of those that were found last, whatever is looked for in vain.
  const isAmong = !wish && search?.shown.includes(latest);
  const found = { ...(latest && { latest, ...(!isAmong && { shown }) }), ...(wish && { wish }) };
  if (search) searches.change(store, search.id, found);
  else {
    const [home] = homes;
    const begun = { conversation_id: conversation, shown, wish: wish ?? likeThis(home), latest };
    searches.create(store, { ...begun, account_id: speaker.seat.account_id });
  }
}

/** Shows homes beside a reply. */
export const showHomes = ({ store, speaker }: Question, homes: readonly Listing[]) => ({
  tool: showListings(store, speaker.seat, homes),
});

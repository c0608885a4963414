import { HOME } from "../../../src/chat/intents/propertyWords";
import { POINTS_AT_ONE } from "../../../src/chat/intents/searchWords";
import { withoutMeasures } from "../../../src/mandates/sales/disposalIntent";
import { MONTH } from "../../../src/ui/formats/closedClasses";
import { findListing, homesInNamedBuilding, type ListingWish } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import { jsonRecords, type Kept } from "../../jsonRecords";
import { openRoomsOf } from "../../rooms/rooms";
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
  /** All that it was shown or that were spoken of, the latest first. */
  known: string[];
}

/** Older Houses know the homes that were shown last alone. */
const whole = (search: Kept<HomeSearch>): Kept<HomeSearch> => ({ ...{ known: search.shown }, ...search });

const searches = jsonRecords<HomeSearch>("home_search", "", whole);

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
    String.raw`\b(?:the|this|that) (?:price|payment plan|rent|size|view|costs(?! (?:of|when))|brochure|${KIND})\b|\bis there an? (?:pool|garden|gym|payment plan(?=\W*$))\b`,
    String.raw`\b(?:see|visit|book|take|want|like|love|buy|about) (?:this|that)\b`,
    String.raw`^\W*offer (?=(?:aed )?\d)|\b(?:i|we)(?:['’]ll|['’]d| will| would| can| could)?(?: like to| want to)?(?: make an)? offer\b`,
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

const THING = `(?:${HOME}|apt|no|number)`;
const DOOR = String.raw`(?<thing>(?:${THING} )*)(?<number>[a-z]?\d+)`;
/** The number beside a building, and what the message calls it: "Fairway Gardens 13", "unit 3204 at Saffron Quay". */
export function numberNamed(words: string, building: string): { thing?: string; number?: string } {
  const said = withoutMeasures(words).toLowerCase().replace(/\W+/g, " ");
  const [before = "", after = ""] = said.split(building.toLowerCase());
  const behind = new RegExp(String.raw`^ ${DOOR}\b(?! (?:[ap]m|${MONTH})\b)`).exec(after);
  const inFront = new RegExp(String.raw`\b${DOOR}(?: at| in| of)?(?: the)? $`).exec(before);
  return (behind ?? inFront)?.groups ?? {};
}

/** "Opera Court 2406?", "tell me about Opera Court 2406": whoever asks no more wants to hear all that is known. */
export const namesAlone = (name: string, words: string) =>
  /^\W*(?:(?:tell|show) me(?: more)?(?: about)?|(?:what|how) about|and)?\W*(?:please)?\W*$/i.test(
    words.toLowerCase().replace(name.toLowerCase(), ""),
  );

type AskedIn = Pick<Question, "store" | "speaker" | "conversation" | "open">;

/** The home that was picked from those shown: "the second one". */
function pickedIn({ store, speaker, conversation }: AskedIn, words: string): Listing | undefined {
  const [picked] = PICKS.exec(words) ?? [];
  const shown = picked ? shownIn(store, searchIn(store, speaker, conversation)) : [];
  return shown.at(ORDER.indexOf(picked?.toLowerCase() ?? "") % 4);
}

/**
 * The homes that a message names by their buildings, one of each: that whose number is named, else the one that the
 * member picks, has open, buys or was told of last. Undefined where the one with that number isn't on offer.
 */
export function homesNamed(asked: AskedIn, words: string): (Listing | undefined)[] {
  const { store, speaker, conversation, open } = asked;
  const found = homesInNamedBuilding(store, words);
  if (found.length === 0) return [];
  const bought = openRoomsOf(store, speaker.seat).map(({ ref }) => ref);
  const told = searchIn(store, speaker, conversation)?.known ?? [];
  // "The one at …" is one of those that were shown.
  const known = POINTS_AT_ONE.test(words) ? [...told, ...bought] : [...bought, ...told];
  const meant = [pickedIn(asked, words)?.ref, open?.ref, ...known];
  return [...new Set(found.map(({ building }) => building))].map((building) => {
    const homes = found.filter((home) => home.building === building);
    const { thing, number } = numberNamed(words, building);
    const numbered = homes.find(({ unit_no = "" }) => unit_no.toLowerCase().replace("plot ", "") === number);
    // Any other number may be a time, a sum or a count.
    if (numbered || thing) return numbered;
    const ref = meant.find((each) => homes.some((home) => home.ref === each));
    return homes.find((home) => (ref ? home.ref === ref : home.availability !== "Sold"));
  });
}

/**
 * What "it" is: the home picked from those shown, else the one named before "it", else the one told of last, or opened since.
 * `words` are what was said without the House.
 */
export function homeMeant(asked: AskedIn, said: string, words: string): Listing | undefined {
  if (picksOne(words)) return pickedIn(asked, words);
  if (!SPEAKS_OF_ONE.test(words)) return undefined;
  const named = homesNamed(asked, said.split(SPEAKS_OF_ONE)[0] ?? "");
  if (named.length > 0) return named[0];
  const { store, speaker, conversation, open } = asked;
  const known = searchIn(store, speaker, conversation)?.known ?? [];
  // A page that was opened since, and "this one", which is on screen.
  const isOpen = open && (!known.includes(open.ref) || /\b(?:this|here)\b/i.test(words));
  return isOpen ? open : (findListing(store, known[0] ?? "") ?? open);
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
  const known = [...new Set([...shown, ...(search?.known ?? [])])];
  const found = { known, ...(latest && !isAmong && { shown }), ...(wish && { wish }) };
  if (search) searches.change(store, search.id, found);
  else {
    const [home] = homes;
    const begun = { conversation_id: conversation, shown, wish: wish ?? likeThis(home), known };
    searches.create(store, { ...begun, account_id: speaker.seat.account_id });
  }
}

/** A page that lies open while something else is spoken of isn't taken for one that is opened afterwards. */
export function rememberOpen(question: Question): void {
  const { store, speaker, conversation, open } = question;
  const search = searchIn(store, speaker, conversation);
  if (!open || search?.known.includes(open.ref)) return;
  if (search) searches.change(store, search.id, { known: [...search.known, open.ref] });
  else rememberHomes(question, [open]);
}

/** Shows homes beside a reply. */
export const showHomes = ({ store, speaker }: Question, homes: readonly Listing[]) => ({
  tool: showListings(store, speaker.seat, homes),
});

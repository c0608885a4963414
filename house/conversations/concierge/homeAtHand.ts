import { isDossierSection, isListingAction } from "../../../src/listings/listingCommands";
import { ASKING, AUXILIARY, REFUSING } from "../../../src/ui/formats/closedClasses";
import { formatHandoverLabel } from "../../../src/ui/formats/propertyText";
import { summaryOf } from "../../homes/homeIntelligence";
import { findListing, homesInNamedBuilding } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import { recentSales } from "../../market/marketFigures";
import { findArea } from "../../places/areas";
import { placeKindIn } from "../../places/places";
import { type HomePart, onPage } from "./homePage";
import { picksOne, rememberHomes, searchIn, showHomes, shownIn, speaksOfOne } from "./homeSearch";
import { described } from "./homes";
import { asksForHomes } from "./homeWords";
import { asksOn } from "./market";
import { nextQuestions, replyText } from "./markup";
import { speaksOfOwn } from "./ownHome";
import { aed, list, type Question, scopeFor, withoutHouse } from "./question";
import type { Reply } from "./replyStream";
import { dealOn, noteOn, stateOf } from "./underWay";
import { asksForPapers } from "./vault";

const unknown = "The House’s records don’t say. “Enquire” on its page puts the question to the Desk.";

type Answer = (home: Listing, question: Question) => string;

/** What the records don't tell of a home is asked where the member buys it, else on its page. */
const notToldOf: Answer = (home, question) => {
  const deal = dealOn(question, home);
  return deal ? `${deal} Whatever else you would like to know, the Desk answers there.` : unknown;
};

/** Whether a home is still to be had, and how its price compares. */
const standing: Answer = (home, question) => {
  const { avg_price_per_sqft: usual } = recentSales(scopeFor(findArea(home.community))).summary;
  const asked = home.price === null ? "" : `A square foot of it comes to ${aed(home.price / home.size_sqft)}.`;
  const sold = usual && `Homes in ${home.community} sold at ${aed(usual)} a square foot over the last twelve months.`;
  return [stateOf(question, home), asked, sold].filter(Boolean).join(" ");
};

/** Where the member does something with a home themself, unless that leads nowhere. */
const byHand =
  (part: HomePart): Answer =>
  (home, question) => {
    const { note, ends } = noteOn(part, question, home);
    return [note, !ends && onPage[part][1]].filter(Boolean).join(" ");
  };

/** What the page has done with it by itself. */
const isDone =
  (part: HomePart): Answer =>
  (home, question) =>
    `${onPage[part][0]} ${noteOn(part, question, home).note}`.trim();

const AMENITY = /\b(pool|garden|gym|lift|concierge|reception|garage|staff room|play area)\b/i;

/** What members ask about a home. */
const answers: readonly (readonly [asked: RegExp, answer: Answer])[] = [
  [/\b(should (i|we)|would you)\b/i, (home) => summaryOf(home)],
  [
    /\b(viewing|visit|tour)\b|\b(i|we)( (want|would like) to)? (see|view)\b|\b(see|view|book|like|love) (it|this|that|the)\b/i,
    byHand("book_viewing"),
  ],
  [/\boffer\b|\b(negotia\w+|discount|come down|haggle)\b/i, byHand("make_offer")],
  [/\b(buy|purchase|take|reserve|want) (it|this|that|the \w+ one)\b/i, byHand("buy_property")],
  [
    /\bservice charge/i,
    ({ service_charge_psf: psf, size_sqft }) =>
      psf ? `The service charge is ${aed(psf)} a square foot, which makes ${aed(psf * size_sqft)} a year.` : unknown,
  ],
  [
    /\bhand(ed)?[ -]?over\b|\bready\b/i,
    ({ handover }) =>
      handover ? `It is handed over in ${formatHandoverLabel(handover)}.` : "It is ready to move into.",
  ],
  [
    /\bparking\b/i,
    ({ parking }) => (parking ? `It comes with ${parking === 1 ? "one space" : `${parking} spaces`}.` : unknown),
  ],
  [
    AMENITY,
    ({ amenities }, { words }) => {
      const asked = AMENITY.exec(words)?.[0].toLowerCase() ?? "";
      return amenities.some((each) => each.toLowerCase().includes(asked))
        ? `It does: its record names ${list(amenities.map((each) => each.toLowerCase()))}.`
        : unknown;
    },
  ],
  [/\bfurnish/i, ({ furnishing }) => (furnishing ? `It comes ${furnishing.toLowerCase()}.` : unknown)],
  [/\b(available|still (there|free)|to be had|sold|reserved|taken)\b/i, (home, question) => stateOf(question, home)],
  [
    /\bhow (big|large)\b|\bhow many (bed|bath)?rooms\b|\bwhat size\b/i,
    ({ beds, baths, size_sqft }) =>
      `It has ${size_sqft.toLocaleString("en-US")} sq ft${beds ? `, ${beds} bedroom${beds === 1 ? "" : "s"} and ${baths} bathrooms` : ""}.`,
  ],
  [
    /\b(worth|value|fair|dear|expensive|price|cost|yield|rent|how much)\b(?!.*\b(years|forecast)\b)/i,
    (home) => summaryOf(home),
  ],
];

/** Who asks what the House makes of a home, or names it and no more, hears what there is to say. */
const OPINION = /\b(think of|(tell|show) (me|us)|what about|how about|where is|describe|details?|look at|open)\b/i;
const ASKS = new RegExp(String.raw`\?\s*$|^\W*(?:${ASKING}|${AUXILIARY})\b`, "i");
/** "I don't like it" asks for nothing. */
const REFUSES = new RegExp(String.raw`\b(?:${REFUSING}|not|never|no longer)\b`, "i");
/** Places, rents and prices around it are told elsewhere. */
const ASKS_AROUND = /\b((?<!on the )market|forecast|in \w+ years|time to buy)\b/i;

const compare = (question: Question, homes: readonly Listing[]): Reply => {
  rememberHomes(question, homes);
  return {
    text: replyText(`Side by side: ${list(homes.map(described))}. The cards below set out the rest.`),
    events: [showHomes(question, homes)],
  };
};

/** "Compare them", "compare it with the others", "compare this property". */
const COMPARES_SHOWN = /\bcompare\b.*\b(them|these|those|both|others?)\b|^\W*compare (it|this|(this|the) \w+)\W*$/i;

function compareShown(question: Question): Reply {
  const { store, speaker, conversation, open } = question;
  const shown = shownIn(store, searchIn(store, speaker, conversation));
  const homes = open && !shown.some(({ ref }) => ref === open.ref) ? [open, ...shown] : shown;
  if (homes.length === 1) return { text: onPage.compare[1] };
  return homes.length > 1 ? compare(question, homes) : { text: "Which homes do you mean?" };
}

/** "What time is it?", "Is it better to wait?" */
const MEANS_NOTHING = /\bit\b(?=\W*$|.*\b(?:to|that|if|when|or)\b)/gi;

/** Who names a home to open it, or for what its page offers, gets that page beside the conversation. */
const NEEDS_PAGE = /\b(open|offer|viewing)\b/i;
const pageOf = ({ ref, title }: Listing) => ({ type: "open_panel", panel_id: "zqlistings", title, focus_id: ref });

const isSearch = (words: string) => asksForHomes(withoutHouse(words)) && !speaksOfOne(withoutHouse(words));

/** The homes that a message names by their references, else the one in a building that it names. */
function namedIn({ store, words, open, homes }: Question): readonly Listing[] {
  if (homes.length > 0 || isSearch(words) || asksForPapers(words) || speaksOfOwn(words)) return homes;
  const inBuilding = homesInNamedBuilding(store, words);
  return inBuilding
    .filter(({ ref }) => ref === open?.ref)
    .concat(inBuilding)
    .slice(0, 1);
}

/** The home that a message speaks of without its name. What is asked of its page may name no home at all. */
const atHand = ({ store, speaker, conversation, words, home, open, page }: Question): Listing | undefined =>
  home || !page.order || picksOne(words)
    ? home
    : (open ?? findListing(store, searchIn(store, speaker, conversation)?.latest ?? ""));

/** What the page on screen has just done at the member's words: the answer says that, and no more. */
export function aboutOpenHome(question: Question): Reply | undefined {
  const { store, words, page } = question;
  const { order, shown } = page;
  const home = findListing(store, shown);
  if (!order || !home || isSearch(words)) return undefined;
  const isOther = [...namedIn(question), atHand(question)].some((each) => each?.ref !== shown);
  if (isOther && order !== "back") return undefined;
  return { text: isDone(order)(home, question) };
}

/** The home that the member names, if only by its building, picks, has open or was just shown. */
export function aboutHome(question: Question): Reply | undefined {
  const { words, open, page } = question;
  const homes = namedIn(question);
  const meant = atHand(question);
  if (homes.length === 0 && COMPARES_SHOWN.test(words)) return compareShown(question);
  const order = isSearch(words) ? null : page.order;
  if (homes.length === 0 && !order && (question.isPlaced || !speaksOfOne(withoutHouse(words)))) return undefined;
  if (/\bcompare\b/i.test(words) && homes.length > 0) {
    const both = homes.length === 1 && meant ? [meant, ...homes] : homes;
    return both.length > 1 ? compare(question, both) : { text: "Which home do you mean?" };
  }
  // What the page of one home has begun goes on as it turns to the next.
  const isBegun = order && page.shown && (isListingAction(order) || isDossierSection(order));
  const asked = order ? (isBegun ? isDone : byHand)(order) : answers.find(([pattern]) => pattern.test(words))?.[1];
  // Fairway Gardens are no park.
  const around = words.toLowerCase().replace(homes[0]?.building.toLowerCase() ?? "", "");
  if (!asked && (ASKS_AROUND.test(words) || placeKindIn(around))) return undefined;
  if (!ASKS.test(words) && REFUSES.test(words)) return undefined;
  const asksMore = ASKS.test(words) && !OPINION.test(words);
  const isNamed = homes.length > 0 || picksOne(words);
  if (!asked && !asksMore && !isNamed && !OPINION.test(words)) return undefined;
  const home = homes[0] ?? meant;
  const needsPage = order !== null || (isNamed && NEEDS_PAGE.test(words));
  if (!home) {
    if (asksOn(question)) return undefined;
    // What is asked later on may be about anything else that was spoken of.
    const isFirst = question.told.length === 1;
    const isHome = (isFirst || !asksMore) && speaksOfOne(words.replace(isFirst ? MEANS_NOTHING : /\bits?\b/gi, ""));
    const offered = NEEDS_PAGE.test(words) ? "Its page has “Make an Offer” and “Book a Viewing”." : "";
    const how = order ? onPage[order][1] : offered;
    return asked || isHome ? { text: `Which home do you mean? ${how}`.trim() } : undefined;
  }

  rememberHomes(question, [home]);
  const answer = (asked ?? (asksMore ? notToldOf : standing))(home, question);
  const isOpen = home.ref === open?.ref;
  const isKnown = isOpen && (asked || asksMore);
  const opens = needsPage && page.opens && home.ref !== page.shown;
  const next = ["Is it worth its price?", "Which schools are close by?", "What is its service charge?"];
  return {
    text: replyText(
      [
        !isKnown && `That is ${described(home)}.`,
        opens ? `Its page is open. ${answer.replace(" on its page", " there")}` : answer,
      ]
        .filter(Boolean)
        .join(" "),
      nextQuestions(...next.filter((each) => each !== words)),
    ),
    events: [...(isOpen ? [] : [showHomes(question, [home])]), ...(opens ? [{ ui_directive: pageOf(home) }] : [])],
  };
}

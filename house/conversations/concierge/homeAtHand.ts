import { extractListingDetailCommand, type ListingDetailCommand } from "../../../src/chat/intents/dossierCommands";
import { hasExplicitPanelIntent } from "../../../src/chat/intents/panelIntent";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { isListingAction } from "../../../src/listings/listingCommands";
import { ASKING, AUXILIARY, REFUSING } from "../../../src/ui/formats/closedClasses";
import { formatHandoverLabel } from "../../../src/ui/formats/propertyText";
import { wantsWords } from "../../../src/workspace/capabilities/matching/capabilityMatcher";
import { summaryOf } from "../../homes/homeIntelligence";
import { homesInNamedBuilding } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import { recentSales } from "../../market/marketFigures";
import { findArea } from "../../places/areas";
import { placeKindIn } from "../../places/places";
import { hasBuyer } from "../../requests/offers";
import { findOpenRoom } from "../../rooms/rooms";
import {
  homeMeant,
  picksOne,
  ranksHomes,
  rememberHomes,
  searchIn,
  showHomes,
  shownIn,
  speaksOfOne,
} from "./homeSearch";
import { described } from "./homes";
import { asksForHomes } from "./homeWords";
import { asksOn } from "./market";
import { nextQuestions, replyText } from "./markup";
import { speaksOfOwn } from "./ownHome";
import { aed, list, type Question, scopeFor, withoutHouse } from "./question";
import type { Reply } from "./replyStream";
import { asksAround } from "./surroundings";
import { asksForPapers } from "./vault";

const unknown = "The House’s records don’t say. “Enquire” on its page puts the question to the Desk.";

const states = {
  Available: "It is still to be had.",
  Reserved: "It is reserved at present.",
  Sold: "It has been sold.",
};

type Answer = (home: Listing, question: Question) => string;

/** Whether a home is still to be had, as far as whoever asks is concerned. */
const stateOf: Answer = ({ ref, availability }, { store, speaker: { seat } }) => {
  const room = findOpenRoom(store, seat, ref);
  if (room) return `Your deal room ${room.id} is open for it.`;
  return states[availability === "Available" && hasBuyer(store, ref) ? "Reserved" : availability];
};

/** What an offer meets; "" for a home that is still to be had. */
const taken: Answer = (home, question) => stateOf(home, question).replace(states.Available, "");

/** Whether a home is still to be had, and how its price compares. */
const standing: Answer = (home, question) => {
  const { avg_price_per_sqft: usual } = recentSales(scopeFor(findArea(home.community))).summary;
  const asked = home.price === null ? "" : `A square foot of it comes to ${aed(home.price / home.size_sqft)}.`;
  const sold = usual && `Homes in ${home.community} sold at ${aed(usual)} a square foot over the last twelve months.`;
  return [stateOf(home, question), asked, sold].filter(Boolean).join(" ");
};

const SHORTLIST = /\b(shortlist|favou?rites|saved (homes|properties|listings)|save (it|this|that|the \w+ one))\b/i;
const AMENITY = /\b(pool|garden|gym|lift|concierge|reception|garage|staff room|play area)\b/i;

/** What members ask about a home. */
const answers: readonly (readonly [asked: RegExp, answer: Answer])[] = [
  [/\b(should (i|we)|would you)\b/i, (home) => summaryOf(home)],
  [/\b(papers|documents|brochure)\b/i, () => "“Request Documents” on its page asks for them."],
  [/\b(photo|picture)s?\b/i, () => "“Property Gallery” on its page shows them."],
  [SHORTLIST, () => "“Save Property” on its page puts it on your shortlist, or takes it off."],
  [
    /\b(viewing|visit|tour)\b|\b(i|we)( (want|would like) to)? (see|view)\b|\b(see|view|book|like|love) (it|this|that|the)\b/i,
    ({ availability }) =>
      availability === "Sold" ? states.Sold : "“Book a Viewing” on its page asks the Desk for a time.",
  ],
  [
    /\boffer\b|\b(negotia\w+|discount|come down|haggle)\b/i,
    (home, question) => taken(home, question) || "“Make an Offer” on its page takes your price to the seller.",
  ],
  [
    /\b(buy|purchase|take|reserve|want) (it|this|that|the \w+ one)\b/i,
    (home, question) =>
      taken(home, question) || "“Buy Property” on its page sends the House your request. It binds nobody yet.",
  ],
  [
    /\bservice charge|\bcost (a|per) year\b|\bcost to run\b|(?<!\b(it|this|that|one) )costs\b/i,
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
  [/\b(what|which) floor\b/i, ({ floor }) => (floor ? `It is on floor ${floor}.` : unknown)],
  [/\bfurnish/i, ({ furnishing }) => (furnishing ? `It comes ${furnishing.toLowerCase()}.` : unknown)],
  [/\b(available|still there|free|mine|to be had|sold|reserved|taken)\b/i, stateOf],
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

/** "Compare them", "compare it with the others", "which one is bigger?" */
const COMPARES_SHOWN =
  /\bcompare\b.*\b(them|these|those|both|others?|two)\b|\b(which (one|is|of)\b.*|the) ?(bigg|larg|small|cheap|bett)er( \w+)?\W*$/i;

function compareShown(question: Question): Reply {
  const { store, speaker, conversation, words, open } = question;
  const all = shownIn(store, searchIn(store, speaker, conversation));
  const shown = /\bfirst two\b/i.test(words) ? all.slice(0, 2) : all;
  const homes = open && !shown.some(({ ref }) => ref === open.ref) ? [open, ...shown] : shown;
  return homes.length > 1 ? compare(question, homes) : { text: "Which homes do you mean?" };
}

/** What the home's page on screen has just done as the member ordered it. */
const doneBy = (order: ListingDetailCommand) => {
  if (order === "save_property") return "It is on your shortlist: “Saved” in the listings shows it.";
  return isListingAction(order) ? "The form for that is open." : "That is in view now.";
};

const openListings = (title: string, focus_id?: string) => ({
  ui_directive: { type: "open_panel", panel_id: "zqlistings", title, focus_id },
});

/** The home that the member names, if only by its building, picks, has open or was just shown. */
export function aboutHome(question: Question): Reply | undefined {
  const { store, speaker, conversation, words, open, isOnScreen, hasCards } = question;
  if (ranksHomes(words)) return undefined;
  const isSearch = asksForHomes(withoutHouse(words)) && !speaksOfOne(withoutHouse(words));
  const isOther = question.homes.length > 0 || isSearch || asksForPapers(words) || speaksOfOwn(words);
  const inBuilding = isOther ? [] : homesInNamedBuilding(store, words);
  const isOpen = inBuilding.some(({ ref }) => ref === open?.ref);
  const homes = isOpen && open ? [open] : [...question.homes, ...inBuilding.slice(0, 1)];
  if (homes.length === 0 && COMPARES_SHOWN.test(words)) return compareShown(question);
  const order = isSearch || wantsWords(words) ? null : extractListingDetailCommand(withoutRefusals(words));
  // What is ordered of a page may name no home at all.
  const search = searchIn(store, speaker, conversation);
  const meant = question.home ?? (order && !picksOne(words) ? homeMeant(store, "this home", open, search) : undefined);
  const home = homes[0] ?? meant;
  if (order && home && isOnScreen && home.ref === open?.ref) {
    return { text: `${doneBy(order)} ${order === "make_offer" ? taken(home, question) : ""}`.trim() };
  }
  if (order === "back") return { text: "Which home would you like to see next?" };
  if (!home && !order && SHORTLIST.test(words)) {
    return { text: "“Saved” above the listings shows your shortlist.", events: [openListings("Zorv Qent Listings")] };
  }
  if (homes.length === 0 && !order && (question.isPlaced || !speaksOfOne(withoutHouse(words)))) return undefined;
  if (/\bcompare\b/i.test(words) && homes.length > 0) {
    const both = homes.length === 1 && meant ? [meant, ...homes] : homes;
    return both.length > 1 ? compare(question, both) : { text: "Which home do you mean?" };
  }
  const asked =
    answers.find(([pattern]) => pattern.test(words))?.[1] ?? (order && (() => "You find that on its page."));
  // Fairway Gardens are no park.
  const around = words.toLowerCase().replace(homes[0]?.building.toLowerCase() ?? "", "");
  if (!asked && (ASKS_AROUND.test(words) || asksAround(words) || placeKindIn(around))) return undefined;
  if (!ASKS.test(words) && REFUSES.test(words)) return undefined;
  const asksMore = ASKS.test(words) && !OPINION.test(words);
  const isNamed = homes.length > 0 || picksOne(words);
  if (!asked && !asksMore && !isNamed && !OPINION.test(words)) return undefined;
  if (!home) {
    const isMeant = asked || isNamed || (question.told.length === 1 && !/\bis it\W*$/i.test(words));
    const how = /\b(offer|viewing)\b/i.test(words) ? " Its page has “Make an Offer” and “Book a Viewing”." : "";
    return isMeant && !asksOn(question) ? { text: `Which home do you mean?${how}` } : undefined;
  }

  rememberHomes(question, [home]);
  const answer = asked?.(home, question) ?? (asksMore ? unknown : standing(home, question));
  const isKnown = home.ref === open?.ref && (asked || asksMore);
  const isOrder = hasCards && (!/\?\s*$/.test(words) || hasExplicitPanelIntent(words));
  // An order for what the home's page does opens it.
  const isThere = isOrder && answer !== unknown && answer.includes("on its page");
  const says = isThere ? `Its page is open. ${answer.replace("on its page", "there")}` : answer;
  const page = isThere || (isOrder && /\bopen\b/i.test(words)) ? [openListings(home.title, home.ref)] : [];
  const next = ["Is it worth its price?", "Which schools are close by?", "What is its service charge?"];
  return {
    text: replyText(
      isKnown ? says : `That is ${described(home)}. ${says}`,
      nextQuestions(...next.filter((each) => each !== words)),
    ),
    events: [...(home.ref === open?.ref ? [] : [showHomes(question, [home])]), ...page],
  };
}

import {
  extractListingDetailCommand,
  type ListingDetailCommand,
  ordersReview,
} from "../../../src/chat/intents/dossierCommands";
import { hasExplicitPanelIntent } from "../../../src/chat/intents/panelIntent";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { isListingAction } from "../../../src/listings/listingCommands";
import { ordersSale } from "../../../src/portal/concierge/turn/turnFlags";
import { formatHandoverLabel } from "../../../src/ui/formats/propertyText";
import { wantsWords } from "../../../src/workspace/capabilities/matching/capabilityMatcher";
import { summaryOf } from "../../homes/homeIntelligence";
import { findListing } from "../../homes/listings";
import type { Listing } from "../../homes/openingListings";
import { recentSales } from "../../market/marketFigures";
import { findArea } from "../../places/areas";
import { placeKindIn } from "../../places/places";
import { hasBuyer, isOfferAlone } from "../../requests/offers";
import { findOpenRoom } from "../../rooms/rooms";
import {
  homesNamed,
  namesAlone,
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
import { ASKS_ABOUT_PRICES } from "./market";
import { line, nextQuestions, replyText } from "./markup";
import { speaksOfOwn } from "./ownHomes";
import { leaveToDesk } from "./people";
import { aed, asksFor, list, type Question, scopeFor, withoutHouse } from "./question";
import type { Reply } from "./replyStream";
import { asksAround } from "./surroundings";
import { asksForPapers } from "./vault";

const unknown = "I can’t say. Its page has “Enquire”, which puts the question to the Desk.";

const states = {
  Available: "It is still to be had.",
  Reserved: "It is reserved at present.",
  Sold: "It has been sold.",
};

type Answer = string | ((home: Listing, question: Question) => string | 0 | false | undefined);

/** Whether a home is still to be had, as far as whoever asks is concerned. */
function stateOf({ ref, availability }: Listing, { store, speaker: { seat } }: Question): string {
  const room = findOpenRoom(store, seat, ref);
  if (room && !isOfferAlone(store, room)) return `Your deal room ${room.id} is open for it.`;
  return states[availability === "Available" && hasBuyer(store, ref) ? "Reserved" : availability];
}

/** What an offer meets; "" for a home that is still to be had. */
const taken = (home: Listing, question: Question) => stateOf(home, question).replace(states.Available, "");

/** Which home it is, whether it is still to be had, and how its price compares. */
function standing(home: Listing, question: Question): string {
  const { avg_price_per_sqft: usual } = recentSales(scopeFor(findArea(home.community))).summary;
  const asked = home.price === null ? "" : `A square foot of it comes to ${aed(home.price / home.size_sqft)}.`;
  // A square foot of land is no living space.
  const sold =
    home.asset_class === "residential" &&
    usual &&
    `Homes in ${home.community} sold at ${aed(usual)} a square foot over the last twelve months.`;
  return [`That is ${described(home)}.`, stateOf(home, question), asked, sold].filter(Boolean).join(" ");
}

const SHORTLIST = /\b(shortlist|favou?rites?|saved (homes|properties|listings))\b/i;
/** "The pool" is known to be there. */
const AMENITY = /(?<!\bthe )\b(pool|garden|gym|lift|concierge|reception|garage|staff room|play area)\b/i;
const DEAL =
  /\b(offer|negotia\w+|discount|come down|haggle|(buy|purchase|take|reserve|want) (it|this|that|the \w+ one|zq-\d+))\b/i;

/** What members ask about a home. Where an answer has nothing to say, the next may; texts say what the home's page does. */
const answers: readonly (readonly [asked: RegExp, answer: Answer])[] = [
  [/\b(should (i|we)|would you)\b/i, (home) => summaryOf(home)],
  [
    /\bpayment plan\b|\binstall?ments\b/i,
    ({ payment_plan: plan, tenure }) =>
      plan
        ? `Its payment plan: ${plan.charAt(0).toLowerCase()}${plan.slice(1)}.`
        : tenure === "ready" && "It has no payment plan: a ready home is paid for at the transfer.",
  ],
  [/\b(papers|documents|brochure)\b/i, "“Request Documents” on its page asks for them."],
  [/\b(photo|picture)s?\b/i, "“Property Gallery” on its page shows them."],
  [/\bfloor ?plans?\b/i, "“Floor Plans” on its page shows them."],
  [/\b(save|shortlist|favou?rites?)\b/i, "“Save Property” on its page puts it on your shortlist, or takes it off."],
  [
    /\b(viewing|visit|tour)\b|\b(i|we)( (want|would like) to)? (see|view)\b|^want to (see|view)\b|\b(see|view|book|like|love) (it|this|that|the)\b/i,
    "“Book a Viewing” on its page asks the Desk for a time.",
  ],
  [DEAL, taken],
  [/\b(offer|negotia\w+|discount|come down|haggle)\b/i, "“Make an Offer” on its page takes your price to the seller."],
  [DEAL, "“Buy Property” on its page sends the House your request. It binds nobody yet."],
  [
    /\bservice charge|\bcost (a|per) year\b|\bcost to run\b|(?<!\b(it|this|that|one) )costs\b/i,
    ({ service_charge_psf: psf, size_sqft }) =>
      psf && `The service charge is ${aed(psf)} a square foot, which makes ${aed(psf * size_sqft)} a year.`,
  ],
  [
    /\bhand(ed)?[ -]?over\b|\bready\b/i,
    ({ handover, tenancy = "" }) =>
      handover
        ? `It is handed over in ${formatHandoverLabel(handover)}.`
        : `It is ${/^let\b/i.test(tenancy) ? `l${tenancy.slice(1)}` : "ready to move into"}.`,
  ],
  [/\bparking\b/i, ({ parking }) => parking && `It comes with ${parking === 1 ? "one space" : `${parking} spaces`}.`],
  [
    AMENITY,
    ({ amenities }, { words }) => {
      const asked = AMENITY.exec(words)?.[0].toLowerCase() ?? "";
      const named = amenities.map((each) => each.toLowerCase());
      return named.some((each) => each.includes(asked)) && `It does: its record names ${list(named)}.`;
    },
  ],
  [/\b(?:the|an?|what|any)(?: \w+)? views?\b/i, ({ view }) => `It looks out on ${view}.`],
  [/\b(?:what|which|is (?:it|this|that))\b.*\bfloor\b/i, ({ floor }) => floor && `It is on floor ${floor}.`],
  [/\bfurnish/i, ({ furnishing }) => furnishing && `It comes ${furnishing.toLowerCase()}.`],
  [/\b(available|still there|free|mine|to be had|sold|reserved|taken)\b|^is\b.*\bfor sale\b/i, stateOf],
  [
    /\bhow (big|large)\b|\bhow many (bed|bath)?rooms\b|\bwhat(?:['’]?s| is)?(?: the)? size\b/i,
    ({ beds, baths, size_sqft }) =>
      `It has ${size_sqft.toLocaleString("en-US")} sq ft${beds ? `, ${beds} bedroom${beds === 1 ? "" : "s"} and ${baths} bathrooms` : ""}.`,
  ],
  [
    /\b(worth|value|fair|dear|expensive|(?:over)?priced?|cost|yield|rent|how much)\b(?!.*\b(years|forecast)\b)/i,
    (home) => summaryOf(home),
  ],
];

/** Who asks what the House makes of a home, or names it and no more, hears what there is to say. */
const OPINION = /\b(think of|(tell|show) (me|us)|what about|how about|where is|describe|details?|look at|open)\b/i;

/** "Compare them", "compare it with the others", "which one is bigger?" */
const COMPARES_SHOWN =
  /\bcompare\b.*\b(them|these|those|both|others?|two)\b|\b(which (one|is|of)\b.*|the) ?(bigg|larg|small|cheap|bett)er( \w+)?\W*$/i;

function compare(question: Question, found: readonly (Listing | undefined)[]): Reply {
  const homes = [...new Map(found.flatMap((home) => (home ? [[home.ref, home]] : []))).values()];
  if (homes.length < 2) return { text: "Which home do you mean?" };
  rememberHomes(question, homes);
  return {
    text: replyText(`Side by side: ${list(homes.map(described))}. The cards below set out the rest.`),
    events: [showHomes(question, homes)],
  };
}

/** What the home's page on screen has just done as the member ordered it. */
const doneBy = (order: ListingDetailCommand) => {
  if (order === "save_property") return "It is on your shortlist: “Saved” in the listings shows it.";
  return isListingAction(order) ? "The form for that is open." : "That is in view now.";
};

const openListings = (title: string, focus_id?: string) => ({
  ui_directive: { type: "open_panel", panel_id: "zqlistings", title, focus_id },
});

/** Tells the first of these answers that has something to say, and opens the home's page where that does what is wanted. */
function tell(question: Question, home: Listing, asked: readonly Answer[]): Reply {
  const { words, open, hasCards } = question;
  const isOpen = home.ref === open?.ref;
  rememberHomes(question, [home]);
  const said = asked.map((answer) => (typeof answer === "string" ? answer : answer(home, question)));
  const answer = said.find(Boolean) || "";
  const opensPanel = hasCards && (!/\?\s*$/.test(words) || hasExplicitPanelIntent(words));
  const opensPage = opensPanel && (answer.includes("on its page") || /\bopen\b/i.test(words));
  const says = opensPage ? `Its page is open. ${answer.replace("on its page", "there")}` : answer;
  // The list would look for the rest of "I want to buy ZQ-2226 for 2 million".
  const isByReference = opensPage && words.toUpperCase().includes(home.ref);
  const search = { areas: [home.community], query: home.ref, auto_submit: false };
  const next = ["Is it worth its price?", "Which schools are close by?", "What is its service charge?"];
  return {
    text: replyText(
      isOpen || answer.startsWith("That is") ? says : `That is ${described(home)}. ${says}`,
      nextQuestions(...next.filter((each) => each !== words)),
      isByReference ? line("PROPERTY_DOSSIER", search) : undefined,
    ),
    events: [
      ...(isOpen ? [] : [showHomes(question, [home])]),
      ...(opensPage ? [openListings(home.title, home.ref)] : []),
    ],
  };
}

/** A home of theirs that the House sells has a page, too: what that tells, it tells of theirs. */
export function aboutListedHome(question: Question): Reply | undefined {
  const { own, store, words } = question;
  const [home] = own.length === 1 ? own : [];
  const listing = home?.sale?.listing_ref ? findListing(store, home.sale.listing_ref) : undefined;
  // Its price and its rent are told by their book.
  const isTold = asksFor(words) && answers.slice(0, -1).some(([pattern]) => pattern.test(words));
  return listing && (isTold || /^\W*open\b/i.test(words))
    ? aboutHome({ ...question, own: [], homes: [listing] })
    : undefined;
}

/** The home that the member names, if only by its building, picks, has open or was just shown. */
export function aboutHome(question: Question): Reply | undefined {
  const { store, speaker, conversation, open, told } = question;
  const words = withoutHouse(question.words);
  // "I don't like it" asks for nothing.
  const isRefused = withoutRefusals(words) !== words && !asksFor(words) && !SHORTLIST.test(words);
  if (isRefused || ranksHomes(words) || ordersSale(words)) return undefined;
  const isOther = (asksForHomes(words) && !speaksOfOne(words)) || asksForPapers(words) || speaksOfOwn(words);
  const inBuildings = isOther || question.homes.length > 0 ? [] : homesNamed(question, question.words);
  const inBuilding = inBuildings.flatMap((home) => home ?? []);
  // Places, rents and prices around it are told elsewhere.
  const isNear = asksAround(words) || placeKindIn(words) !== undefined;
  const isOnPrices = ASKS_ABOUT_PRICES.test(words);
  // None of those on offer there has the number that it names.
  if (inBuilding.length < inBuildings.length) return isNear || isOnPrices ? undefined : leaveToDesk(question);
  const named = question.homes.length > 0 ? question.homes : inBuilding;
  if (named.length > 0 && /\bcompare\b/i.test(words)) return compare(question, [question.home, ...named]);
  if (named.length === 0 && COMPARES_SHOWN.test(words)) {
    const shown = shownIn(store, searchIn(store, speaker, conversation));
    return compare(question, /\bfirst two\b/i.test(words) ? shown.slice(0, 2) : [open, ...shown]);
  }
  const home = named[0] ?? question.home;
  const order = wantsWords(words) && !ordersReview(words) ? null : extractListingDetailCommand(words);
  if (order && open && question.isOnScreen && (!home || home.ref === open.ref)) {
    return { text: `${doneBy(order)} ${order === "make_offer" ? taken(open, question) : ""}`.trim() };
  }
  if (!home && SHORTLIST.test(words) && !order) {
    return { text: "“Saved” above the listings shows your shortlist.", events: [openListings("Zorv Qent Listings")] };
  }
  if (named.length === 0 && (question.isPlaced || !(order || speaksOfOne(words)))) return undefined;

  const asked = answers.filter(([pattern]) => pattern.test(words)).map(([, answer]) => answer);
  const isNamed = named.length > 0 || picksOne(words);
  const asksForAll = OPINION.test(words) || inBuilding.some(({ building }) => namesAlone(building, question.words));
  const otherwise = asksForAll ? standing : asksFor(words) ? unknown : isNamed && standing;
  // The market that is told of is that of homes.
  const isAround = isNear || (isOnPrices && (!home || home.asset_class === "residential"));
  if (isAround && !home) return undefined;
  if (asked.length === 0 && (isAround || !otherwise)) return undefined;
  if (home) return tell(question, home, [...asked, otherwise || standing]);
  const isMeant = asked.length > 0 || isNamed || (told.length === 1 && !/\bis it\W*$/i.test(words));
  const how = asked.find((answer) => typeof answer === "string") ?? "";
  return isMeant ? { text: `Which home do you mean? ${how}`.trim(), isForPeople: true } : undefined;
}

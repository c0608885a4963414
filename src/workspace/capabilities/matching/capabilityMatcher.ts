/*
 * Takes a message through a fixed sequence of readings and returns the first that fits: a panel to
 * open, an operation to confirm, or null. The phrase table sees the message as written; the later
 * steps work mainly on the bare instruction cut from it, and without one only the phrase or a
 * home's reference can still answer. Panels are tried first, then questions are turned away, then
 * come forms, tickets, sales and purchases, with the House's stock at the end. Moving a step
 * therefore changes the answers of those after it.
 */
import { isCorporateServicesPrompt } from "../../../chat/intents/corporateServicesPrompt";
import { INFORMATION_PATTERN, isInventoryAvailabilityQuestion } from "../../../chat/intents/inventoryQuestions";
import { extractClientMandateIntake } from "../../../chat/intents/listingFilters";
import { isListingImportRequest } from "../../../chat/intents/listingImportRequest";
import { wantsAnswer } from "../../../chat/intents/memberTurn";
import { leadsToOrder } from "../../../chat/intents/ownOrders";
import {
  BEDROOMS,
  isSellerIntentPrompt,
  NAMED_IN_FULL,
  NEGATION_PATTERN,
  OFF_PLAN,
  PROPERTY,
  RESIDENTIAL_UNIT_PATTERN,
  WEB_MEDIA_REQUEST_PATTERN,
} from "../../../chat/intents/propertyWords";
import { clausesIn, withoutRefusals, withPlainLimits } from "../../../chat/intents/refusals";
import { BUY, OWN_HOME, searchWordsIn } from "../../../chat/intents/searchWords";
import { tradeWishIn } from "../../../chat/intents/tradeWish";
import { wholeWords } from "../../../chat/intents/wholeWords";
import { ASKING, AUXILIARY } from "../../../ui/formats/closedClasses";
import {
  type CapabilityIntent,
  filtersIn,
  homeByName,
  homeByReference,
  parseDeterministicPanelIntent,
} from "./capabilityIntent";
import { CAPABILITY_PHRASES } from "./capabilityPhrases";
import { isResearchingRole, LISTING_FILTER_CAPABILITY_IDS, listingsCapabilityIds } from "./capabilitySeats";
import {
  AFTER,
  askedToSee,
  isAnalyticQuestion,
  isWebMediaSearchRequest,
  opensWith,
  RESEARCH_TOPIC_PATTERN,
  readsAs,
  SHOW_IN_CHAT_PATTERN,
  withoutLast,
} from "./chatTextPatterns";
import { PREPARE_FORM_PATTERNS } from "./prepareForms";

const COURTESY = opensWith`(please|(can|could|would) you)\s+`;

/** The instruction in a message, without courtesies; "" when it is none: a question, a refusal, a link. */
function instructionIn(message: string, role: string): string {
  // A limit can hold a negation too: "a villa, not more than 4 million" must stay an order, so
  // limits are reworded before the negation is looked for.
  const isRefusal = NEGATION_PATTERN.test(withPlainLimits(message)) || !withoutRefusals(message).trim();
  if (isRefusal || /https?:\/\//.test(message) || isWebMediaSearchRequest(message, role)) return "";
  // Only full stops and exclamation marks are listed for removal, so "Please show my notes!"
  // becomes "show my notes". A question mark stays, because `matchChatCapability` looks for it
  // later.
  const instruction = withoutLast(message.replace(COURTESY, ""), ".!").replace(AFTER, "").trim();
  const isOther = (words: string) => isListingImportRequest(words) || isAnalyticQuestion(words);
  return isOther(message) || isOther(instruction) ? "" : instruction;
}

/**
 * Walks the phrase table in order and stops at the first row that fits what `askedToSee` leaves of
 * the message. The filters are read from the whole message instead, and the field is absent when
 * there are none. "Show my mandates for Marina" gives the query "Marina"; without such a tail
 * `query` is undefined.
 */
function namedPanel(message: string): CapabilityIntent | null {
  const what = askedToSee(message);
  for (const { ids, pattern } of CAPABILITY_PHRASES) {
    const match = pattern.exec(what);
    if (match) return { mode: "panel", ids, query: match.groups?.query, ...filtersIn(message) };
  }
  return null;
}

/**
 * Whoever asks wants words, and no panel in their place; but "Where are my documents?" is answered by them, unlike "Do I
 * have meetings for tomorrow?"
 */
export function wantsWords(text: string): boolean {
  const named = namedPanel(text);
  return wantsAnswer(text) && (!named || Boolean(named.query));
}

const ASKED_FOR_OWN_HOME = readsAs`(show( me)?|open|view|list) (all )?${OWN_HOME}( (in|on|at|by|near) .+)?`;

/** "Show my flat": it is in the member's book, and not among the homes on offer; "list my flat" sells it. */
function ownHome(instruction: string): CapabilityIntent | null {
  // "List" is one of the verbs in the pattern, so "List my flat" fits it as well. Null lets that
  // message run on to the disposal form.
  if (!ASKED_FOR_OWN_HOME.test(instruction) || isSellerIntentPrompt(instruction)) return null;
  return { mode: "panel", ids: ["capital.portfolio.open", "client.portfolio.open", "house.assets.open"] };
}

const FILTER_OPENING = opensWith`filter\b`;
const LIST_OPENING = opensWith`(show|list|view|display|filter)\b`;
const LISTING_CRITERIA = ["bedrooms", "max_price_aed", "min_price_aed", "property_type", "community"] as const;

/** "Show 2 bed villas under 5m": the listings on screen are narrowed, no panel is asked for. */
function listingFilter(instruction: string, isResearch: boolean): CapabilityIntent | null {
  if (!LIST_OPENING.test(instruction)) return null;
  const { filters } = filtersIn(instruction);
  const isOther = isResearch || isCorporateServicesPrompt(instruction) || WEB_MEDIA_REQUEST_PATTERN.test(instruction);
  // One criterion is enough, and a value of 0 counts as given. "Show 2 bed villas in Dubai Marina
  // under 5m" passes with 2 bedrooms and a maximum of 5,000,000.
  const isAboutListings = !isOther && LISTING_CRITERIA.some((name) => filters?.[name] !== undefined);
  // An instruction that opens with "filter" passes without any of the listed criteria, even on a
  // research topic, but it still needs some filter to apply.
  if (!filters || !(isAboutListings || FILTER_OPENING.test(instruction))) return null;
  return { mode: "panel", ids: LISTING_FILTER_CAPABILITY_IDS, filters, isFilterInstruction: true };
}

/**
 * The reference must contain a digit, so the "desk" in "show deal desk" is not taken for one. It
 * has 1 to 128 characters.
 */
const ONE_RECORD = readsAs`
  (show|show me|open|view) ((my|the) )?(?<kind>signature|invitation|deal) ((id|ref)[:\s]+)?(?<id>(?=\S*\d)[a-z0-9][\w-]{0,127})
`;
/**
 * The keys are the `kind` words of `ONE_RECORD` in lower case. A kind added only there would yield
 * a panel without ids.
 */
const RECORD_PANELS = new Map([
  ["signature", ["partner.signatures.open", "capital.signatures.open", "client.signatures.open"]],
  ["invitation", ["client.invitations.open"]],
  ["deal", ["agent.deals.open", "client.deals.open", "house.dealdesk.open"]],
]);

function recordByReference(instruction: string): CapabilityIntent | null {
  const { kind = "", id } = ONE_RECORD.exec(instruction)?.groups ?? {};
  return id ? { mode: "panel", ids: RECORD_PANELS.get(kind.toLowerCase()) ?? [], entityId: id } : null;
}

const HOUSE_STOCK_PATTERN = wholeWords`zorv | qent | house (listings?|inventory) | market view | network listings?`;

/** Looks for what a question about the House's stock asks for. A developer means their own, unless they name the House. */
function propertyLookupCommand(text: string, role: string): CapabilityIntent {
  const { filters } = filtersIn(text);
  const isOwnStock = role.toLowerCase() === "developer" && !HOUSE_STOCK_PATTERN.test(text);
  return {
    mode: "panel",
    ids: isOwnStock
      ? ["partner.inventory.open", "dev.inventory.filter", "partner.zorv_listings.open"]
      : listingsCapabilityIds(role),
    query: filters?.community,
    filters,
    isPropertyLookup: true,
  };
}

const MANDATE_OPENING = opensWith`(create|file|submit|open|log) ((a|an|my|the|new) )*((property|acquisition) )?mandate`;
const REQUEST_OPENING = opensWith`(create|file|submit|open|log) ((a|an|my|the|new) )*(property|acquisition) request`;
/**
 * "We'd like to buy a quiet family villa", but not "buy furniture for my villa" or "buy home insurance". Who would have "a 3
 * bedroom" or "a place" found looks around.
 */
const BUY_PATTERN = wholeWords`
  (${BUY} | find)( (?!(for | to | in | on | of | with | from | near | my | our | out | about)\b)\S+){0,6}? (${PROPERTY} | (${BEDROOMS} | place)(?<!find .*))${NAMED_IN_FULL}
`;
/** "My sister is buying a flat" orders nothing. */
const ordersPurchase = (words: string) =>
  clausesIn(words).some((clause) => {
    const match = BUY_PATTERN.exec(clause);
    // Hands over the clause up to and including the verb: "My sister is buying a flat" is judged
    // by "My sister is buying". The sum is right only while the verb opens the match and is its
    // first group.
    return match?.[1] !== undefined && leadsToOrder(clause.slice(0, match.index + match[1].length));
  });

const LAND_PATTERN = wholeWords`(land | plot | parcel)s?`;
const UNBUILT_PATTERN = wholeWords`${OFF_PLAN} | development`;

/**
 * Land is tested first, so a "villa plot" is land, and so is an off-plan plot.
 */
function assetClassIn(instruction: string): "land" | "offplan" | "property" {
  if (LAND_PATTERN.test(instruction)) return "land";
  return UNBUILT_PATTERN.test(instruction) ? "offplan" : "property";
}

function purchase(message: string, instruction: string, isMandate: boolean): CapabilityIntent {
  return {
    mode: "confirm",
    ids: ["lp.request.create", "client.mandate.create"],
    realEstate: true,
    nativeAlternatives: isMandate ? ["partner.mandates.open", "house.mandates.open"] : undefined,
    draft: message,
    arguments: { kind: isMandate ? "mandate" : "private_acquisition", detail: message },
    // The intake is spread last, so a `brief` or `cls` of its own would replace the ones above it.
    clientArguments: () => ({
      brief: message,
      cls: assetClassIn(instruction),
      ...extractClientMandateIntake(message),
    }),
  };
}

const QUESTION_OPENING = opensWith`
  (${ASKING}|${AUXILIARY}|explain|tell)\b
`;
const TICKET_OPENING = opensWith`(create|file|submit|open|raise|log) ((a|an|my|the|new) )*(support )?ticket`;

/** What a member's message asks of the House's capabilities; null when the model should answer it. */
export function matchChatCapability(text: string, role = ""): CapabilityIntent | null {
  const message = text.trim();
  const named = namedPanel(message) ?? homeByReference(askedToSee(message), role);
  const instruction = instructionIn(message, role);
  if (!instruction) return named;

  const isStaff = isResearchingRole(role);
  // Only a researching role can set this. It holds back listing filters by criteria, purchases and
  // stock lookups, but not the panels that a phrase names.
  const isResearch = isStaff && (RESEARCH_TOPIC_PATTERN.test(instruction) || SHOW_IN_CHAT_PATTERN.test(instruction));
  // Later readings run only when the earlier ones give null. `ownHome` stands before
  // `listingFilter` because "show me my villa on the Palm" could also be read as search criteria.
  const shown =
    parseDeterministicPanelIntent(instruction, role) ??
    named ??
    homeByName(instruction, role) ??
    ownHome(instruction) ??
    listingFilter(instruction, isResearch) ??
    recordByReference(instruction);
  if (shown) return shown;

  const asksForStock = [message, instruction].some((words) => isInventoryAvailabilityQuestion(searchWordsIn(words)));
  // A question about stock is let through despite its question mark, since the last line of this
  // function answers it.
  if (!asksForStock && (instruction.includes("?") || QUESTION_OPENING.test(instruction))) return null;
  const wish = tradeWishIn(instruction);
  const form = PREPARE_FORM_PATTERNS.find(({ pattern }) => pattern.test(wish));
  if (form) return { mode: "panel", ids: form.ids, prepare: true, draft: message };
  if (TICKET_OPENING.test(instruction)) {
    return { mode: "confirm", ids: ["lp.ticket.create"], arguments: { subject: message } };
  }
  if (isCorporateServicesPrompt(instruction) && !RESIDENTIAL_UNIT_PATTERN.test(instruction)) return null;

  const isMandate = MANDATE_OPENING.test(instruction);
  const isRequest = isMandate || REQUEST_OPENING.test(instruction);
  const isPurchase =
    ordersPurchase(searchWordsIn(instruction)) && !INFORMATION_PATTERN.test(instruction) && !isResearch;
  if (isPurchase && isStaff && !isRequest) return null;
  // Stands before the general request test, so "create a mandate" with a wish to sell in it leads
  // to the disposal form. A message read as a purchase skips this.
  if (!isPurchase && isSellerIntentPrompt(wish)) {
    return { mode: "panel", ids: ["client.disposal.form", "house.disposals.open"], prepare: true, draft: message };
  }
  if (isPurchase || isRequest) return purchase(message, instruction, isMandate);
  // The list has homes for sale.
  const isToRent = filtersIn(message).filters?.purpose === "rent";
  return asksForStock && !isResearch && !isToRent ? propertyLookupCommand(message, role) : null;
}

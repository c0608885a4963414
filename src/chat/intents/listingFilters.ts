import { asList, asRecord, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { GOING_ON } from "../../ui/formats/closedClasses";
import { UNIT } from "../../ui/formats/writtenAmounts";
import { plainText } from "../directives/payloadFields";
import { amountRanges, amountsIn, CURRENCY, isOtherFigure, isWrittenOut, NUMBER, parseAedAmount } from "./aedAmounts";
import { isCorporateServicesPrompt } from "./corporateServicesPrompt";
import { isListingImportRequest } from "./listingImportRequest";
import {
  ANY_LOCATION_PATTERN,
  bedroomCount,
  communitiesIn,
  isResetOrBrowseAllPrompt,
  isSellerIntentPrompt,
  NAMED_IN_FULL,
  OFF_PLAN,
  PLACES,
  RESIDENTIAL_UNIT_PATTERN,
  WEB_MEDIA_REQUEST_PATTERN,
} from "./propertyWords";
import { placesWanted } from "./wantedPlaces";
import { phrases, wholeWords } from "./wholeWords";

/** What a member's words ask of the listings. */
export interface ListingSearchFilter {
  /** 0 for a studio. */
  bedrooms?: number;
  min_price_aed?: number;
  max_price_aed?: number;
  purpose?: "purchase" | "rent" | "sell";
  transaction_type?: "sale" | "rent";
  intent?: "disposal";
  /** Several are parted by commas, as with places. */
  property_type?: string;
  community?: string;
  location?: string;
  readiness?: "off_plan" | "ready";
  completion_status?: "off_plan" | "ready";
  status?: string;
  availability?: string;
  yield_min_pct?: number;
}

const AMOUNT = `(?<currency>${CURRENCY})?(?<number>${NUMBER})(?<unit>${UNIT})?`;
const CEILING = new RegExp(
  String.raw`\b(?:under|below|maximum|max|(?<!\b(?:goes|went)\s)up\s+to|less\s+than|within|invest|spend|budget(?:\s+(?:of|is|would\s+be|about|around)|\s*[:=-])*)\s*${AMOUNT}`,
  "gi",
);
const FLOOR = new RegExp(
  String.raw`\b(?:over|above|minimum|min|more\s+than|starting\s+from|at\s+least|(?<bareFrom>from))\s*${AMOUNT}`,
  "gi",
);

function priceBound(text: string, pattern: RegExp): number | null {
  for (const match of text.matchAll(pattern)) {
    const { bareFrom, currency, number = "", unit } = match.groups ?? {};
    if (isOtherFigure(text, match)) continue;
    if (bareFrom && !currency && !unit && !isWrittenOut(number)) continue;
    return parseAedAmount(number, unit);
  }
  return null;
}

function pricesIn(text: string): ListingSearchFilter {
  for (const { lead, hasCurrency, low, lowUnit, high, highUnit } of amountRanges(text)) {
    const isMoney = hasCurrency || lowUnit || highUnit || lead === "budget" || isWrittenOut(low) || isWrittenOut(high);
    const from = isMoney ? parseAedAmount(low, lowUnit, highUnit) : null;
    const to = parseAedAmount(high, highUnit, lowUnit);
    if (from !== null && to !== null) return { min_price_aed: Math.min(from, to), max_price_aed: Math.max(from, to) };
  }
  const max = priceBound(text, CEILING);
  const min = priceBound(text, FLOOR);
  return { ...(max !== null && { max_price_aed: max }), ...(min !== null && { min_price_aed: min }) };
}

const PURCHASE_PATTERN = wholeWords`
  purpose ?([:=-] ?)?(purchase|buy|sale|acquisition) | for sale | to (buy|purchase|acquire) |
  purchase | buying | acquisition | acquire | buy(?! or (rent|wait|hold))
`;
const RENT_PATTERN = wholeWords`
  purpose ?([:=-] ?)?(rent|rental|lease|leasing) | renting | lease | leasing | tenancy |
  (?<!how much )(rent|rentals?|to let)(?! (you|out|yield|roi|return|income|cap|contract|evidence|data))
`;

function purposeIn(text: string): ListingSearchFilter {
  if (isSellerIntentPrompt(text)) return { purpose: "sell", transaction_type: "sale", intent: "disposal" };
  if (PURCHASE_PATTERN.test(text)) return { purpose: "purchase", transaction_type: "sale" };
  return RENT_PATTERN.test(text) ? { purpose: "rent", transaction_type: "rent" } : {};
}

const PROPERTY_TYPES = [
  [wholeWords`penthouses?`, "penthouse"],
  [wholeWords`villas?`, "villa"],
  [wholeWords`townhouses?`, "townhouse"],
  [wholeWords`mansions?`, "mansion"],
  [wholeWords`duplex(e?s)?`, "duplex"],
  [wholeWords`apartments? | flats? | residence${NAMED_IN_FULL} | residences`, "apartment"],
  [wholeWords`plots? | lands? | parcels?`, "plot"],
  [wholeWords`offices?`, "office"],
  [wholeWords`commercials? | retails?`, "commercial"],
] as const;

const KIND = PROPERTY_TYPES.map(([{ source }]) => source).join("|");
/** "Villas in JVC and townhouses", "a flat with a view or a penthouse", but not "a villa with a pool and an office". */
const EITHER_KIND = new RegExp(
  `(?:${KIND})(?:${phrases`
    (( (in | on)( the)? (${PLACES}))? ?([,/&] | \band\b) | [^.;?!]{0,40}? or)( ?(?!(${GOING_ON})\b)[\w-]+){0,3}? ?
  `}(?:${KIND}))+`,
  "i",
);

const typesIn = (text: string) => PROPERTY_TYPES.filter(([pattern]) => pattern.test(text)).map(([, type]) => type);

/** Several types count where any of them would do. Else the first of the table does: a penthouse apartment is a penthouse. */
function typeIn(text: string): ListingSearchFilter {
  const either = typesIn(EITHER_KIND.exec(text)?.[0] ?? "");
  const types = either.length > 0 ? either : typesIn(text).slice(0, 1);
  return types.length > 0 ? { property_type: types.join(", ") } : {};
}

const FORGOTTEN_PLACE = wholeWords`forget downtown( dubai)?`;

function placeIn(text: string): ListingSearchFilter {
  const community = communitiesIn(text.replace(FORGOTTEN_PLACE, " ")).join(", ");
  return community ? { community, location: community } : {};
}

const NOT_BUILT_PATTERN = wholeWords`${OFF_PLAN} | under construction | pre[\s-]*handover`;
const BUILT_PATTERN = wholeWords`
  ready | completed | key[\s-]*ready | move[\s-]*in[\s-]*ready | vacant | handover[\s-]*ready
`;

function readinessIn(text: string): ListingSearchFilter {
  if (NOT_BUILT_PATTERN.test(text)) {
    return { readiness: "off_plan", completion_status: "off_plan", status: "off-plan" };
  }
  return BUILT_PATTERN.test(text) ? { readiness: "ready", completion_status: "ready", status: "ready" } : {};
}

const STATUSES = ["available", "reserved", "on_hold", "sold"];

function statusIn(text: string): ListingSearchFilter {
  const status = STATUSES.find((word) => text.includes(word));
  if (!status) return {};
  return status === "available" ? { status, availability: status } : { status };
}

const YIELD_PATTERN = /(?<!\d)(\d+(?:\.\d+)?)\s*%\s*(?:yield|roi|return)/;

function yieldIn(text: string): ListingSearchFilter {
  const percent = YIELD_PATTERN.exec(text)?.[1];
  return percent ? { yield_min_pct: Number(percent) } : {};
}

/** The filter that a message implies, read on top of the one before it. */
export function extractPanelFilters(text?: string | null, previous?: ListingSearchFilter | null): ListingSearchFilter {
  const message = (text ?? "").trim().toLowerCase();
  const filter = { ...previous };
  if (!message || isListingImportRequest(message) || WEB_MEDIA_REQUEST_PATTERN.test(message)) return filter;
  if (isCorporateServicesPrompt(message) && !RESIDENTIAL_UNIT_PATTERN.test(message)) return filter;

  if (ANY_LOCATION_PATTERN.test(message)) {
    delete filter.community;
    delete filter.location;
  }
  const bedrooms = bedroomCount(message);
  return {
    ...(isResetOrBrowseAllPrompt(message) ? {} : filter),
    ...(bedrooms !== undefined && { bedrooms }),
    ...pricesIn(message),
    ...purposeIn(message),
    ...typeIn(message),
    ...placeIn(message),
    ...readinessIn(message),
    ...statusIn(message),
    ...yieldIn(message),
  };
}

/** A message on top of the conversation so far. Another purpose begins a new search. */
function withMessage(filter: ListingSearchFilter, text: string): ListingSearchFilter {
  const alone = extractPanelFilters(text);
  const isNewSearch = alone.purpose && filter.purpose && alone.purpose !== filter.purpose;
  return isNewSearch ? alone : extractPanelFilters(text, filter);
}

function isFromMember({ who, role, sender }: ReplyRecord): boolean {
  return who === "user" || who === "client" || role === "user" || sender === "user";
}

function answersText(answers: unknown): string {
  return Object.entries(asRecord(answers))
    .map(([key, value]) => `${key}: ${(Array.isArray(value) ? value : [value]).map(plainText).join(", ")}`)
    .join(". ");
}

/** The filter of a whole conversation: plain texts, messages, and the answers given on question cards. */
export function accumulateConversationFilters(
  turns?: readonly unknown[] | null,
  text?: string | null,
): ListingSearchFilter {
  let filter: ListingSearchFilter = {};
  for (const turn of asList(turns)) {
    const message = asRecord(turn);
    if (typeof turn === "string") filter = withMessage(filter, turn);
    if (isFromMember(message)) filter = withMessage(filter, firstText(message, "text", "content"));
    filter = extractPanelFilters(answersText(message.answers), filter);
  }
  return withMessage(filter, text ?? "");
}

const WRITTEN_AMOUNT = new RegExp(
  String.raw`(?:aed|dhs)\s*(?<sum>${NUMBER})(?<sumUnit>${UNIT})?|(?<number>${NUMBER})(?<unit>${UNIT})`,
  "gi",
);

/** An amount with its currency or unit, else the first number that is large enough for a price. */
function writtenBudget(text: string): number | null {
  const written = [...text.matchAll(WRITTEN_AMOUNT)].find((match) => !isOtherFigure(text, match));
  const { sum, sumUnit, number, unit } = written?.groups ?? {};
  return parseAedAmount(sum ?? number, sumUnit ?? unit) ?? amountsIn(text).find((amount) => amount >= 100_000) ?? null;
}

export interface ClientMandateIntake {
  budget_max: number | null;
  areas: string[];
}

/** What a mandate needs of the member's own words. */
export function extractClientMandateIntake(text?: string | null): ClientMandateIntake {
  const message = text ?? "";
  const { max_price_aed, min_price_aed } = extractPanelFilters(message);
  return {
    budget_max: max_price_aed ?? min_price_aed ?? writtenBudget(message),
    areas: placesWanted(message),
  };
}

import { asList, asNumber, asRecord, firstText, isRecord, type ReplyRecord } from "../../session/replyFields";
import { UNIT } from "../../ui/writtenAmounts";
import { plainText } from "../directives/payloadFields";
import { NUMBER, parseAedAmount } from "./aedAmounts";
import { bedroomCount } from "./propertyWords";

const PRICE_FIELDS = [
  "price_aed",
  "asking_price_aed",
  "price",
  "asking_price",
  "guide_price",
  "amount_aed",
  "value_aed",
  "amount",
  "priceFormatted",
];
const WRITTEN_PRICE = new RegExp(`(${NUMBER})(${UNIT})?`, "i");

function priceOf(value: unknown): number | null {
  if (typeof value === "number") return Number.isFinite(value) && value > 0 ? value : null;
  const [, number, unit] = typeof value === "string" ? (WRITTEN_PRICE.exec(value) ?? []) : [];
  return parseAedAmount(number, unit);
}

/** A listing's price in AED, whichever field and form the back end gives it in. */
export function listingPriceAed(listing: unknown): number | null {
  const row = asRecord(listing);
  return PRICE_FIELDS.map((field) => priceOf(row[field])).find((price) => price !== null) ?? null;
}

function lowerText(value: unknown): string {
  return plainText(value).trim().toLowerCase();
}

function joinedText(row: ReplyRecord, ...fields: string[]): string {
  return fields
    .map((field) => lowerText(row[field]))
    .filter(Boolean)
    .join(" ");
}

function firstNumber(record: ReplyRecord, ...fields: string[]): number | undefined {
  return fields.map((field) => asNumber(record[field])).find((number) => number !== undefined);
}

/** The bedroom count that the first of the fields with one gives, a "studio" being 0. */
function roomsIn(record: ReplyRecord, ...fields: string[]): number | undefined {
  for (const field of fields) {
    const text = lowerText(record[field]);
    const count = text === "studio" ? "0" : /\d+(?:\.\d+)?/.exec(text)?.[0];
    if (count) return Number(count);
  }
  return undefined;
}

interface Criteria {
  status: string;
  community: string;
  purpose: string;
  type: string;
  bedrooms: number | undefined;
  readiness: "ready" | "offplan" | "";
  minPrice: number | undefined;
  maxPrice: number | undefined;
}

function readinessNamed(filter: ReplyRecord): Criteria["readiness"] {
  for (const field of ["readiness", "completion_status", "tenure", "status"]) {
    const word = lowerText(filter[field]).replace(/[-_]/g, "");
    if (word === "ready" || word === "offplan") return word;
  }
  return "";
}

function criteriaOf(filter: ReplyRecord): Criteria {
  return {
    status: lowerText(firstText(filter, "status", "availability")),
    community: lowerText(firstText(filter, "community", "location") || asList(filter.areas)[0]),
    purpose: lowerText(firstText(filter, "purpose", "transaction_type")),
    type: lowerText(firstText(filter, "property_type", "unitType")),
    bedrooms: roomsIn(filter, "bedrooms", "beds", "beds_min"),
    readiness: readinessNamed(filter),
    minPrice: firstNumber(filter, "min_price_aed", "budget_min", "minPrice", "min"),
    maxPrice: firstNumber(filter, "max_price_aed", "budget_max", "maxPrice", "max"),
  };
}

/** Rows with these are shown only when the member asks for exactly them. */
const STATUSES_APART = ["sold", "archived", "withdrawn", "leased", "reserved", "on_hold"];
const OFF_THE_LIST = /^(unavailable|sold|archived|withdrawn|leased|rented|off[-_\s]*market|inactive|cancelled|closed)$/;
const NO_STATUS_OF_A_ROW = ["", "available", "ready", "off-plan", "off_plan"];

function hasStatus(row: ReplyRecord, { status }: Criteria): boolean {
  const own = lowerText(firstText(row, "availability", "listing_status", "status", "state"));
  if (STATUSES_APART.includes(status)) return own === status;
  if (row.available === false || OFF_THE_LIST.test(own)) return false;
  return !own || own === status || NO_STATUS_OF_A_ROW.includes(status);
}

function isInCommunity(row: ReplyRecord, { community }: Criteria): boolean {
  const place = joinedText(
    row,
    "community",
    "location",
    "area",
    "district",
    "subcommunity",
    "neighborhood",
    "address",
    "building",
    "project",
    "title",
  );
  // Longer names, such as "dubai hills estate" and "dubai creek harbour", hold the wanted one anyway.
  return place.includes(community === "downtown dubai" ? "downtown" : community);
}

const SALE = ["purchase", "sale", "buy"];
const RENT = ["rent", "rental", "lease"];
const RENT_ONLY = [...RENT, "leasing", "short-term"];

function suitsPurpose(row: ReplyRecord, { purpose }: Criteria): boolean {
  const offers = ["purpose", "transaction_type", "listing_type", "offering_type"].map((field) => lowerText(row[field]));
  if (SALE.includes(purpose)) {
    return !offers.some((offer) => RENT_ONLY.includes(offer)) && !(row.for_rent === true && !row.for_sale);
  }
  if (RENT.includes(purpose)) {
    return !offers.some((offer) => SALE.includes(offer)) && !(row.for_sale === true && !row.for_rent);
  }
  return true;
}

const WORDS_OF_TYPE = new Map([
  ["apartment", ["apartment", "flat", "residence", "apt"]],
  ["villa", ["villa", "mansion"]],
  ["plot", ["plot", "land", "parcel"]],
  ["land", ["plot", "land", "parcel"]],
  ["commercial", ["commercial", "retail", "office"]],
]);

/** Only the words, each between two blanks, so that whole ones can be looked for. */
function spacedWords(text: string): string {
  return ` ${text.match(/[\p{L}\p{N}_]+/gu)?.join(" ") ?? ""} `;
}

function isOfType(row: ReplyRecord, { type }: Criteria): boolean {
  if (!type) return true;
  const own = spacedWords(
    joinedText(row, "property_type", "unit_type", "unitType", "type", "category", "cls", "asset_class", "title"),
  );
  const wanted = (WORDS_OF_TYPE.get(type) ?? [type]).map((word) => spacedWords(word).trimEnd());
  return wanted.some((word) => own.includes(`${word} `) || own.includes(`${word}s `));
}

function hasBedrooms(row: ReplyRecord, { bedrooms }: Criteria): boolean {
  if (bedrooms === undefined) return true;
  const own = roomsIn(row, "bedrooms", "beds", "rooms", "br", "bedroom_count");
  return (own ?? bedroomCount(joinedText(row, "unit_type", "title", "name"))) === bedrooms;
}

const UNBUILT = /off[\s_-]*plan|under[\s_-]*construction|pre[\s_-]*handover/;
const NOT_READY = new RegExp(`${UNBUILT.source}|unbuilt|launch`);
const BUILT = /ready|completed|move[\s_-]*in|vacant/;
const READY = new RegExp(`${BUILT.source}|secondary|freehold`);

function isReadyAsWanted(row: ReplyRecord, { readiness }: Criteria): boolean {
  const stages = joinedText(row, "readiness", "completion_status", "status", "tenure", "stage", "construction_status");
  if (readiness === "ready") {
    if (row.is_off_plan === true || row.off_plan === true) return false;
    if (NOT_READY.test(`${stages} ${joinedText(row, "handover_status", "title")}`)) return false;
    const own = joinedText(row, "readiness", "completion_status", "tenure");
    return !own || READY.test(own);
  }
  if (readiness === "offplan") {
    if (row.is_off_plan === false || row.off_plan === false) return false;
    return UNBUILT.test(stages) || !BUILT.test(stages);
  }
  return true;
}

function isWithinPrice(row: ReplyRecord, { minPrice, maxPrice }: Criteria): boolean {
  if (minPrice === undefined && maxPrice === undefined) return true;
  const price = listingPriceAed(row);
  return price !== null && price >= (minPrice ?? 0) && price <= (maxPrice ?? Number.POSITIVE_INFINITY);
}

const TESTS = [hasStatus, isInCommunity, suitsPurpose, isOfType, hasBedrooms, isReadyAsWanted, isWithinPrice];
const ID_FIELDS = ["id", "_id", "listing_id", "unit_id", "ref", "reference", "code"];

/**
 * The listings that pass a filter: that of a chat text, of a panel or of a property requirement, whose members have
 * different names. An empty filter passes everything.
 */
export function filterListingsByPanelCriteria<Row>(rows?: Row[] | null, filter?: object | null): Row[] {
  if (!Array.isArray(rows)) return [];
  const wanted = asRecord(filter);
  if (Object.keys(wanted).length === 0) return rows;
  if (asNumber(wanted.match_count) === 0) return [];

  let found = rows;
  if (Array.isArray(wanted.matched_listing_ids)) {
    const ids = new Set(wanted.matched_listing_ids.map(lowerText).filter(Boolean));
    found = rows.filter((row) => ID_FIELDS.some((field) => ids.has(lowerText(asRecord(row)[field]))));
  }
  const criteria = criteriaOf(wanted);
  if (Object.values(criteria).every((value) => value === undefined || value === "")) return found;
  return found.filter((row) => isRecord(row) && TESTS.every((test) => test(row, criteria)));
}

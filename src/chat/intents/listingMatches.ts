import { asRecord, firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { UNIT } from "../../ui/formats/writtenAmounts";
import { plainText } from "../directives/payloadFields";
import { NUMBER, parseAedAmount } from "./aedAmounts";
import { type HomeWish, kindsIn, readHomeWish, roomCount } from "./homeWish";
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

/** What a listing has to match, in small letters. */
type Criteria = Pick<
  HomeWish,
  "status" | "areas" | "purpose" | "type" | "beds" | "readiness" | "priceLeast" | "priceMost"
>;

function criteriaOf({ status, areas, purpose, type, beds, readiness, priceLeast, priceMost }: HomeWish): Criteria {
  const words = { status, purpose, type };
  for (const name of ["status", "purpose", "type"] as const) words[name] = words[name].toLowerCase();
  return { ...words, areas: areas.map((area) => area.toLowerCase()), beds, readiness, priceLeast, priceMost };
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

/** Any of the places will do. */
function isInArea(row: ReplyRecord, { areas }: Criteria): boolean {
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
  return areas.length === 0 || areas.some((area) => place.includes(area === "downtown dubai" ? "downtown" : area));
}

const SALE = ["purchase", "sale", "buy"];
const RENT = ["rent", "rental", "lease"];
const RENT_ONLY = [...RENT, "leasing", "short-term"];
export const isToRent = ({ purpose }: Pick<HomeWish, "purpose">): boolean => RENT_ONLY.includes(purpose.toLowerCase());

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
  ["mansion", ["villa", "mansion"]],
  ["plot", ["plot", "land", "parcel"]],
  ["land", ["plot", "land", "parcel"]],
  ["commercial", ["commercial", "retail", "office"]],
]);

/** Only the words, each between two blanks, so that whole ones can be looked for. */
export function spacedWords(text: string): string {
  return ` ${text.match(/[\p{L}\p{N}_]+/gu)?.join(" ") ?? ""} `;
}

function isOfType(row: ReplyRecord, { type }: Criteria): boolean {
  if (!type) return true;
  const own = spacedWords(
    joinedText(row, "property_type", "unit_type", "unitType", "type", "category", "cls", "asset_class", "title"),
  );
  const words = kindsIn(type).flatMap((kind) => WORDS_OF_TYPE.get(kind) ?? [kind]);
  const wanted = words.map((word) => spacedWords(word).trimEnd());
  return wanted.some((word) => own.includes(`${word} `) || own.includes(`${word}s `));
}

const ROOM_FIELDS = ["bedrooms", "beds", "rooms", "br", "bedroom_count"];

function hasBedrooms(row: ReplyRecord, { beds }: Criteria): boolean {
  if (beds === undefined) return true;
  const own = ROOM_FIELDS.map((field) => roomCount(row[field])).find((count) => count !== undefined);
  return (own ?? bedroomCount(joinedText(row, "unit_type", "title", "name"))) === beds;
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

function isWithinPrice(row: ReplyRecord, { priceLeast, priceMost }: Criteria): boolean {
  if (priceLeast === undefined && priceMost === undefined) return true;
  const price = listingPriceAed(row);
  return price !== null && price >= (priceLeast ?? 0) && price <= (priceMost ?? Number.POSITIVE_INFINITY);
}

const TESTS = [hasStatus, isInArea, suitsPurpose, isOfType, hasBedrooms, isReadyAsWanted, isWithinPrice];
const ID_FIELDS = ["id", "_id", "listing_id", "unit_id", "ref", "reference", "code"];

/**
 * The listings that pass a filter: that of a chat text, of a panel or of a property requirement, whose members have
 * different names. An empty filter passes everything.
 */
export function filterListingsByPanelCriteria<Row>(rows?: Row[] | null, filter?: object | null): Row[] {
  if (!Array.isArray(rows)) return [];
  const wanted = asRecord(filter);
  if (Object.keys(wanted).length === 0) return rows;
  const wish = readHomeWish(wanted);
  if (wish.foundCount === 0) return [];

  let found = rows;
  if (wish.foundIds) {
    const ids = new Set(wish.foundIds.map(lowerText).filter(Boolean));
    found = rows.filter((row) => ID_FIELDS.some((field) => ids.has(lowerText(asRecord(row)[field]))));
  }
  const criteria = criteriaOf(wish);
  if (Object.values(criteria).every((value) => String(value ?? "") === "")) return found;
  return found.filter((row) => isRecord(row) && TESTS.every((test) => test(row, criteria)));
}

import { asList, asNumber, asRecord, asText, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { UNIT, writtenFigure } from "../../ui/formats/writtenAmounts";
import { HOME, HOMES } from "./propertyWords";
import { wholeWords } from "./wholeWords";

/** What somebody looks for in a home, whoever put it into words: a chat text, a panel's command, a card, the House. */
export interface HomeWish {
  /** All places that would do. */
  areas: string[];
  /** The first of them. */
  community: string;
  /** Several are parted by commas. */
  type: string;
  /** A plot, whatever its type is called. */
  isLand: boolean;
  /** 0 for a studio. */
  beds?: number;
  bedsMost?: number;
  priceLeast?: number;
  priceMost?: number;
  /** "ready", "offplan", "either" or another word; "" when nothing is said. */
  tenure: string;
  readiness: "ready" | "offplan" | "";
  /** To buy or to rent. */
  purpose: string;
  /** What a purchase is for. */
  aim: "occupancy" | "investment" | "";
  status: string;
  /** The only listing that is meant. */
  ref: string;
  refs: string[];
  opensBest: boolean;
  /** Free words to look for. */
  query: string;
  /** The member's own words. */
  source: string;
  /** The listings that the House has found, once it has looked. */
  foundIds?: unknown[];
  foundCount?: number;
  /** The House is to search for it without being asked again. */
  filesItself: boolean;
}

/** The names of one criterion; the first that says something counts. */
const NAMES = {
  community: ["community", "location"],
  type: ["property_type", "unitType"],
  assetClass: ["asset_class", "assetClass", "cls"],
  beds: ["beds_min", "beds", "bedrooms"],
  priceLeast: ["budget_min", "minPrice", "min_price_aed", "budget_min_aed", "min"],
  priceMost: ["budget_max", "maxPrice", "max_price_aed", "budget_max_aed", "max"],
  readiness: ["readiness", "completion_status", "tenure", "status", "cls"],
  purpose: ["purpose", "transaction_type"],
  status: ["status", "availability"],
  source: ["draft_source", "rawText", "query"],
} as const;

const AMOUNTS = new RegExp(String.raw`\d[\d.,'’\s]*(?:${UNIT})?`, "gi");

/** A whole amount above zero, also from "Dhs. 2,000,000 net"; undefined for a text that names several, or none. */
export function wholeAmount(value: unknown): number | undefined {
  const text = String(value ?? "");
  const [written = "", another] = text.match(AMOUNTS) ?? [];
  const amount = typeof value === "number" ? Math.round(value) : (writtenFigure(text) ?? writtenFigure(written));
  return amount && amount > 0 && !another ? amount : undefined;
}

/** How many rooms a value names, a "studio" being 0; undefined for none. */
export function roomCount(value: unknown): number | undefined {
  const text = String(value ?? "").toLowerCase();
  return text.trim() === "studio" ? 0 : asNumber(/\d+(?:\.\d+)?/.exec(text)?.[0]);
}

/** The places that a text lists, in its order. */
export const areasIn = (text: string): string[] =>
  text
    .split(/[,;/]+/)
    .map((area) => area.trim())
    .filter(Boolean);

/** The kinds of home that a type names: of "villa, townhouse" any will do. */
export const kindsIn = areasIn;

const texts = (list: unknown) => asList(list).map(asText).filter(Boolean);

function readinessIn(words: readonly string[]): HomeWish["readiness"] {
  for (const word of words) {
    if (/off[\s_-]*plan/i.test(word)) return "offplan";
    if (/\bready\b/i.test(word)) return "ready";
  }
  return "";
}

/** Reads a wish under whatever names it is written; no other file chooses among them. */
export function readHomeWish(source: unknown): HomeWish {
  const given = asRecord(source);
  const word = (names: readonly string[]) => names.map((name) => asText(given[name]).trim()).find(Boolean) ?? "";
  const amount = (names: readonly string[]) => wholeAmount(names.map((name) => given[name]).find(says));
  const places = areasIn(word(NAMES.community));
  const listed = texts(given.areas);
  const isLand = word(NAMES.assetClass) === "land";
  const type = word(NAMES.type) || (isLand ? "land" : "");
  const readiness = readinessIn(NAMES.readiness.map((name) => asText(given[name])));
  return {
    areas: listed.length > 0 ? listed : places,
    community: places[0] ?? listed[0] ?? "",
    type,
    isLand: isLand || type.toLowerCase() === "land",
    beds: NAMES.beds.map((name) => roomCount(given[name])).find((count) => count !== undefined),
    bedsMost: roomCount(given.beds_max),
    priceLeast: amount(NAMES.priceLeast),
    priceMost: amount(NAMES.priceMost),
    tenure: asText(given.tenure).trim() || readiness,
    readiness,
    purpose: word(NAMES.purpose),
    aim: (["occupancy", "investment"] as const).find((aim) => aim === given.purpose) ?? "",
    status: word(NAMES.status),
    ref: asText(given.ref),
    refs: asList(given.refs).map(String),
    opensBest: given.openSingleRef === true,
    query: asText(given.query),
    source: word(NAMES.source),
    foundIds: Array.isArray(given.matched_listing_ids) ? given.matched_listing_ids : undefined,
    foundCount: asNumber(given.match_count),
    filesItself: Boolean(given.autoFileRequirement || given.auto_submit),
  };
}

/** "JVC" for Jumeirah Village Circle. */
export const initialsOf = (name: string): string => name.replace(/(\S)\S*\s*/g, "$1");

/**
 * Whether a name says all that another does: "Dubai Marina" is the Marina, and Jumeirah Village Circle "JVC", also with a
 * building behind it, but 120 isn't 12.
 */
export function saysAll(long: string, short: string): boolean {
  const [one, other] = [long.toLowerCase(), short.toLowerCase()];
  return ` ${one} `.includes(` ${other} `) || initialsOf(one).startsWith(other);
}

/** Whether both are named and differ. */
export const areDifferent = (one: string, other: string): boolean =>
  Boolean(one && other) && !saysAll(one, other) && !saysAll(other, one);

/** "Another villa", "my other flat", "also my studio", "and my villa", but neither "a second kitchen" nor "also a garden". */
const ANOTHER = wholeWords`
  (another | second | (my | our) other)( \S+)? (one | mandate | ${HOME} | ${HOMES}) | also .*(mandate | ${HOME}) |
  ^and (my | our) (${HOME})(?! (is | has))
`;
export const namesAnother = (text: string): boolean => ANOTHER.test(text);

/** 0 is no price. */
const says = (value: unknown) => isGiven(value) && value !== 0;

/** The conversation's words for a criterion and what the listings call it. */
const LISTING_WORDS = [
  ["community", "location"],
  ["location", "community"],
  ["purpose", "transaction_type"],
  ["readiness", "completion_status"],
] as const;
/** Criteria that may be 0, which the listings know by two names. */
const LISTING_FIGURES = [
  ["bedrooms", "beds", "beds_min"],
  ["max_price_aed", "budget_max", "maxPrice"],
  ["min_price_aed", "budget_min", "minPrice"],
] as const;

/** The same filter with the names that others on the page read. */
export function inListingWords(asked: ReplyRecord): ReplyRecord {
  const filter = { ...asked };
  for (const [from, to] of LISTING_WORDS) {
    if (asked[from] && !asked[to]) filter[to] = asked[from] === "purchase" ? "sale" : asked[from];
  }
  for (const [from, to, alsoTo] of LISTING_FIGURES) {
    if ((asked[from] ?? null) !== null && (asked[to] ?? null) === null) filter[to] = filter[alsoTo] = asked[from];
  }
  return filter;
}

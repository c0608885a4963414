import { asList, type ReplyRecord } from "../../session/requests/replyFields";
import { marketEmirate, publicEmirate } from "./emirates";
import { clippedText, exactChoice, plainText } from "./payloadFields";

/** A month as "YYYY-MM". */
export const MONTH_KEY_RE = /^\d{4}-(0[1-9]|1[0-2])$/;
export const MARKET_USAGES = ["Residential", "Commercial"] as const;
export const PUBLIC_MARKET_FOCI = ["monthly", "comps", "rents", "yields"] as const;

const COMPARABLE_KINDS = ["comps", "rents", "comps_and_rents"] as const;
const MAX_MARKET_ITEMS = 6;

export type MarketUsage = (typeof MARKET_USAGES)[number];

/** Registered sales, rent contracts or both, for one area. */
export interface MarketComparablesItem {
  kind: (typeof COMPARABLE_KINDS)[number];
  /** Empty when it isn't clear which. */
  emirate: string;
  area: string;
  rooms: string;
  usage?: MarketUsage;
}

/** Registered activity month by month. */
export interface MarketTrendItem {
  kind: "trend";
  emirate: string;
  from: string;
  to: string;
  area: string;
  rooms: string;
  usage: MarketUsage | "";
}

export type MarketItem = MarketComparablesItem | MarketTrendItem;

/** One market question, or the first of several with all of them in `items`. */
export type MarketRequest = MarketItem & {
  items?: MarketItem[];
  /** The listing that the answer is kept with. */
  listing_ref?: string;
  ref?: string;
};

/** A question for publicly reported figures, which exist for all seven emirates. */
export interface MarketPublicRequest {
  kind: "public";
  emirate: string;
  months: string[];
  area: string;
  rooms: string;
  usage: MarketUsage | "";
  focus: (typeof PUBLIC_MARKET_FOCI)[number];
}

/** The months of a trend, or null unless both are months in their order. */
export function monthRange(payload: ReplyRecord): { from: string; to: string } | null {
  const from = plainText(payload.from).trim();
  const to = plainText(payload.to).trim();
  return MONTH_KEY_RE.test(from) && MONTH_KEY_RE.test(to) && from <= to ? { from, to } : null;
}

function readMarketItem(payload: ReplyRecord): MarketItem | null {
  const kind = plainText(payload.kind).trim();
  const emirate = marketEmirate(payload.emirate);
  const area = clippedText(payload.area, 80);
  const rooms = clippedText(payload.rooms, 20);
  const usage = exactChoice(MARKET_USAGES, payload.usage);

  const comparables = exactChoice(COMPARABLE_KINDS, kind);
  if (comparables) return { kind: comparables, emirate, area, rooms, ...(usage && { usage }) };

  const months = monthRange(payload);
  return kind === "trend" && months ? { kind, emirate, ...months, area, rooms, usage: usage ?? "" } : null;
}

function subjectOf({ emirate, area, rooms, usage }: MarketItem): string {
  return JSON.stringify([emirate, area, rooms, usage ?? ""]).toLowerCase();
}

/** Adds a question to a reply's list; sales and rents of the same homes become one question. */
function addMarketItem(items: MarketItem[], item: MarketItem): void {
  const same =
    item.kind === "trend" ? -1 : items.findIndex((one) => one.kind !== "trend" && subjectOf(one) === subjectOf(item));
  if (same >= 0 && item.kind !== "trend") {
    items[same] = { ...item, kind: items[same]?.kind === item.kind ? item.kind : "comps_and_rents" };
  } else if (items.length < MAX_MARKET_ITEMS) {
    items.push(item);
  }
}

/** The market question of a reply, made from all its market lines. */
export function readMarketRequest(payloads: readonly ReplyRecord[]): MarketRequest | null {
  const items: MarketItem[] = [];
  for (const payload of payloads) {
    const item = readMarketItem(payload);
    if (item) addMarketItem(items, item);
  }
  const [first] = items;
  if (!first) return null;
  return items.length > 1 ? { ...first, items } : first;
}

export function readPublicMarketRequest(payload: ReplyRecord): MarketPublicRequest | null {
  const emirate = publicEmirate(payload.emirate);
  if (!emirate) return null;
  return {
    kind: "public",
    emirate,
    months: asList(payload.months)
      .map((month) => plainText(month).trim())
      .filter((month) => MONTH_KEY_RE.test(month))
      .slice(0, 12),
    area: clippedText(payload.area, 80),
    rooms: clippedText(payload.rooms, 20),
    usage: exactChoice(MARKET_USAGES, plainText(payload.usage).trim()) ?? "",
    focus: exactChoice(PUBLIC_MARKET_FOCI, plainText(payload.focus).trim().toLowerCase()) ?? "monthly",
  };
}

import { asNumber, asRecord, isRecord, type ReplyRecord } from "../../session/replyFields";
import { raise } from "../../shell/houseEvents";

/** A listing filter on its way to every view that shows listings. */
export interface PanelFilterEvent {
  /** Drops every active filter. */
  clear: boolean;
  filters: ReplyRecord;
  /** Takes the place of the active filter; without it, it lies on top of that. */
  replace?: boolean;
  /** The panel that it was made for. Every open listings view takes it all the same. */
  panelId?: string;
  id?: string;
  /** The member's words that it was read from. */
  query?: string;
}

export interface PanelFilterRequest extends Partial<Omit<PanelFilterEvent, "filters">> {
  filters?: object;
  /** Without `filters`, the request's own members are the filter. */
  [criterion: string]: unknown;
}

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    "zq:panel-filter": PanelFilterEvent;
    /** The same filter alone, for the listings; a record with `clear`, or nothing, drops theirs. */
    "zq:listings-chat-filter": ReplyRecord | null;
  }
}

declare global {
  /** The newest listing filter of the page, in the listings' words. */
  var __zqLastPanelFilter: ReplyRecord | null | undefined;
  /** The filter of the current turn matched no listing, so that the turn shows none. */
  var __zqZeroMatchTurn: boolean | undefined;
}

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

function inListingWords(asked: ReplyRecord): ReplyRecord {
  const filter = { ...asked };
  for (const [from, to] of LISTING_WORDS) {
    if (asked[from] && !asked[to]) filter[to] = asked[from] === "purchase" ? "sale" : asked[from];
  }
  for (const [from, to, alsoTo] of LISTING_FIGURES) {
    if ((asked[from] ?? null) !== null && (asked[to] ?? null) === null) filter[to] = filter[alsoTo] = asked[from];
  }
  return filter;
}

/** Whether the House found listings for a filter; undefined when nobody has looked. */
export function hasMatches({ match_count, matched_listing_ids }: ReplyRecord): boolean | undefined {
  const counts = [asNumber(match_count), Array.isArray(matched_listing_ids) ? matched_listing_ids.length : undefined];
  if (counts.includes(0)) return false;
  return counts.some((count) => count !== undefined) || undefined;
}

export function forgetPanelFilter(): void {
  globalThis.__zqLastPanelFilter = null;
  globalThis.__zqZeroMatchTurn = false;
}

/** Sends a listing filter to every view that shows listings. All of them have taken it when this returns. */
export function dispatchPanelFilter(request?: PanelFilterRequest | string | null, filter?: object | null): void {
  const asked = typeof request === "string" ? { panelId: request, filters: asRecord(filter) } : asRecord(request);
  if (asked.clear) {
    forgetPanelFilter();
    raise("zq:panel-filter", { ...asked, clear: true, filters: {} });
    raise("zq:listings-chat-filter", { clear: true, filters: {} });
    return;
  }
  const filters = inListingWords(isRecord(asked.filters) ? asked.filters : asked);
  globalThis.__zqLastPanelFilter = filters;
  const found = hasMatches(filters);
  if (found !== undefined) globalThis.__zqZeroMatchTurn = !found;
  raise("zq:panel-filter", { ...asked, clear: false, filters });
  raise("zq:listings-chat-filter", filters);
}

import { inListingWords, readHomeWish } from "../../chat/intents/homeWish";
import { asRecord, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import { isListingsPanelKey } from "./listingPanelKeys";
import { allHomesAsked, putInForce, resumeListingsFilter, setListingsFilterAside } from "./listingsChatFilter";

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
  }
}

/** Whether the House found listings for a filter; undefined when nobody has looked. */
export function hasMatches(filter: ReplyRecord): boolean | undefined {
  const { foundCount, foundIds } = readHomeWish(filter);
  const counts = [foundCount, foundIds?.length];
  if (counts.includes(0)) return false;
  return counts.some((count) => count !== undefined) || undefined;
}

/** Sends a listing filter to every view that shows listings. All of them have taken it when this returns. */
export function dispatchPanelFilter(request?: PanelFilterRequest | string | null, filter?: object | null): void {
  const asked = typeof request === "string" ? { panelId: request, filters: asRecord(filter) } : asRecord(request);
  if (asked.clear) {
    putInForce(null);
    raise("zq:panel-filter", { ...asked, clear: true, filters: {} });
    raise("zq:listings-chat-filter", { clear: true, filters: {} });
    return;
  }
  const filters = inListingWords(isRecord(asked.filters) ? asked.filters : asked);
  putInForce(filters);
  globalThis.__zqLastPanelFilter = filters;
  const found = hasMatches(filters);
  if (found !== undefined) globalThis.__zqZeroMatchTurn = !found;
  raise("zq:panel-filter", { ...asked, clear: false, filters });
  raise("zq:listings-chat-filter", filters);
}

/** A panel opens with a filter of its own, or none. Unless it shows them, the listings keep theirs for the way back. */
export function dispatchOpenedPanelFilter(panelId: string | undefined, filters: ReplyRecord, query: string): void {
  const isWhole = Object.keys(filters).length === 0;
  const opened = { panelId, query, ...(isWhole ? { clear: true } : { clear: false, replace: true }) };
  if (isListingsPanelKey(panelId)) {
    if (isWhole && !query) allHomesAsked.set(true);
    dispatchPanelFilter({ ...opened, filters });
    return;
  }
  setListingsFilterAside();
  raise("zq:panel-filter", { ...opened, filters: inListingWords(filters) });
}

/** The panel has gone back to an earlier search for homes, whose filter it shows already. */
export function returnToListingsFilter(filters: ReplyRecord | null): void {
  putInForce(filters);
  globalThis.__zqLastPanelFilter = filters;
}

/** The listings are on screen again, and with them what was asked of them. */
export function bringListingsFilterBack(): void {
  const filters = resumeListingsFilter();
  if (!filters) return;
  globalThis.__zqLastPanelFilter = filters;
  raise("zq:panel-filter", { panelId: "zqlistings", clear: false, replace: true, filters });
}

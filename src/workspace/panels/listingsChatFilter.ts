import { asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { raise } from "../../shell/houseEvents";
import { liveValue } from "../../shell/liveValue";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** What the listings are narrowed to now; a record with `clear`, or nothing, when they show everything again. */
    "zq:listings-chat-filter": ReplyRecord | null;
  }
}

declare global {
  /** The newest listing filter of the page, in the listings' words. */
  var __zqLastPanelFilter: ReplyRecord | null | undefined;
  /** The filter of the current turn matched no listing, so that the turn shows none. */
  var __zqZeroMatchTurn: boolean | undefined;
}

/** What is asked of the listings at present. They begin with it when they open, and the page's globals follow it. */
let inForce: ReplyRecord | null = null;
/** What was asked of them when another panel took their place. */
let aside: ReplyRecord | null = null;

/** The conversation has asked for all homes, which the listings hear only once they are on screen. */
export const allHomesAsked = liveValue(false);

/** The conversation that the member is in, and the one in which the filter in force was asked for. */
let conversation = "";
let askedIn = "";

export const listingsFilterInForce = (): ReplyRecord | null => inForce;
/** Whether the listings were last asked for in the conversation that the member is in. */
export const isOfConversation = (): boolean => askedIn === conversation;
/** The filter in force, unless it comes from another conversation: each begins its own search. */
export const conversationSearch = (): ReplyRecord | null => (isOfConversation() ? keptListingsFilter() : null);
export function enterConversation(id: string): void {
  conversation = id;
}
/** What the listings show, also behind another panel. */
export const keptListingsFilter = (): ReplyRecord | null => inForce ?? aside;

/** Forgets what the House found for the last filter. */
export function forgetFoundListings(): void {
  globalThis.__zqLastPanelFilter = null;
  globalThis.__zqZeroMatchTurn = false;
}

/** Puts a filter in force, or none. Whoever does so tells the page. */
export function putInForce(filter: ReplyRecord | null): void {
  inForce = filter;
  askedIn = conversation;
  aside = null;
  if (!filter) forgetFoundListings();
}

/** Another panel opens, and what was asked of the listings isn't asked of that one. */
export function setListingsFilterAside(): void {
  aside = keptListingsFilter();
  inForce = null;
  forgetFoundListings();
}

/** The listings are on screen again. Answers the filter that is back in force, if one was set aside. */
export function resumeListingsFilter(): ReplyRecord | null {
  const resumed = inForce ? null : aside;
  if (resumed) putInForce(resumed);
  return resumed;
}

function withMatches(filter: ReplyRecord): ReplyRecord {
  const { matched_listing_ids, match_count } = globalThis.__zqLastPanelFilter ?? {};
  return {
    ...(matched_listing_ids !== undefined && { matched_listing_ids }),
    ...(match_count !== undefined && { match_count }),
    ...filter,
    ...(globalThis.__zqZeroMatchTurn && { match_count: 0, matched_listing_ids: [] }),
  };
}

/** Tells the listings what the conversation asks for; without a filter they show everything again. */
export function setListingsChatFilter(filter?: object | null): void {
  const asked = asRecord(filter);
  putInForce(Object.keys(asked).length > 0 ? withMatches(asked) : null);
  raise("zq:listings-chat-filter", inForce);
}

registerSessionCacheCleaner(() => putInForce(null));

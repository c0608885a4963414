import { asRecord, type ReplyRecord } from "../../session/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { raise } from "../../shell/houseEvents";
import { forgetPanelFilter } from "./panelFilterEvents";

/** What the conversation last asked of the listings; they begin with it when they open. */
export const listingsChatFilter: { last: ReplyRecord | null } = { last: null };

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
  if (Object.keys(asked).length) {
    listingsChatFilter.last = withMatches(asked);
  } else {
    listingsChatFilter.last = null;
    forgetPanelFilter();
  }
  raise("zq:listings-chat-filter", listingsChatFilter.last);
}

registerSessionCacheCleaner(() => {
  listingsChatFilter.last = null;
  forgetPanelFilter();
});

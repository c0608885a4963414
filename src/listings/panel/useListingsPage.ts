import { useRef } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { asNumber, asRecord } from "../../session/requests/replyFields";
import { listedCommunity } from "../../workspace/panels/listedCommunity";
import { type ListingInterest, readInterests } from "../actions/listingInterest";
import { type ListingRecord, readListing, readListings } from "../listingRecord";
import { getListingJson, LISTINGS_BULK_PAGE_SIZE, listingPath } from "../listingRoutes";

interface ListingsPage {
  rows: readonly ListingRecord[];
  /** How many the House has found; none where the page narrows them itself. A bare list may be all that the House has. */
  total?: number;
  /** The House held more than it gave. */
  truncated: boolean;
}

async function fetchListingsPage(base: string, query: URLSearchParams, signal: AbortSignal): Promise<ListingsPage> {
  const reply = await getListingJson(`${base}?${query}`, signal);
  const { items, total, truncated } = asRecord(reply);
  const rows = readListings(Array.isArray(reply) ? reply : items);
  const all = asNumber(total) ?? rows.length;
  const isBulk = query.get("page_size") === String(LISTINGS_BULK_PAGE_SIZE);
  return {
    rows,
    total: isBulk || Array.isArray(reply) ? undefined : all,
    truncated: truncated === true || (isBulk && all > rows.length),
  };
}

/** Those of the member's lists that weren't read: older ones, or no longer listed. One that is gone altogether stays away. */
async function fetchMissing(
  base: string,
  refs: readonly string[],
  rows: readonly ListingRecord[],
  signal: AbortSignal,
) {
  const missing = refs.filter((ref) => !rows.some((listing) => listing.ref === ref));
  const found = missing.map((ref) =>
    getListingJson(`${listingPath(base, ref)}?include_intel=false`, signal).then(readListing, () => null),
  );
  return (await Promise.all(found)).filter((listing) => listing !== null);
}

interface PageAsked {
  base: string;
  /** Everything at once, to be narrowed on the page. */
  bulk: boolean;
  /** The shortlist, when only that is wanted: all of it then. */
  shortlist: readonly string[] | null;
  /** The homes that stand side by side, wherever they were found. */
  compared: readonly string[];
  page: number;
  pageSize: number;
  text: string;
  beds: string;
  tenure: string;
  /** The House's own people have no interests of their own. */
  hasInterests: boolean;
}

/** A page of the House's listings, with what the member has asked about them. A slow reply never replaces a newer one. */
export function useListingsPage(asked: PageAsked) {
  const { base, bulk, shortlist, compared, page, pageSize, text, beds, tenure, hasInterests } = asked;
  const query = bulk
    ? new URLSearchParams({ page: "1", page_size: String(LISTINGS_BULK_PAGE_SIZE) })
    : new URLSearchParams({
        page: String(page),
        page_size: String(pageSize),
        ...(text.trim() && { q: text.trim() }),
        ...(beds && { beds }),
        ...(tenure && { tenure }),
      });
  /** Every listing seen so far: the comparison outlives the page it began on. */
  const seen = useRef(new Map<string, ListingRecord>());
  const read = async (signal: AbortSignal) => {
    const found = await fetchListingsPage(base, query, signal);
    if (shortlist) {
      found.rows = [...found.rows, ...(await fetchMissing(base, shortlist, found.rows, signal))];
      found.truncated = false;
    }
    for (const listing of found.rows) seen.current.set(listing.ref, listing);
    listedCommunity.set(found.rows.find(({ community }) => community)?.community ?? "");
    return found;
  };
  const listings = useLoaded(`${base}?${query}${shortlist ? " shortlist" : ""}`, read, {
    events: ["zorv:homes-changed"],
  });
  useLoaded(compared.length > 0 ? `${base} ${compared}` : null, async (signal) => {
    const missing = await fetchMissing(base, compared, [...seen.current.values()], signal);
    for (const listing of missing) seen.current.set(listing.ref, listing);
  });
  // Asked again with every page as well: the House may have answered meanwhile.
  const interests = useLoaded(
    hasInterests ? `${base}?${query}` : null,
    async (signal) => {
      const mine = readInterests(await getListingJson(`${base}/interests/mine`, signal));
      // The first entry is the newest.
      return new Map<string, ListingInterest>(mine.reverse().map((interest) => [interest.ref, interest]));
    },
    { keepsLast: true, onReturn: true },
  );
  return { listings, interests, seen: seen.current };
}

import { filterListingsByPanelCriteria } from "../../chat/intents/listingMatches";
import type { ReplyRecord } from "../../session/requests/replyFields";
import type { ListingRecord } from "../listingRecord";

interface Narrowing {
  /** What the conversation asked for. */
  filter: ReplyRecord | null;
  text: string;
  beds: string;
  tenure: string;
  /** Only these; null for all. */
  refs: readonly string[] | null;
}

/** Whether a home's tenure says that it is built or not; "Freehold" says neither. */
export function builtStage(tenure = ""): "ready" | "offplan" | undefined {
  const plain = tenure.toLowerCase().replace(/[\s_-]/g, "");
  if (/ready|^(completed|secondary)$/.test(plain)) return "ready";
  return /offplan|^underconstruction$/.test(plain) ? "offplan" : undefined;
}

function hasText(listing: ListingRecord, text: string): boolean {
  const { ref, title, project, building, community, unit_no, unit_type } = listing;
  return [ref, title, project, building, community, unit_no, unit_type].some((part) =>
    String(part ?? "")
      .toLowerCase()
      .includes(text),
  );
}

/** The listings on the page that pass everything the member has chosen. */
export function narrowListings(listings: readonly ListingRecord[], wanted: Narrowing): ListingRecord[] {
  const text = wanted.text.trim().toLowerCase();
  return filterListingsByPanelCriteria([...listings], wanted.filter).filter(
    (listing) =>
      (!text || hasText(listing, text)) &&
      (!wanted.beds || String(listing.beds) === wanted.beds) &&
      (!wanted.tenure || builtStage(listing.tenure) === wanted.tenure) &&
      (!wanted.refs || wanted.refs.includes(listing.ref)),
  );
}

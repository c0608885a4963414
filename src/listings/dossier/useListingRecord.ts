import { useEffect, useMemo, useRef } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { asRecord, isRecord } from "../../session/requests/replyFields";
import { publishActivePropertyContext } from "../activeProperty";
import type { InstitutionalIntel } from "../intel/institutionalIntel";
import { type ListingRecord, readListing } from "../listingRecord";
import { getListingJson, listingPath } from "../listingRoutes";

/**
 * A listing and what the House knows of it. Both are asked for at once and neither waits for the other; until then the
 * row that the member came from stands in. The page is told which home is open whenever more is known of it.
 */
export function useListingRecord(base: string, ref: string, summary?: ListingRecord | null) {
  const path = listingPath(base, ref);
  const listing = useLoaded(
    `${path}?include_intel=false`,
    async (signal) => {
      const reply = await getListingJson(`${path}?include_intel=false`, signal);
      const found = isRecord(reply) ? readListing({ ref, ...reply }) : null;
      if (!found) throw new Error("This listing could not be read. Please try again.");
      return found;
    },
    // It may have been reserved or sold.
    { events: ["zorv:house-news", "zorv:homes-changed"] },
  );
  const evidence = useLoaded(`${path}/intel`, async (signal): Promise<InstitutionalIntel | null> => {
    const reply = await getListingJson(`${path}/intel`, signal);
    const found = asRecord(reply).institutional_intel ?? reply;
    return isRecord(found) ? found : null;
  });

  const row = summary?.ref === ref ? summary : undefined;
  const known = listing.answer ?? row;
  const intel = evidence.answer ?? listing.answer?.institutional_intel ?? row?.institutional_intel;
  const record = useMemo((): ListingRecord | null => {
    const base = known ?? (intel ? readListing({ ref }) : null);
    return base && intel ? { ...base, institutional_intel: intel } : base;
  }, [known, intel, ref]);

  const isKnown = Boolean(known);
  const told = useRef("");
  useEffect(() => {
    const context = isKnown && record ? JSON.stringify(record) : "";
    // What was read again is told again only where it differs: the member may have put the home aside meanwhile.
    if (context && context !== told.current) publishActivePropertyContext(record);
    told.current = context;
  }, [isKnown, record]);

  return {
    record,
    /** Rows and evidence don't name the pictures. */
    picturesPending: listing.loading && !record?.media,
    /** Without the listing itself nobody knows whether it has any. */
    picturesUnknown: Boolean(listing.error) && !record?.media,
    error: listing.error,
    intelLoading: evidence.loading && !listing.error,
    reload: () => {
      void listing.reload();
      if (evidence.error) void evidence.reload();
    },
  };
}

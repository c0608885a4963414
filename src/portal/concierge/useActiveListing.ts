import { useState } from "react";
import type { ChatTurnContext } from "../../chat/stream/aiStreamTypes";
import { useHouseEvent } from "../../shell/useHouseEvent";
import type { ActivePropertyContext } from "../../workspace/activeProperty";

/** The home that the conversation is about: the last one that was open, until the member lets it go. */
export function useActiveListing() {
  const [listing, setListing] = useState<ActivePropertyContext | null>(null);
  useHouseEvent("zq:active-property-context", setListing);
  useHouseEvent("zq:active-listing-context", setListing);
  useHouseEvent("zq:clear-active-context", () => setListing(null));
  return { listing, letGo: () => setListing(null) };
}

/** The member sells a home of their own through the House. */
export const isOwnDisposal = ({ ref }: ActivePropertyContext): boolean => /^dp-/i.test(ref);

/** What the model hears of it. */
export const activeListingOf = (listing: ActivePropertyContext | null): ChatTurnContext["activeListing"] =>
  listing?.ref
    ? {
        ref: listing.ref,
        title: listing.title || listing.ref,
        community: listing.community ?? "",
        price: listing.price ?? null,
        is_client_disposal: isOwnDisposal(listing),
      }
    : undefined;

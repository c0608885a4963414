import type { ChatTurnContext } from "../../../chat/stream/aiStreamTypes";
import type { ActivePropertyContext } from "../../../workspace/activePropertyContext";

/** The member sells a home of their own through the House. */
export const isOwnDisposal = ({ ref }: ActivePropertyContext): boolean => /^dp-/i.test(ref);

/** What the model hears of the home that the conversation is about. */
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

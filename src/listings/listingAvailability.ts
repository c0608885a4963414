import { asText, type ReplyRecord } from "../session/requests/replyFields";
import type { ListingRecord } from "./listingRecord";

/** Whole words only: "unreserved" is free. */
const TAKEN = /\b(sold|withdrawn|reserved|off[- ]?market|unavailable|under offer|expired|closed)\b/i;

/** How the House says that a home stands, in words. */
const standingOf = ({ availability, status }: ReplyRecord): string =>
  (asText(availability) || asText(status)).replaceAll("_", " ");

/** Whether a listing can still be bought. */
export const isListingAvailable = (listing: ListingRecord): boolean => !TAKEN.test(standingOf(listing));

/** Whether it can, in words. A status such as "published" says nothing of that. */
export const availabilityText = (listing: ListingRecord): string =>
  isListingAvailable(listing) ? standingOf({ availability: listing.availability }) || "Available" : standingOf(listing);

/** How a listing stands, as a chip says it. */
export const availabilityLabel = (record: ReplyRecord): string => (standingOf(record) || "Active").toUpperCase();

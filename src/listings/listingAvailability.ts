import { asText, type ReplyRecord } from "../session/requests/replyFields";
import type { ListingRecord } from "./listingRecord";

/** Whole words only: "unreserved" is free. */
const TAKEN = /\b(sold|withdrawn|reserved|off[- ]?market|unavailable|under offer|expired|closed)\b/i;

/** Whether a listing can still be bought. */
export const isListingAvailable = ({ availability, status }: ListingRecord): boolean =>
  !TAKEN.test(availability || status || "");

/** How a listing stands, as a chip says it. */
export const availabilityLabel = ({ availability, status }: ReplyRecord): string =>
  (asText(availability) || asText(status) || "Active").replaceAll("_", " ").toUpperCase();

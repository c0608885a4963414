/**
 * Fixed wording for listings, kept apart from the components that show it, and a table that gives
 * each offer status a label and a chip tone. The listing gallery takes its two "not yet published"
 * texts from here when it has no picture to show.
 */
export const LISTING_BADGE_LABEL = "ZORV QENT listing";
export const LISTINGS_REPRESENTATION_NOTE =
  "Every property here is published and marketed by Zorv Qent as your single point of contact (representation status, not principal ownership) — register interest and the House will contact you.";
export const MARKET_VIEW_NOTE =
  "Other developers' stock appears only as market aggregates — never their unit prices or payment plans.";
export const SAVED_HERE_TEXT = "Saved homes are kept on this device until you exit.";
export const COMPARED_HERE_TEXT = "The comparison is kept on this device until you exit.";
export const INTEREST_REGISTERED_TEXT = "Interest registered — Zorv Qent will contact you.";
export const BUYER_PATHS_CLOSED_TEXT =
  "Direct buyer enquiries from partner portals are currently closed — Zorv Qent handles all buyer introductions directly.";
export const PHOTOS_PENDING_TEXT =
  "Property photography not yet published — full specifications and Qent Intelligence remain available below.";
/**
 * The gallery puts this beside a button labelled "Message The Qent", so the name in this sentence
 * and that label have to change together.
 */
export const FLOOR_PLAN_PENDING_TEXT =
  "Architectural floor plan not yet published — message The Qent to request the floor plate.";

/**
 * The tones are a closed set, so a misspelt one fails to compile. The statuses are plain string
 * keys, so the compiler can't tell when one has no entry.
 */
interface OfferStatusStyle {
  label: string;
  /** A tone of `StatusChip`. */
  tone: "gold" | "amber" | "green" | "red" | "dim";
}

/** How an offer stands. */
export const OFFER_STATUS_STYLES: Readonly<Record<string, OfferStatusStyle>> = {
  proposed: { label: "Offer Proposed", tone: "gold" },
  clarification_requested: { label: "Clarification Requested", tone: "amber" },
  countered: { label: "Countered by Zorv Qent", tone: "gold" },
  accepted: { label: "Accepted (Subject to Contract)", tone: "green" },
  rejected: { label: "Declined", tone: "red" },
  referred: { label: "Acknowledged — Under Review", tone: "amber" },
  withdrawn: { label: "Offer Withdrawn", tone: "dim" },
  expired: { label: "Offer Expired", tone: "dim" },
};

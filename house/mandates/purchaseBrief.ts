/*
 * Turns the terms of a purchase form into a search over the listings, and that search into the
 * sentence that stands as the mandate's brief. Terms go through wishOf first, since briefOf reads
 * only its result.
 */
import { kindsIn } from "../../src/chat/intents/homeWish";
import { formatAedAmount } from "../../src/listings/listingFormats";
import type { ListingWish } from "../homes/listings";
import type { readPurchaseTerms } from "./mandates";

type Terms = ReturnType<typeof readPurchaseTerms>;

/** What the House looks for by these terms. */
export const wishOf = ({ areas, beds_min, budget_max, property_type, tenure }: Terms): ListingWish => ({
  areas: areas.filter(Boolean),
  beds: beds_min ?? undefined,
  priceMax: budget_max ?? undefined,
  type: property_type.toLowerCase(),
  tenure,
});

/** "2-bedroom apartment in Dubai Marina, up to AED 3,000,000", as the Desk reads it. */
export function briefOf({ areas, beds, priceMax, type, tenure }: ListingWish): string {
  // Zero beds means a studio, so only undefined counts as unstated. With zero beds and no kind
  // found in the type, "studio" stands alone, without "home".
  const home = [
    beds === undefined ? "" : beds === 0 ? "studio" : `${beds}-bedroom`,
    { ready: "ready", offplan: "off-plan", either: "" }[tenure],
    kindsIn(type).join(" or ") || (beds === 0 ? "" : "home"),
  ];
  const place = areas.length > 0 && ` in ${areas.join(" or ")}`;
  const price = priceMax !== undefined && `, up to ${formatAedAmount(priceMax)}`;
  const words = [home.filter(Boolean).join(" "), place, price].filter(Boolean).join("");
  return `${words.charAt(0).toUpperCase()}${words.slice(1)}`;
}

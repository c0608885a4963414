import type { ListingRecord } from "../listingRecord";
import type { ListingInterest } from "./listingInterest";

/**
 * The price that a form proposes for a home: what the House asks, until it has answered the member's offer. What they
 * came to isn't known here, and the asking price would be another.
 */
export function proposedPrice({ price }: Pick<ListingRecord, "price">, interest: ListingInterest | null): string {
  const isNegotiated = ["accepted", "countered"].includes(interest?.offer_status ?? "");
  return price && !isNegotiated ? String(price) : "";
}

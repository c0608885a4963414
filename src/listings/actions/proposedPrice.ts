import { useState } from "react";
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

/** Lets a form's price follow the proposed one, unless the member has written their own; null once it is sent. */
export function useFollowedPrice(proposed: string, written: string | null, follow: (price: string) => void): void {
  const [before, setBefore] = useState(proposed);
  if (before === proposed) return;
  setBefore(proposed);
  if (written === before) follow(proposed);
}

import { useState } from "react";
import { exactAmountText } from "../../ui/formats/moneyText";
import type { ListingRecord } from "../listingRecord";
import type { ListingInterest } from "./listingInterest";

/** Nobody reads a price sooner, in milliseconds: such a press is the second half of a double one. */
const READING_MS = 500;

/**
 * The price that an open form proposes for a home: what the House asks, until it has answered the member's offer. What
 * they came to isn't known here, and the asking price would be another. The price may change below their hand, so
 * whoever hasn't typed their own is asked before another one goes out than stood there as the form was opened.
 */
export function useProposedPrice(
  { price }: Pick<ListingRecord, "price">,
  interest: ListingInterest | null,
  isOpen = true,
) {
  const isNegotiated = ["accepted", "countered"].includes(interest?.offer_status ?? "");
  const proposed = price && !isNegotiated ? String(price) : "";
  const [read, setRead] = useState(proposed);
  if (!isOpen && read !== proposed) setRead(proposed);

  const requireRead = (typed: string | undefined) => {
    if (typed !== undefined || read === proposed) return;
    setTimeout(setRead, READING_MS, proposed);
    const now = exactAmountText(Number(proposed));
    throw new Error(`The price here has changed to ${now} since you opened this form. Press again to offer it.`);
  };
  return { proposed, requireRead };
}

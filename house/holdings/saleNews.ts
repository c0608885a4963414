import { formatAedAmount } from "../../src/listings/listingFormats";
import type { Kept } from "../jsonRecords";
import { sellerOf, tellOwner } from "../mandates/disposals";
import { propertyName } from "../mandates/mandatePaper";
import type { Offer } from "../requests/offers";
import type { Store } from "../store";

/** A member who sells a home hears of every offer on it, and which price is agreed; never whose it is. */
export function tellSeller(store: Store, { id, ref, price_aed, status }: Kept<Offer>): void {
  const sale = sellerOf(store, ref);
  if (!sale) return;
  const body = `${formatAedAmount(price_aed)} for ${propertyName(sale)}.`;
  if (status === "accepted") {
    tellOwner({ store }, sale, "price_agreed", { title: "The price is agreed with a buyer", body });
    return;
  }
  tellOwner({ store }, sale, "offer_received", {
    title: "An offer on your property",
    body,
    action_required: true,
    dedup_key: id,
  });
}

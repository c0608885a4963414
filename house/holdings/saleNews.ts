import { formatAedAmount } from "../../src/listings/listingFormats";
import type { Kept } from "../jsonRecords";
import { sellerOf } from "../mandates/disposals";
import { propertyName } from "../mandates/mandatePaper";
import { tell } from "../notifications/notifications";
import type { Offer } from "../requests/offers";
import type { Store } from "../store";

/** A member who sells a home hears of every offer on it, never whose it is. */
export function tellSeller(store: Store, { id, ref, price_aed }: Kept<Offer>): void {
  const sale = sellerOf(store, ref);
  if (!sale) return;
  tell({ store }, sale.account_id, {
    title: "An offer on your property",
    body: `${formatAedAmount(price_aed)} for ${propertyName(sale)}.`,
    event_type: "disposal.offer_received",
    category: "offers_transactions",
    target_panel_id: "disposals",
    target_panel_filters: { disposal_id: sale.id },
    entity_type: "client_disposal",
    entity_id: sale.id,
    action_required: true,
    dedup_key: id,
  });
}

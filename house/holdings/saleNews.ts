import { formatAedAmount } from "../../src/listings/listingFormats";
import { sellerOf } from "../mandates/disposals";
import { propertyName } from "../mandates/mandatePaper";
import { tell } from "../notifications/notifications";
import type { Store } from "../store";

/** A member who sells a home hears of every offer on it, never whose it is. */
export function tellSeller(store: Store, ref: string, price_aed: number): void {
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
  });
}

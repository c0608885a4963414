/*
 * Gathers what the holdings add to the House: routes for clients, the desk's construction section,
 * capabilities and seeds. The operations from `bookOperations` are spread in beside the
 * portfolio's own capability, so one added there is listed here too.
 */
import type { Domain } from "../domain";
import { bookOperations } from "./bookOperations";
import { bookRoutes } from "./bookRoutes";
import { constructionDesk } from "./constructionDesk";
import { offplanRoutes } from "./offplanRoutes";
import { saleOfferRoutes } from "./saleOffers";
import { seedManagedBook } from "./seedManagedBook";
import { seedManagedProperties } from "./seedManagedProperties";

export const domain: Domain = {
  routes: [offplanRoutes, bookRoutes, saleOfferRoutes],
  desk: [constructionDesk],
  capabilities: [
    { id: "client.portfolio.open", label: "Portfolio", panel_id: "portfolio", house_modes: ["real_estate"] },
    ...Object.values(bookOperations),
  ],
  seed: { managedProperties: seedManagedProperties, managedBook: seedManagedBook },
};

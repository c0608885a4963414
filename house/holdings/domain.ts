import type { Domain } from "../domain";
import { bookRoutes } from "./bookRoutes";
import { constructionDesk } from "./constructionDesk";
import { offplanRoutes } from "./offplanRoutes";
import { saleOfferRoutes } from "./saleOffers";
import { seedManagedBook } from "./seedManagedBook";
import { seedManagedProperties } from "./seedManagedProperties";

export const domain: Domain = {
  routes: [offplanRoutes, bookRoutes, saleOfferRoutes],
  desk: [constructionDesk],
  seed: { managedProperties: seedManagedProperties, managedBook: seedManagedBook },
};

/*
 * Gathers the listing routes, the moves on homes and the listings panel's capability into one
 * domain.
 */
import type { Domain } from "../domain";
import { homeMoves } from "./homeMoves";
import { listingRoutes } from "./listingRoutes";

export const domain: Domain = {
  routes: [listingRoutes],
  moves: [homeMoves],
  capabilities: [{ id: "client.zorv_listings.open", label: "Zorv Qent Listings", panel_id: "zqlistings" }],
};

/*
 * Hands the market's routes, its Desk section, the client capability that opens its panel, and the
 * seed for calendar choices to the House as one domain.
 */
import type { Domain } from "../domain";
import { marketCalendarRoutes } from "./events/marketCalendarRoutes";
import { seedMarketChoices } from "./events/marketChoices";
import { marketFeedDesk } from "./events/marketFeedDesk";
import { marketRoutes } from "./marketRoutes";

export const domain: Domain = {
  routes: [marketRoutes, marketCalendarRoutes],
  desk: [marketFeedDesk],
  capabilities: [{ id: "client.market_intel.open", label: "Market Intelligence", panel_id: "market_intel" }],
  seed: { "market choices": seedMarketChoices },
};

import type { Domain } from "../domain";
import { marketRoutes } from "./marketRoutes";

export const domain: Domain = {
  routes: [marketRoutes],
  capabilities: [{ id: "client.market_intel.open", label: "Market Intelligence", panel_id: "market_intel" }],
};

import type { Domain } from "../domain";
import { createMandate } from "./createMandate";
import { disposalRoutes } from "./disposalRoutes";
import { disposalMoves } from "./disposals";
import { requirementRoutes } from "./requirementRoutes";
import { seedDisposals } from "./seedDisposals";

export const domain: Domain = {
  routes: [requirementRoutes, disposalRoutes],
  moves: [disposalMoves],
  seed: { disposals: seedDisposals },
  capabilities: [
    { id: "client.purchase_mandate.open", label: "Purchase an Asset", panel_id: "purchase_mandate" },
    { id: "client.disposal_mandate.open", label: "Sell / Dispose of an Asset", panel_id: "disposal_mandate" },
    createMandate,
  ],
};

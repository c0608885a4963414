/*
 * Gathers the mandates' routes, the Desk's moves on sales, the seeds and the capabilities into one
 * Domain value. It holds no logic of its own: the handlers and seed functions are imported from
 * the modules beside it.
 */
import type { Domain } from "../domain";
import { createMandate } from "./createMandate";
import { disposalRoutes } from "./disposalRoutes";
import { disposalMoves } from "./disposals";
import { mandateLifeRoutes } from "./mandateLifeRoutes";
import { requirementRoutes } from "./requirementRoutes";
import { seedDisposals, seedOtherSales, seedPlotSale } from "./seedDisposals";
import { seedMandates } from "./seedMandates";

/**
 * Six capabilities are written out here with just an id, a label and a panel. The imported
 * createMandate is the one that also carries an operation.
 */
export const domain: Domain = {
  routes: [requirementRoutes, disposalRoutes, mandateLifeRoutes],
  moves: [disposalMoves],
  seed: { disposals: seedDisposals, mandates: seedMandates, "plot sale": seedPlotSale, "other sales": seedOtherSales },
  capabilities: [
    { id: "client.mandates.open", label: "My Mandates", panel_id: "mandates" },
    { id: "client.requirements.open", label: "My Requirements", panel_id: "requirements" },
    { id: "client.requirement.form", label: "File a Requirement", panel_id: "requirement_form" },
    { id: "client.purchase_mandate.open", label: "Purchase an Asset", panel_id: "purchase_mandate" },
    { id: "client.disposal_mandate.open", label: "Sell / Dispose of an Asset", panel_id: "disposal_mandate" },
    { id: "client.disposal.form", label: "Disposal Form", panel_id: "disposal_form" },
    createMandate,
  ],
};

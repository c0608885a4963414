/*
 * Gathers the Private Office into one `domain` object for the rest of the House: its routes, the
 * moves and section of the desk, its seeds, and the panels offered to members. The work itself is
 * done in the modules imported here.
 */
import type { Capability, Domain } from "../domain";
import { corporateDesk, isPrivateOfficeOpen } from "./corporateDesk";
import { corporateBookRoutes, corporateRoutes, projectDraftRoutes } from "./corporateRoutes";
import { officerRoutes } from "./officerRoutes";
import { opportunityMoves, opportunityRoutes } from "./opportunities";
import { corporatePaperRoutes } from "./paperRoutes";
import { paymentMoves, projectMoves } from "./projectMoves";
import { seedCorporate } from "./seedCorporate";
import { seedProjects } from "./seedProjects";

/** A panel of the Private Office, for members who can go there. */
const panel = (id: string, label: string, panel_id: string): Capability => ({
  ...{ id, label, panel_id, house_modes: ["corporate"] },
  // The seat plays no part: whoever asks is offered the panel while the office is open. The store
  // is read at each call, so nothing has to be refreshed when the office closes.
  isFor: (_seat, store) => isPrivateOfficeOpen(store),
});

export const domain: Domain = {
  routes: [
    corporateRoutes,
    corporateBookRoutes,
    projectDraftRoutes,
    corporatePaperRoutes,
    officerRoutes,
    opportunityRoutes,
  ],
  moves: [projectMoves, paymentMoves, opportunityMoves],
  seed: { corporate: seedCorporate, corporateProjects: seedProjects },
  desk: [corporateDesk],
  capabilities: [
    panel("corporate.services.open", "Corporate Services", "corporate_services"),
    panel("corporate.investments.open", "Zorv Qent Opportunities", "corporate_investments"),
  ],
};

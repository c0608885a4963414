import type { Domain } from "../domain";
import { corporateDesk } from "./corporateDesk";
import { corporateBookRoutes, corporateRoutes, projectDraftRoutes } from "./corporateRoutes";
import { officerRoutes } from "./officerRoutes";
import { opportunityMoves, opportunityRoutes } from "./opportunities";
import { corporatePaperRoutes } from "./paperRoutes";
import { paymentMoves, projectMoves } from "./projectMoves";
import { seedCorporate } from "./seedCorporate";
import { seedProjects } from "./seedProjects";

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
};

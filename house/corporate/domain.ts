import type { Domain } from "../domain";
import { corporateDesk } from "./corporateDesk";
import { corporateBookRoutes, corporateRoutes, projectDraftRoutes } from "./corporateRoutes";
import { corporatePaperRoutes } from "./paperRoutes";
import { paymentMoves, projectMoves } from "./projectMoves";
import { seedCorporate } from "./seedCorporate";

export const domain: Domain = {
  routes: [corporateRoutes, corporateBookRoutes, projectDraftRoutes, corporatePaperRoutes],
  moves: [projectMoves, paymentMoves],
  seed: { corporate: seedCorporate },
  desk: [corporateDesk],
};

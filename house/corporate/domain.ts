import type { Domain } from "../domain";
import { corporateDesk } from "./corporateDesk";
import { corporateRoutes, projectDraftRoutes } from "./corporateRoutes";
import { projectMoves } from "./projects";
import { seedCorporate } from "./seedCorporate";

export const domain: Domain = {
  routes: [corporateRoutes, projectDraftRoutes],
  moves: [projectMoves],
  seed: { corporate: seedCorporate },
  desk: [corporateDesk],
};

import type { Domain } from "../domain";
import { enquiryMoves } from "./enquiries";
import { homeRequestRoutes } from "./homeRequestRoutes";
import { offerMoves } from "./offers";
import { seedHomeRequests } from "./seedHomeRequests";
import { viewingMoves } from "./viewingMoves";
import { viewingRoutes } from "./viewingRoutes";

export const domain: Domain = {
  routes: [homeRequestRoutes, viewingRoutes],
  moves: [enquiryMoves, viewingMoves, offerMoves],
  seed: { homeRequests: seedHomeRequests },
};

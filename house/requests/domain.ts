/*
 * Joins what the neighbouring modules export for enquiries, viewings and offers into one Domain
 * value. It holds no logic of its own; the behaviour lies in the modules it lists.
 */
import type { Domain } from "../domain";
import { enquiryMoves } from "./enquiries";
import { homeRequestRoutes } from "./homeRequestRoutes";
import { offerMoves } from "./offers";
import { seedHomeRequests } from "./seedHomeRequests";
import { viewingAnswers, viewingMoves } from "./viewingMoves";
import { viewingRoutes } from "./viewingRoutes";

export const domain: Domain = {
  routes: [homeRequestRoutes, viewingRoutes],
  moves: [enquiryMoves, viewingMoves, offerMoves],
  answers: viewingAnswers,
  seed: { homeRequests: seedHomeRequests },
};

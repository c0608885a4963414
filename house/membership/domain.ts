/*
 * Gathers the membership part of the House into one value, listing the routes, moves, seed step
 * and desk parts that are built in the neighbouring modules, for whoever assembles the domains.
 */
import type { Domain } from "../domain";
import { accessRequestMoves } from "./accessRequests";
import { termsDesk } from "./agreements/termsDesk";
import { termsRoutes } from "./agreements/termsRoutes";
import { seedMembers } from "./demoMembers";
import { identityRoutes } from "./identity/identityRoutes";
import { sessionRoutes } from "./identity/sessionRoutes";
import { membershipDesk } from "./membershipDesk";
import { membershipRoutes } from "./membershipRoutes";

export const domain: Domain = {
  routes: [sessionRoutes, identityRoutes, membershipRoutes, termsRoutes],
  moves: [accessRequestMoves],
  seed: { members: seedMembers },
  desk: [membershipDesk, termsDesk],
};

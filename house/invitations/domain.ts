/*
 * Gathers what invitations bring to the House: routes, moves, first records, a part of the desk
 * and the capability for the client's panel.
 */
import type { Domain } from "../domain";
import { invitationDesk } from "./invitationDesk";
import { invitationRoutes } from "./invitationRoutes";
import { invitationMoves } from "./invitations";
import { seedInvitations } from "./seedInvitations";

export const domain: Domain = {
  routes: [invitationRoutes],
  moves: [invitationMoves],
  seed: { invitations: seedInvitations },
  desk: [invitationDesk],
  capabilities: [{ id: "client.invitations.open", label: "Private Invitations", panel_id: "invitations" }],
};

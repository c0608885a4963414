/*
 * Gathers what rooms add to the House: their routes and moves, three named seeds, and two
 * capabilities that point to the deals and briefing panels.
 */
import type { Domain } from "../domain";
import { roomMoves } from "./roomMoves";
import { roomRoutes } from "./roomRoutes";
import { giveOffersRooms, seedRooms, seedSignedRoom } from "./seedRooms";

export const domain: Domain = {
  routes: [roomRoutes],
  moves: [roomMoves],
  seed: { rooms: seedRooms, signedRoom: seedSignedRoom, "rooms of offers": giveOffersRooms },
  capabilities: [
    { id: "client.deals.open", label: "Deal Rooms", panel_id: "deals" },
    { id: "client.briefing.open", label: "Briefing", panel_id: "briefing" },
  ],
};

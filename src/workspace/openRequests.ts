import { raise } from "../shell/houseEvents";

declare module "../shell/houseEvents" {
  interface HouseEvents {
    "zq:open-deal-room": { room_id: string };
    /** Begins a message to the concierge with these words. */
    "zq:message-the-qent-property": { prompt: string };
    /** A developer wants to enter stock of their own. */
    "zq:open-dev-listing-modal": { mode: "listing" };
  }
}

/** Opens the transaction room of a purchase. */
export function openDealRoom(roomId: string | null | undefined): void {
  if (roomId) raise("zq:open-deal-room", { room_id: roomId });
}

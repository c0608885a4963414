/*
 * Turns a room's address, or another view's request, into the deals view with that room as its
 * record. The address is read once at the start and again at each hashchange, until the returned
 * function is called. Only an address falls back to the concierge where the terminal has no deals.
 */
import { hear } from "../../shell/houseEvents";
import { decodedPart } from "../../shell/links/decodedPart";
import "../../workspace/openRequests";
import type { TerminalStore } from "../state/terminalStore";
import { leavePrivateOffice } from "./followHouseMode";
import { goto } from "./viewRouting";

const ROOM_LINK = "#deal-room:";

/** Opens the transaction room that another view asks for, or that the page's address names now or later. */
export function followDealRooms(store: TerminalStore): () => void {
  const followAddress = () => {
    const { hash, pathname, search } = window.location;
    const room = hash.startsWith(ROOM_LINK) && decodedPart(hash.slice(ROOM_LINK.length));
    if (!room) return;
    window.history.replaceState(window.history.state, "", pathname + search);
    // Must come before goto: the change of desk itself leads to the concierge and would otherwise
    // take the place of the room.
    leavePrivateOffice(store);
    if (!goto(store, "deals", { record: room })) goto(store, "concierge");
  };
  followAddress();
  window.addEventListener("hashchange", followAddress);
  const stopHearing = hear(
    "zq:open-deal-room",
    ({ room_id: room }) => void (room && goto(store, "deals", { record: room })),
  );
  return () => {
    window.removeEventListener("hashchange", followAddress);
    stopHearing();
  };
}

import { isHouseRole } from "../../src/session/houseRoles";
import { listSeats, type Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { housePeople, membersAround } from "../messaging/chats";
import { namesOf, partnerOf } from "../messaging/people";
import { spreadNews } from "../notifications/notificationNews";
import { tell } from "../notifications/notifications";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";
import { attendeesOf } from "./attendance";
import { joinPath, openRoom, type Room, rooms } from "./rooms";

/** Nobody lets it ring for longer. */
const LONGEST_RING_MS = 60_000;
/** A caller whose line was only broken is back by then. Who hangs up says so by a request of its own. */
const LONGEST_BREAK_MS = 8000;

export const DESK_NAME = "Zorv Qent Desk";
const CLIENT_NAME = "PRIVATE CLIENT";

/** A call to somebody. Its id is its room's; it belongs to whoever calls, "" being the Desk itself. */
interface Ring {
  status: "ringing" | "accepted" | "declined" | "cancelled";
  title: string;
  callees: readonly string[];
  caller_name: string;
  caller_role: string;
  target_role: string;
  responder_name: string;
  context_ref: string;
}

export const rings = jsonRecords<Ring>("ring");

/** Whom a call shows: clients of the House stay private, its people speak for the Desk. */
function shownName(seat: Seat | undefined): string {
  if (!seat || isHouseRole(seat.role)) return DESK_NAME;
  if (seat.role === "client") return CLIENT_NAME;
  return seat.org_name || seat.ref;
}

/** Who calls, for the House's own people: they know its clients by name. */
export const callerForHouse = (store: Store, { account_id, caller_role, caller_name }: Kept<Ring>) =>
  caller_role === "client" ? namesOf(store)(account_id) : caller_name;

interface Wanted {
  target_role: string;
  target_account_id: string;
  target_ref: string;
}

const HOUSE_TARGETS = ["", "house", "desk", "staff", "advisor", "concierge"];

/** Whom a member rings: the House, or somebody they share a conversation with. Anybody else is nobody. */
export function calleesOf(store: Store, seat: Seat, { target_role, target_account_id, target_ref }: Wanted): string[] {
  if (target_account_id || target_ref) {
    const known = new Set([...membersAround(store, seat).map(({ account_id }) => account_id), ...housePeople(store)]);
    const found = listSeats(store).find(
      ({ account_id, ref }) => account_id === target_account_id || ref === target_ref,
    );
    return found && found.account_id !== seat.account_id && known.has(found.account_id) ? [found.account_id] : [];
  }
  const role = target_role.toLowerCase();
  if (role === "agent" || role === "broker") return [partnerOf(store, seat, role)?.account_id ?? []].flat();
  return HOUSE_TARGETS.includes(role) ? housePeople(store).filter((id) => id !== seat.account_id) : [];
}

/** What somebody who is called learns of it. */
function toldTo(store: Store, accountId: string, ring: Kept<Ring>, room: Room) {
  const { id, title, caller_role, context_ref } = ring;
  const caller_name = housePeople(store).includes(accountId) ? callerForHouse(store, ring) : ring.caller_name;
  const way = { room_id: id, join_token: room.join_token, join_path: joinPath(room) };
  return { ...way, title, caller_name, caller_role, context_ref };
}

/** What rings now for a seat, the newest first. */
export const incomingFor = (store: Store, { account_id }: Pick<Seat, "account_id">) =>
  rings
    .all(store)
    .toReversed()
    .flatMap((ring) => {
      const room = rooms.find(store, ring.id);
      // A House that was stopped meanwhile has ended none.
      const isOver = Date.now() - Date.parse(ring.created_at) > LONGEST_RING_MS;
      if (ring.status !== "ringing" || isOver || !ring.callees.includes(account_id) || room?.status !== "open")
        return [];
      return [toldTo(store, account_id, ring, room)];
    });

const spread = (store: Store, accountIds: readonly string[], event_type: string, ring: Kept<Ring>, more = {}) => {
  for (const id of accountIds) {
    const passing = { event_type, metadata: { room_id: ring.id, responder_name: ring.responder_name, ...more } };
    spreadNews(store, id, { event: "notification", passing });
  }
};

function later(ms: number, act: () => void): void {
  setTimeout(() => {
    // The House may have been closed or emptied meanwhile.
    try {
      act();
    } catch {}
  }, ms).unref();
}

/** Opens a room and lets it ring. */
export function ring(
  house: House,
  caller: Seat | undefined,
  callees: readonly string[],
  { title, target_role = "", context_ref = "" }: { title: string; target_role?: string; context_ref?: string },
): { room: Room; ring: Kept<Ring> } {
  const { store } = house;
  const room = openRoom(store, { account_id: caller?.account_id ?? "" }, { title, context_ref, waiting_room: false });
  const record = rings.create(store, {
    id: room.id,
    account_id: room.account_id,
    status: "ringing",
    title,
    callees,
    caller_name: shownName(caller),
    caller_role: caller ? caller.role : "desk",
    target_role,
    responder_name: "",
    context_ref,
  });
  for (const id of callees) {
    const metadata = toldTo(store, id, record, room);
    spreadNews(store, id, { event: "notification", passing: { event_type: "meeting.incoming", metadata } });
    tell(house, id, {
      event_type: "house.call",
      category: "compliance_admin",
      title: `${metadata.caller_name} calls`,
      body: title,
      target_panel_id: "shared_meetings",
      entity_id: room.id,
    });
  }
  later(LONGEST_RING_MS, () => settle(house, room.id, "declined"));
  return { room, ring: record };
}

/** Ends a ring that still rings, and tells both sides. Answers whether it did. */
export function settle(
  { store }: Pick<House, "store">,
  roomId: string,
  status: Exclude<Ring["status"], "ringing">,
  responder?: Seat | "desk",
): boolean {
  if (rings.find(store, roomId)?.status !== "ringing") return false;
  const responder_name = responder ? shownName(responder === "desk" ? undefined : responder) : "";
  const ring = rings.change(store, roomId, { status, responder_name });
  if (status !== "cancelled" && ring.account_id) spread(store, [ring.account_id], `meeting.${status}`, ring);
  // Their other windows stop ringing, too.
  spread(store, ring.callees, "meeting.cancelled", ring);
  return true;
}

/** A member answers. Only the first answer counts; whoever comes later is told so. */
export function respond(house: House, roomId: string, seat: Seat, accepts: boolean): Room {
  const ring = rings.find(house.store, roomId);
  if (!ring?.callees.includes(seat.account_id)) throw new Refusal(404, "Nobody is calling you there.");
  if (!settle(house, roomId, accepts ? "accepted" : "declined", seat)) {
    throw new Refusal(409, "That call has ended.");
  }
  return rooms.require(house.store, roomId);
}

/** Somebody has left a room's signalling: a ring doesn't outlast its caller. */
export function callerIsGone(house: Pick<House, "store">, roomId: string, accountId: string): void {
  if (rings.find(house.store, roomId)?.account_id !== accountId) return;
  later(LONGEST_BREAK_MS, () => {
    const isBack = [...attendeesOf(house.store, roomId)].some((attendee) => attendee.accountId === accountId);
    if (!isBack) settle(house, roomId, "cancelled");
  });
}

export function endRoom(house: Pick<House, "store">, roomId: string): void {
  settle(house, roomId, "cancelled");
  rooms.change(house.store, roomId, { status: "ended", recorders: [] });
  // Also those who still wait at its door.
  for (const { send } of attendeesOf(house.store, roomId)) send({ type: "room_ended" });
}

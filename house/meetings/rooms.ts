import { randomBytes } from "node:crypto";
import { isHouseRole } from "../../src/session/houseRoles";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Store } from "../store";

/** A room for a meeting. It belongs to the seat that opened it, its host. */
export interface MeetingRoom {
  title: string;
  /** Whoever has it may come to the door. */
  join_token: string;
  status: "open" | "ended";
  /** As the host joined; nobody learns an account's name here. */
  host_name: string;
  waiting_room: boolean;
  room_locked: boolean;
  /** Client keys that come and go as they like, and those that the host has sent away. */
  admitted: readonly string[];
  removed: readonly string[];
  /** Who records it now, with the names that they joined with. */
  recorders: readonly { accountId: string; name: string }[];
  /** What it is about, such as a home's reference. */
  context_ref: string;
}

export type Room = Kept<MeetingRoom>;

export const rooms = jsonRecords<MeetingRoom>("meeting");

export const openRoom = (
  store: Store,
  { account_id }: Pick<Seat, "account_id">,
  given: Pick<MeetingRoom, "title" | "waiting_room"> & Partial<MeetingRoom>,
): Room =>
  rooms.create(store, {
    account_id,
    join_token: randomBytes(18).toString("base64url"),
    status: "open",
    host_name: "",
    room_locked: false,
    admitted: [],
    removed: [],
    recorders: [],
    context_ref: "",
    ...given,
  });

/** How a room stands, as everybody who comes to it is told. */
export const standingOf = ({ waiting_room, room_locked, recorders = [] }: Room) => ({
  waiting_room,
  room_locked,
  recording_active: recorders.length > 0,
  recording_started_by: recorders[0]?.name ?? "",
});

export const joinPath = ({ id, join_token }: Room) => `/meet/${id}?t=${join_token}`;

/** The room behind a link, or why there is none for whoever follows it. */
export function requireJoinable(store: Store, id: string, token: string): Room {
  const room = rooms.find(store, id);
  if (!room || room.join_token !== token) throw new Refusal(403, "This meeting link isn’t valid.");
  if (room.status === "ended") throw new Refusal(403, "This meeting has ended.");
  return room;
}

/** Who opened a room and the House's own people may do everything there, others nothing. */
export const mayModerate = ({ account_id }: Room, seat: Seat | undefined): boolean =>
  seat !== undefined && (seat.account_id === account_id || isHouseRole(seat.role));

export function requireModerated(store: Store, id: string, seat: Seat): Room {
  const room = rooms.require(store, id);
  if (!mayModerate(room, seat)) throw new Refusal(403, "Only the host may do that.");
  return room;
}

import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import type { Store } from "../store";

/** Where a purchase takes its course. The deal rooms will show it. */
export interface Room {
  /** The home that it is about. */
  ref: string;
  status: "pending_house_acceptance" | "qualification" | "declined";
}

export const rooms = jsonRecords<Room>("room", "DR-1001");

/** The seat's room for a home, unless it has ended. */
export const openRoom = (store: Store, seat: Pick<Seat, "account_id">, ref: string): Kept<Room> | undefined =>
  rooms.of(store, seat).find((room) => room.ref === ref && room.status !== "declined");

export const createRoom = (store: Store, { account_id }: Pick<Seat, "account_id">, ref: string): Kept<Room> =>
  rooms.create(store, { account_id, ref, status: "pending_house_acceptance" });

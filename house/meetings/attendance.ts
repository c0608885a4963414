import type { ReplyRecord } from "../../src/session/requests/replyFields";
import type { OpenedSocket } from "../sockets";
import type { Store } from "../store";
import { rooms } from "./rooms";

/** One socket in a room or at its door: two windows of one browser are two. */
export interface Attendee extends Pick<OpenedSocket, "send" | "close"> {
  /** Those of moderators begin with "host-". */
  peerId: string;
  name: string;
  clientKey: string;
  /** "" for a guest. */
  accountId: string;
  isHost: boolean;
  isWaiting: boolean;
}

const everybody = new WeakMap<Store, Map<string, Set<Attendee>>>();

/** Everybody in a room and at its door, in the order in which they came. */
export function attendeesOf(store: Store, roomId: string): Set<Attendee> {
  const ofHouse = everybody.get(store) ?? new Map<string, Set<Attendee>>();
  everybody.set(store, ofHouse);
  const known = ofHouse.get(roomId) ?? new Set();
  ofHouse.set(roomId, known);
  return known;
}

export const insideOf = (store: Store, roomId: string): Attendee[] =>
  [...attendeesOf(store, roomId)].filter(({ isWaiting }) => !isWaiting);

export const waitingAt = (store: Store, roomId: string): Attendee[] =>
  [...attendeesOf(store, roomId)].filter(({ isWaiting }) => isWaiting);

/** Tells everybody in a room, but for whom is left out. */
export function tellRoom(
  store: Store,
  roomId: string,
  frame: ReplyRecord,
  isMeant: (attendee: Attendee) => boolean = () => true,
): void {
  for (const attendee of insideOf(store, roomId)) if (isMeant(attendee)) attendee.send(frame);
}

/**
 * Somebody begins to record a room, or ends it. Everybody who is recorded by others learns whether they are now. All
 * clients go by one name there: only their accounts tell them apart.
 */
export function tellRecording(
  store: Store,
  roomId: string,
  { accountId, name }: Pick<Attendee, "accountId" | "name">,
  on: boolean,
  recorder?: Attendee,
): void {
  const recorders = rooms.find(store, roomId)?.recorders ?? [];
  const others = recorders.filter((other) => other.accountId !== accountId);
  if (!on && others.length === recorders.length) return;
  const left = on ? [...others, { accountId, name }] : others;
  rooms.change(store, roomId, { recorders: left });
  const frame = { type: "recording_state", active: left.length > 0, by: left.at(-1)?.name ?? name };
  tellRoom(store, roomId, frame, (attendee) => attendee !== recorder || others.length > 0);
}

/*
 * Keeps the letters of rooms and sends notices about them. Letters of all rooms lie together under
 * their client's account, and lettersOf picks out those of one room. Writing a letter sends no
 * notice, and tellOfRoom writes no letter, so a caller who wants both calls both.
 */
import { jsonRecords, type Kept } from "../jsonRecords";
import { tell } from "../notifications/notifications";
import type { House } from "../sessions";
import type { Store } from "../store";
import { type Room, rooms } from "./rooms";

/** A line of a room's private correspondence with the Desk. */
interface Letter {
  room_id: string;
  author_kind: "system" | "client" | "desk";
  kind: "message" | "request";
  body: string;
  reply_to?: string;
  attachment_node?: string;
}

const letters = jsonRecords<Letter>("letter");

export const lettersOf = (store: Store, { id, account_id }: Pick<Kept<Room>, "id" | "account_id">) =>
  letters.of(store, { account_id }).filter(({ room_id }) => room_id === id);

export function writeLetter(
  store: Store,
  { id, account_id }: Pick<Kept<Room>, "id" | "account_id">,
  letter: Partial<Letter> & Pick<Letter, "author_kind" | "body">,
): void {
  // The room and account come last, so nothing in the letter can place it elsewhere; kind is
  // "message" unless the letter names another.
  letters.create(store, { kind: "message", ...letter, room_id: id, account_id });
  rooms.change(store, id, {});
}

/** Tells a client what moved in a room of theirs; the notice leads into it. */
export function tellOfRoom(
  house: Pick<House, "store">,
  { id, account_id }: Pick<Kept<Room>, "id" | "account_id">,
  title: string,
  body: string,
  more: { action_required?: boolean } = {},
): void {
  tell(house, account_id, {
    title,
    body,
    event_type: "deal_room.updated",
    category: "offers_transactions",
    target_panel_id: "deals",
    target_panel_filters: { room_id: id },
    entity_type: "deal_room",
    entity_id: id,
    ...more,
  });
}

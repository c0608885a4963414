/*
 * Stores what a member writes and keeps the read marks, bells and handoff state in step with it.
 * `postMessage` runs in one transaction: it checks the right to write, adds the message, announces
 * it, marks the chat read for the writer and rings for everybody else. `markRead` also serves on
 * its own when a member merely opens a conversation.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import type { Seat } from "../accounts";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { isoNow, type Store } from "../store";
import { ringBell, settleBell } from "./bell";
import { type Chat, membersOf, touchChat } from "./chats";
import { tellChange } from "./live/changes";
import { addMessage, type Message, type NewMessage, tellMessage, unreadOf } from "./messages";
import { isOnWhatsApp } from "./whatsAppLinks";

/** Moves a member's read mark to the newest message. */
export function markRead(
  house: Pick<House, "store">,
  { id }: Pick<Chat, "id">,
  { account_id }: Pick<Seat, "account_id">,
): void {
  const { store } = house;
  // Has to be counted before the update, which leaves nothing unread to count.
  const before = unreadOf(store, account_id, id);
  // In a conversation without messages `max` yields null, and `coalesce` makes the position 0.
  store.run(
    `update chat_members set last_read = ?,
      read_position = (select coalesce(max(position), 0) from chat_messages where chat_id = ?)
      where chat_id = ? and account_id = ?`,
    isoNow(),
    id,
    id,
    account_id,
  );
  settleBell(house, account_id, id);
  tellChange(store, `conversations/${id}/reads`, [account_id]);
  // Reading again what was already read leaves the chat itself untouched.
  if (before > 0) touchChat(store, id);
}

/** In an announcement channel only its administrators write. */
export const mayWrite = (
  store: Store,
  chat: { id: string; channel_kind?: string },
  { account_id }: Pick<Seat, "account_id">,
): boolean =>
  chat.channel_kind !== "intra_org_announcement" ||
  membersOf(store, chat).some((member) => member.account_id === account_id && member.member_role === "admin");

/**
 * The throwing form of `mayWrite`, for callers about to store something.
 */
export function requireVoice(store: Store, chat: Chat, seat: Pick<Seat, "account_id">): void {
  if (!mayWrite(store, chat, seat)) throw new Refusal(403, "Only its administrators write in this channel");
}

/** A member writes: the others hear of it, and the writer has read what stood there. */
export function postMessage(
  house: House,
  chat: Chat,
  { account_id }: Pick<Seat, "account_id">,
  given: Omit<NewMessage, "sender_id">,
): Message {
  const { store } = house;
  return store.inTransaction(() => {
    requireVoice(store, chat, { account_id });
    const people = membersOf(store, chat);
    // Set only if the writer belongs to the chat, has a House role and the chat has a handoff
    // state; an empty state rules it out.
    const ofHouse = people.find(
      (member) => member.account_id === account_id && chat.handoff && isHouseRole(member.role),
    );
    // One member on WhatsApp is enough to mark the message as sent there.
    const goesOn = ofHouse && people.some((member) => isOnWhatsApp(store, member.account_id));
    const message = addMessage(store, chat, { ...given, sender_id: account_id, wa_delivery: goesOn ? "sent" : "" });
    // A House member who writes takes the conversation over: the state becomes "human", whatever
    // it was, under that member's name.
    if (ofHouse) touchChat(store, chat.id, { handoff: "human", claimed_by: ofHouse.name });
    tellMessage(store, message);
    // Comes after `addMessage`, so that the newest position includes the writer's own message.
    markRead(house, chat, { account_id });
    for (const member of people) {
      if (member.account_id !== account_id) ringBell(house, chat, message, member.account_id);
    }
    return message;
  });
}

/*
 * Builds the list from two reads. One query gives a row per chat of the seat with its unread count
 * and last message; the people around the seat are then grouped by chat in memory and joined to
 * those rows by chat id. Empty titles, organisation ids and channel kinds become undefined, so
 * they drop out of the JSON.
 */
import type { Seat } from "../accounts";
import type { Store } from "../store";
import { type Chat, type ChatMember, membersAround } from "./chats";
import { isUnread, type Message, previewOf } from "./messages";
import { avatarsOf } from "./profiles";

/** A seat's conversations as its screens list them: the one that was written in last comes first. */
export function listChats(store: Store, seat: Seat): object[] {
  const { account_id } = seat;
  // The left join keeps a chat that has no messages: its last_kind is null and its preview below
  // becomes an empty string. Where two chats share a last_at, the higher rowid comes first.
  const rows = store.all<Chat & Pick<Message, "body" | "deleted"> & { last_kind: Message["kind"]; unread: number }>(
    `select chats.*, last.kind as last_kind, last.body, last.deleted,
       (select count(*) from chat_messages where chat_id = chats.id and ${isUnread}) as unread
     from chat_members me join chats on chats.id = me.chat_id
       left join chat_messages last
         on last.position = (select max(position) from chat_messages where chat_id = chats.id)
     where me.account_id = ? order by chats.last_at desc, chats.rowid desc`,
    account_id,
  );
  const others = new Map<string, ChatMember[]>();
  for (const member of membersAround(store, seat)) {
    // The reader is left out, so a chat with nobody else in it has no entry in the map and gets an
    // empty participants list.
    if (member.account_id === account_id) continue;
    const known = others.get(member.chat_id);
    if (known) known.push(member);
    else others.set(member.chat_id, [member]);
  }
  const avatars = avatarsOf(store);
  return rows.map((chat) => ({
    id: chat.id,
    kind: chat.kind,
    title: chat.title || undefined,
    org_id: chat.org_id || undefined,
    channel_kind: chat.channel_kind || undefined,
    house_supervised: chat.house_supervised === 1,
    unread: chat.unread,
    last_message: { body: chat.last_kind ? previewOf({ ...chat, kind: chat.last_kind }) : "" },
    participants: (others.get(chat.id) ?? []).map((member) => ({
      id: member.account_id,
      name: member.name,
      role: member.role,
      avatar_url: avatars(member.account_id),
      last_read: member.last_read || undefined,
    })),
  }));
}

import { isHouseRole } from "../../src/session/houseRoles";
import { listSeats, type Seat, type SeatRole } from "../accounts";
import { Refusal } from "../refusal";
import { isoNow, newId, type Store } from "../store";
import { tellChange } from "./live/changes";

/** A conversation between people; the concierge's are others. */
export interface Chat {
  id: string;
  kind: "dm" | "group";
  title: string;
  org_id: string;
  channel_kind: "" | "intra_org_department" | "intra_org_announcement";
  house_supervised: number;
  /** Who answers a member in their conversation with the House; "" in every other one. */
  handoff: "" | "assistant" | "requested" | "human";
  /** The name of whoever of the House answers. */
  claimed_by: string;
  /** When something was last written. */
  last_at: string;
  /** Grows with everything that lists of conversations show. */
  revision: number;
}

export type MemberRole = "admin" | "member";

export interface ChatMember {
  chat_id: string;
  account_id: string;
  member_role: MemberRole;
  /** The last message that they have seen, and when; 0 and "" before. */
  read_position: number;
  last_read: string;
  name: string;
  role: SeatRole;
}

export function chatTables(store: Store): void {
  store.createTables(`
    create table if not exists chats (
      id text primary key, kind text not null, title text not null default '', org_id text not null default '',
      channel_kind text not null default '', house_supervised integer not null default 0,
      handoff text not null default '', claimed_by text not null default '', last_at text not null,
      revision integer not null default 0, known_as text unique);
    create table if not exists chat_members (
      chat_id text not null references chats(id), account_id text not null references seats(account_id),
      member_role text not null, read_position integer not null default 0, last_read text not null default '',
      primary key (chat_id, account_id));
    create index if not exists chats_of_seat on chat_members(account_id);
    create table if not exists chat_messages (
      position integer primary key autoincrement, id text not null unique, chat_id text not null references chats(id),
      sender_id text not null, kind text not null, body text not null, created text not null,
      edited integer not null default 0, deleted integer not null default 0, wa_delivery text not null default '',
      meta text not null default '', file_id text not null default '', mime text not null default '',
      words text not null default '');
    create index if not exists chat_messages_in_order on chat_messages(chat_id, position);
  `);
}

const fields = "id, kind, title, org_id, channel_kind, house_supervised, handoff, claimed_by, last_at, revision";
const ofSeat = "id in (select chat_id from chat_members where account_id = ?)";

export const findChat = (store: Store, { account_id }: Pick<Seat, "account_id">, id: string): Chat | undefined =>
  store.first(`select ${fields} from chats where id = ? and ${ofSeat}`, id, account_id);

/** A conversation that the seat belongs to; for everyone else there is none. */
export function requireChat(store: Store, seat: Pick<Seat, "account_id">, id: string): Chat {
  const chat = findChat(store, seat, id);
  if (!chat) throw new Refusal(404, "That conversation is no longer yours.");
  return chat;
}

export const chatsOf = (store: Store, { account_id }: Pick<Seat, "account_id">): Chat[] =>
  store.all(`select ${fields} from chats where ${ofSeat} order by last_at desc, rowid desc`, account_id);

/** What a group is called, also for who has left it; "" for other conversations. */
export const groupTitle = (store: Store, id: string): string =>
  store.first<Pick<Chat, "title">>("select title from chats where id = ?", id)?.title ?? "";

/** The conversations that were written in last, whosever they are. */
export const newestChats = (store: Store, limit: number): Chat[] =>
  store.all(`select ${fields} from chats order by last_at desc limit ?`, limit);

const memberQuery = `
  select chat_id, account_id, member_role, read_position, last_read, members.name, seats.role
  from chat_members join seats using (account_id) join members on members.id = seats.member_id`;

/** Who belongs to a conversation, in the order in which they came. */
export const membersOf = (store: Store, { id }: Pick<Chat, "id">): ChatMember[] =>
  store.all(`${memberQuery} where chat_id = ? order by chat_members.rowid`, id);

/** Everyone in any of a seat's conversations. */
export const membersAround = (store: Store, { account_id }: Pick<Seat, "account_id">): ChatMember[] =>
  store.all(
    `${memberQuery} where chat_id in (select chat_id from chat_members where account_id = ?)
      order by chat_members.rowid`,
    account_id,
  );

/** Whoever lists this conversation, or follows it, sees it anew. */
export function touchChat(store: Store, id: string, changes: Partial<Chat> = {}): void {
  const names = Object.keys(changes);
  store.run(
    `update chats set revision = revision + 1 ${names.map((name) => `, ${name} = ?`).join("")} where id = ?`,
    ...Object.values(changes),
    id,
  );
  tellChange(store, "conversations", [id]);
}

const lastPosition = (store: Store, chatId: string) =>
  store.first<{ at: number | null }>("select max(position) as at from chat_messages where chat_id = ?", chatId)?.at ??
  0;

/** Whoever follows what only members may see is looked at again. */
function tellMembership(store: Store, chatId: string): void {
  for (const part of ["messages", "reads", "typing"]) tellChange(store, `conversations/${chatId}/${part}`, []);
  tellChange(store, "presence");
}

/** Adds people; what was written before they came is nothing new to them. */
export function addMembers(store: Store, chatId: string, accountIds: readonly string[], role: MemberRole): void {
  const read_position = lastPosition(store, chatId);
  for (const account_id of accountIds) {
    store.insert("chat_members", { chat_id: chatId, account_id, member_role: role, read_position });
  }
  touchChat(store, chatId);
  tellMembership(store, chatId);
}

export function removeMember(store: Store, chatId: string, accountId: string): void {
  store.run("delete from chat_members where chat_id = ? and account_id = ?", chatId, accountId);
  touchChat(store, chatId);
  tellMembership(store, chatId);
}

export function changeRole(store: Store, chatId: string, accountId: string, role: MemberRole): void {
  store.run("update chat_members set member_role = ? where chat_id = ? and account_id = ?", role, chatId, accountId);
  touchChat(store, chatId);
}

type NewChat = Partial<Omit<Chat, "id" | "revision">> & { admin?: string; members: readonly string[] };

export function createChat(store: Store, { admin = "", members, ...given }: NewChat, knownAs?: string): Chat {
  const chat = { id: newId("chat"), kind: "group", last_at: isoNow(), known_as: knownAs ?? null, ...given };
  return store.inTransaction(() => {
    store.insert("chats", chat);
    if (admin) addMembers(store, chat.id, [admin], "admin");
    const others = [...new Set(members)].filter((id) => id !== admin);
    addMembers(store, chat.id, others, "member");
    return store.first<Chat>(`select ${fields} from chats where id = ?`, chat.id) as Chat;
  });
}

/** The one conversation of its kind, which begins when it is first asked for. */
export function openChat(store: Store, knownAs: string, given: NewChat): { chat: Chat; existing: boolean } {
  const known = store.first<Chat>(`select ${fields} from chats where known_as = ?`, knownAs);
  return known ? { chat: known, existing: true } : { chat: createChat(store, given, knownAs), existing: false };
}

/** The House's own people, who belong to every conversation that it takes part in. */
export const housePeople = (store: Store): string[] =>
  listSeats(store).flatMap(({ role, account_id }) => (isHouseRole(role) ? [account_id] : []));

/** A seat's own conversation with the House. */
export const openHouseRoom = (store: Store, { account_id }: Pick<Seat, "account_id">) =>
  openChat(store, `house ${account_id}`, {
    kind: "dm",
    handoff: "assistant",
    members: [account_id, ...housePeople(store)],
  });

/** The conversation of two people; with one of the House's it is the other's conversation with the House. */
export function openDirect(store: Store, one: string, other: string) {
  const isOfHouse = (id: string) => housePeople(store).includes(id);
  if (isOfHouse(one) !== isOfHouse(other)) return openHouseRoom(store, { account_id: isOfHouse(one) ? other : one });
  return openChat(store, `direct ${[one, other].sort().join(" ")}`, { kind: "dm", members: [one, other] });
}

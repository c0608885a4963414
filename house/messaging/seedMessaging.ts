/*
 * Fills a new House with conversations that look as if they had grown over several days.
 * `seedMessaging` finds the seats, records who looks after whom, creates each chat and passes its
 * lines to `write`, which stores them with times in the past and sets the read marks between the
 * read and the unread ones. The messages go straight to `addMessage` rather than through
 * `postMessage`, so no bells ring and no right to write is checked.
 */
import { HOUSE_ASSISTANT_SENDER_ID } from "../../src/messaging/conversations/conversationRecords";
import { findMember, findSeatByCode, giveSeat, type Seat } from "../accounts";
import { isoIn, type Store } from "../store";
import { paperFile } from "../vault/printedPapers";
import { assistantReply } from "./assistant";
import { readCard, type SharedCard } from "./cards";
import { type Chat, createChat, housePeople, openDirect, openHouseRoom, touchChat } from "./chats";
import { writeLongConversation } from "./longConversation";
import { addMessage, type NewMessage } from "./messages";
import { namesOf, representations } from "./people";
import { markRead } from "./posting";
import { pictureMessage, voiceMessage } from "./writtenMessages";

/**
 * `isoIn` is given minutes: 1.5 hours ago becomes -90.
 */
const hoursAgo = (hours: number) => isoIn(-hours * 60);

/**
 * A plain string is short for a message with only a body. The hours count back from now, so larger
 * numbers are older.
 */
type Said = readonly [by: Seat | typeof HOUSE_ASSISTANT_SENDER_ID, hours: number, said: string | Partial<NewMessage>];

/** Writes what was said so many hours ago; everybody has read it but what is still `unread`. */
function write(
  store: Store,
  chat: Chat,
  readers: readonly Seat[],
  said: readonly Said[],
  unread: readonly Said[] = [],
) {
  // Sender and time come after the spread and win over the message's own; the empty body gives way
  // to one that is given.
  const add = ([by, hours, message]: Said) => {
    const sender_id = typeof by === "string" ? by : by.account_id;
    const given = typeof message === "string" ? { body: message } : message;
    const { created } = addMessage(store, chat, { body: "", ...given, sender_id, created: hoursAgo(hours) });
    // The last entry written decides the chat's last time, so entries have to run from oldest to
    // newest.
    touchChat(store, chat.id, { last_at: created });
  };
  said.forEach(add);
  // Stands between the two lists on purpose: the mark goes to the newest position so far, and what
  // is added afterwards lies beyond it.
  for (const reader of readers) markRead({ store }, chat, reader);
  unread.forEach(add);
}

/**
 * The card's label doubles as the message text.
 */
const cardMessage = (card: SharedCard): Partial<NewMessage> => ({ body: card.snapshot.label, meta: { card } });

/** The first client asks the House, and its assistant answers her. */
function askHouse(store: Store, layla: Seat): void {
  const member = findMember(store, layla.member_id);
  const { chat } = openHouseRoom(store, layla);
  // The House room is open by now; without a member only the questions and answers are left out.
  if (!member) return;
  for (const [hours, question] of [
    [52, "What do two-bedroom homes in Dubai Marina cost?"],
    [26, "Which papers do you still need from me?"],
  ] as const) {
    // `assistantReply` is handed the chat but not the question, so the question must be stored
    // first.
    write(store, chat, [], [[layla, hours, question]]);
    const reply = assistantReply(store, chat, { seat: layla, member });
    // The answer follows 0.01 hours, or 36 seconds, after the question, and only then is the chat
    // marked read.
    write(store, chat, [layla], [[HOUSE_ASSISTANT_SENDER_ID, hours - 0.01, reply]]);
  }
}

/** Conversations of a new House: the first client's with the House, her partners, her family's office and another member. */
export function seedMessaging(store: Store): void {
  const [layla, daniel, omar, yusuf, mei] = [
    "ZQ-LAYLA-FAMILY",
    "ZQ-DANIEL-CREEK",
    "ZQ-OMAR-BROKER",
    "ZQ-YUSUF-FAMILY",
    "ZQ-MEI-MARINA",
  ].map((code) => findSeatByCode(store, code));
  // All five seats are needed. If one code finds nobody, the function ends before it has written
  // anything.
  if (!layla || !daniel || !omar || !yusuf || !mei) return;
  const farah = giveSeat(store, { name: "Farah Mansour", email: "farah@zorvqent.example" }, "agent");
  const nameOf = namesOf(store);
  // The record belongs to the client's account and keeps a copy of the partner's name.
  const lookAfter = ({ account_id }: Seat, { account_id: partner }: Seat, status: "approved" | "pending") =>
    representations.create(store, { account_id, partner, partner_name: nameOf(partner), status });
  lookAfter(layla, farah, "approved");
  lookAfter(layla, omar, "approved");
  // Stays pending, so this client appears in the broker's list but cannot yet be written to as a
  // client.
  lookAfter(mei, omar, "pending");

  const team = createChat(store, {
    title: "Haddad Family Office",
    org_id: layla.org_id,
    admin: layla.account_id,
    members: [yusuf.account_id],
  });
  writeLongConversation(store, team, [layla.account_id, yusuf.account_id]);
  write(store, team, [layla, yusuf], [[yusuf, 1.5, "The new lease is in the Vault. Have a look when you can."]]);

  const notices = createChat(store, {
    title: "Family Office notices",
    org_id: layla.org_id,
    channel_kind: "intra_org_announcement",
    admin: yusuf.account_id,
    members: [layla.account_id],
  });
  // The sender is the channel's administrator, in keeping with `mayWrite`, which `write` does not
  // ask.
  write(store, notices, [layla, yusuf], [[yusuf, 190, "The office is closed on Thursday afternoon."]]);

  const broker = openDirect(store, layla.account_id, omar.account_id).chat;
  // Six messages from 98 to 93.5 hours ago are read by both; the one from 3 hours ago comes after
  // the marks.
  write(
    store,
    broker,
    [layla, omar],
    [
      [omar, 98, "Good morning, Layla. The owners of this one would talk before it is advertised."],
      [omar, 97.9, cardMessage(readCard(store, omar, "property", "ZQ-2104"))],
      [omar, 97.8, pictureMessage(broker, "ZQ-2104", "outside")],
      [layla, 95, "Lovely. How old is the kitchen?"],
      [omar, 94, voiceMessage(broker, 14, "From last year. They had it made, and never cooked in it, I was told.")],
      [layla, 93.5, "Then let us see it on Thursday."],
    ],
    [[omar, 3, "Thursday at five is yours. I will wait at the gate."]],
  );

  const house = housePeople(store);
  // The people of the House join as ordinary entries in the member list, beside the two parties.
  const flat = createChat(store, {
    title: "Heron Tower 1204",
    house_supervised: 1,
    admin: layla.account_id,
    members: [daniel.account_id, ...house],
  });
  // The deed may be absent. Its card is then left out and the other three messages still stand.
  const deed = store.first<{ id: string }>(
    "select id from documents where file_id = ?",
    paperFile({ name: "title-deed-heron-tower-1204.pdf" }),
  );
  write(
    store,
    flat,
    [layla, daniel],
    [
      [daniel, 75, "Thank you for showing me the flat. Is the parking space part of it?"],
      [layla, 74, "It is, and so is the storage room. Here is the deed."],
      ...(deed ? [[layla, 73.9, cardMessage(readCard(store, layla, "document", deed.id))] as const] : []),
      [daniel, 71, "That answers it. I will speak with my bank."],
    ],
  );

  askHouse(store, layla);
  const agent = openDirect(store, layla.account_id, farah.account_id).chat;
  // Nothing has been said when the agent's mark is set, so it is set at position 0, and both
  // greetings come after it.
  write(
    store,
    agent,
    [farah],
    [],
    [
      [farah, 5, "Good morning, Layla. I am Farah, and I look after your searches at the House from today."],
      [farah, 4.9, "Tell me what you are looking for whenever it suits you."],
    ],
  );
}

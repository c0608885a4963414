import { isDay } from "../../src/market/calendar/records/calendarDays";
import { isHouseRole } from "../../src/session/houseRoles";
import { asList, asText, firstText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { deployment } from "../../src/shell/deploymentSettings";
import { toHouseTime } from "../../src/ui/formats/houseTime";
import { findMember, findSeat, listSeats, type Seat } from "../accounts";
import { requireClient } from "../clients/clientRecords";
import { joinPath, openRoom, rooms } from "../meetings/rooms";
import { makeMove } from "../moves";
import { tell } from "../notifications/notifications";
import { queueMail } from "../outbox";
import { Refusal } from "../refusal";
import { viewingMoves, viewingSteps } from "../requests/viewingMoves";
import { readWindow, viewings } from "../requests/viewings";
import type { House } from "../sessions";
import type { Store } from "../store";
import { nextAppointmentId } from "./appointmentIds";
import {
  accountsOf,
  addressOf,
  type CalendarEntry,
  clashFor,
  confirmedViewings,
  type Entry,
  entries,
  type Guest,
  guestOf,
  isBlock,
  isInvited,
  itemsOf,
  writtenStart,
} from "./entries";

/** The day's last second, for what fills whole days. */
const END_OF_DAY = "T23:59:59+04:00";
const isInstant = (text: string) => isDay(text.slice(0, 10)) && !Number.isNaN(Date.parse(text));

/** When an entry begins and ends, in House time. */
export function readTimes(given: ReplyRecord): Pick<CalendarEntry, "start" | "end" | "all_day"> {
  const all_day = given.all_day === true;
  const from = toHouseTime(firstText(given, "start", "start_date", "date"));
  const to = toHouseTime(firstText(given, "end", "end_date") || from.isoNormalized);
  const start = all_day ? `${from.dateKey}T00:00:00+04:00` : from.isoNormalized;
  const end = all_day ? to.dateKey + END_OF_DAY : to.isoNormalized;
  if (!isInstant(start) || !isInstant(end) || end <= start) throw new Refusal(400, "Say when it begins and ends.");
  return { start, end, all_day };
}

const TEXTS = ["location", "agenda", "notes", "reason", "deal_room_id", "ref"] as const;

function readEntry(
  given: ReplyRecord,
): Omit<CalendarEntry, "source" | "guests" | "status" | "meeting_room_id" | "member_ref"> {
  const texts = Object.fromEntries(TEXTS.map((name) => [name, asText(given[name]).trim()])) as Pick<
    CalendarEntry,
    (typeof TEXTS)[number]
  >;
  const kind = asText(given.kind) || "personal";
  return {
    title: asText(given.title).trim() || (kind === "block" ? texts.reason || "Blocked" : "Untitled"),
    ...readTimes(given),
    kind,
    modality: asText(given.modality) || (kind === "block" ? "block" : "in_person"),
    ...texts,
  };
}

/** Refuses a time that somebody who is to come hasn't got. What is theirs alone isn't named to others. */
function refuseClash(
  { store }: House,
  by: Seat | undefined,
  people: readonly Seat[],
  times: Pick<CalendarEntry, "start" | "end">,
  except?: string,
): void {
  const clash = clashFor(store, people, times, except);
  if (!clash) return;
  const { id, title } = clash;
  const isSeen =
    !by || (["own", "house"] as const).some((list) => itemsOf(store, by, list).some((item) => item.id === id));
  const taken = isSeen
    ? `That time is taken by “${title}”, ${writtenStart(clash)}.`
    : "Somebody who is invited isn’t free at that time.";
  throw new Refusal(409, `${taken} Choose another one.`);
}

const NEWS = {
  invited: "You are invited",
  moved: "An appointment was moved",
  cancelled: "An appointment was cancelled",
};
const NEWS_OF_BLOCK: typeof NEWS = {
  invited: "The House keeps this time free for you",
  moved: "What the House keeps free for you was moved",
  cancelled: "The House no longer keeps this time free for you",
};

/** Tells everybody who is invited, but for whoever did it: members in their bell, others by mail. */
function spread(house: House, entry: Entry, by: Seat | undefined, what: keyof typeof NEWS): void {
  const { store } = house;
  const title = (isBlock(entry) ? NEWS_OF_BLOCK : NEWS)[what];
  const body = `${entry.title}, ${writtenStart(entry)}`;
  const guests = entry.guests.filter(({ member_id }) => !by || member_id !== by.member_id);
  for (const accountId of accountsOf(store, { guests })) {
    tell(house, accountId, {
      event_type: `appointment.${what}`,
      category: "leads_viewings",
      title,
      body,
      target_panel_id: "calendar",
      entity_id: entry.id,
    });
  }
  const room = what === "cancelled" ? undefined : rooms.find(store, entry.meeting_room_id);
  const link = room && deployment.portalUrls.client + joinPath(room);
  for (const { email, member_id } of guests) {
    if (!member_id) queueMail(store, { to: email, subject: `${title}: ${entry.title}`, text: body, link });
  }
}

/**
 * The room of what is a call, which knows by the entry what it is about: guests come without a host to admit them. "" for
 * anything else.
 */
function roomFor(
  store: Store,
  account_id: string,
  { modality, title, deal_room_id, ref }: Pick<CalendarEntry, "modality" | "title" | "deal_room_id" | "ref">,
  known = "",
): string {
  if (modality !== "video_call") return "";
  const told = { title, context_ref: deal_room_id || ref };
  if (known) return rooms.change(store, known, told).id;
  return openRoom(store, { account_id }, { ...told, waiting_room: false }).id;
}

/** Books something to which others may be invited, with a room if it is a call. Refuses a time that is taken. */
export function book(
  house: House,
  seat: Seat | undefined,
  given: ReplyRecord,
  { isCall = false }: { isCall?: boolean } = {},
): Entry {
  const { store } = house;
  const entry = readEntry({ kind: "meeting", ...given, ...(isCall && { modality: "video_call" }) });
  const isOfHouse = !seat || isHouseRole(seat.role);
  const invited = asList(given.attendees).flatMap((email) => (asText(email).includes("@") ? asText(email) : []));
  const ref = asText(given.member_ref);
  if (ref && isOfHouse) invited.push(addressOf(store, requireClient(store, ref)));
  const guests = [...new Set(invited.map((email) => email.trim().toLowerCase()))].map((email) => guestOf(store, email));
  const people = accountsOf(store, { guests }).flatMap((id) => findSeat(store, id) ?? []);
  refuseClash(house, seat, seat && !isOfHouse ? [seat, ...people] : people, entry);
  const meeting_room_id = roomFor(store, seat?.account_id ?? "", entry);
  const booked = entries.create(store, {
    ...entry,
    ...(isOfHouse && { id: nextAppointmentId(store) }),
    account_id: isOfHouse ? "" : seat.account_id,
    source: isOfHouse ? "house" : "own",
    status: "booked",
    guests,
    member_ref: isOfHouse ? ref || (people.find(({ role }) => !isHouseRole(role))?.ref ?? "") : "",
    meeting_room_id,
    location: entry.location || (meeting_room_id && "Video call"),
  });
  spread(house, booked, seat, "invited");
  return booked;
}

/** What a member notes for themselves; it clashes with nothing. */
export function addOwn({ store }: House, { account_id }: Seat, given: ReplyRecord): Entry {
  const entry = readEntry(given);
  return entries.create(store, {
    ...entry,
    account_id,
    source: "own",
    status: "booked",
    guests: [],
    member_ref: "",
    meeting_room_id: roomFor(store, account_id, entry),
  });
}

/** Keeps time free: the member's own, or with House rights that of the client who is named. */
export function addBlock(house: House, seat: Seat, given: ReplyRecord): Entry {
  const block = { ...given, kind: "block", modality: "block" };
  const member_ref = isHouseRole(seat.role) ? asText(given.member_ref) : "";
  if (!member_ref) return addOwn(house, seat, block);
  const { store } = house;
  const added = entries.create(store, {
    ...readEntry(block),
    source: "house",
    status: "booked",
    guests: [guestOf(store, addressOf(store, requireClient(store, member_ref)))],
    member_ref,
    meeting_room_id: "",
  });
  spread(house, added, seat, "invited");
  return added;
}

/** An entry that the seat may change: its own, or with House rights any of the House's. */
function requireChangeable({ store }: House, seat: Seat, id: string): Entry {
  const entry = entries.find(store, id);
  const isOwn = entry?.account_id === seat.account_id;
  const mayChange = isOwn || (entry?.source === "house" && isHouseRole(seat.role));
  if (!entry || entry.status === "cancelled" || !(mayChange || isInvited(seat, entry))) {
    throw new Refusal(404, "That entry is no longer in the calendar.");
  }
  if (!mayChange) throw new Refusal(403, "Somebody else has booked that. Ask them to move it.");
  return entry;
}

const findViewing = ({ store }: House, seat: Seat, id: string) =>
  confirmedViewings(store, seat).find(({ appointment_id }) => appointment_id === id);

/** Changes an entry, or moves it: only what is given. */
export function changeEntry(house: House, seat: Seat, id: string, given: ReplyRecord): void {
  const { store } = house;
  const viewing = findViewing(house, seat, id);
  if (viewing) {
    if (!isHouseRole(seat.role)) throw new Refusal(403, "The House has booked that. Ask the Desk to move it.");
    const { start, end } = readWindow(given.start, given.end);
    const client = findSeat(store, viewing.account_id);
    refuseClash(house, seat, client ? [client] : [], { start, end }, id);
    viewingMoves.make(house, viewing.id, "reschedule", { confirmed_start_at: start, confirmed_end_at: end });
    return;
  }
  const entry = requireChangeable(house, seat, id);
  const changed = readEntry({ ...entry, ...given });
  const isMoved = changed.start !== entry.start || changed.end !== entry.end;
  if (isMoved && (entry.source === "house" || entry.guests.length > 0)) {
    const people = accountsOf(store, entry).flatMap((accountId) => findSeat(store, accountId) ?? []);
    refuseClash(house, seat, people, changed, id);
  }
  // A moved appointment is to be answered again.
  const guests = isMoved ? entry.guests.map((guest) => ({ ...guest, answer: "" as const })) : entry.guests;
  const meeting_room_id = roomFor(store, entry.account_id, changed, entry.meeting_room_id);
  const now = entries.change(store, id, { ...changed, guests, meeting_room_id });
  if (isMoved) spread(house, now, seat, "moved");
}

/** Tells the House's own people what a client has made of an appointment, so that their calendars follow. */
function tellDesk(house: House, { member_id }: Seat, entry: Entry, did: string): void {
  const { store } = house;
  if (entry.source !== "house") return;
  for (const { account_id, role } of listSeats(store)) {
    if (!isHouseRole(role)) continue;
    tell(house, account_id, {
      event_type: "appointment.answered",
      category: "leads_viewings",
      title: `${findMember(store, member_id)?.name ?? "A client"} has ${did} an appointment`,
      body: `${entry.title}, ${writtenStart(entry)}`,
      target_panel_id: "calendar",
      entity_id: entry.id,
    });
  }
}

/** Takes an entry out of the calendar. Who is only invited takes it out of their own. */
export function removeEntry(house: House, seat: Seat, id: string) {
  const { store } = house;
  const viewing = findViewing(house, seat, id);
  const isOfHouse = isHouseRole(seat.role);
  if (viewing) {
    if (isOfHouse) viewingMoves.make(house, viewing.id, "cancel");
    else makeMove(house, viewingSteps, viewing.id, "cancel");
    return;
  }
  const entry = entries.find(store, id);
  const isGuest = entry?.status === "booked" && entry.account_id !== seat.account_id && isInvited(seat, entry);
  if (isGuest && !isOfHouse) {
    const others = entry.guests.filter((guest) => guest.member_id !== seat.member_id && guest.answer !== "cancelled");
    // Somebody else's call, and what others come to, goes on without them.
    if (others.length > 0 || entry.source === "own") answerAs(store, seat, entry, "cancelled");
    else entries.change(store, id, { status: "cancelled" });
    tellDesk(house, seat, entry, "cancelled");
    return;
  }
  requireChangeable(house, seat, id);
  spread(house, entries.change(store, id, { status: "cancelled" }), seat, "cancelled");
}

const answerAs = (store: Store, { member_id }: Seat, { id, guests }: Entry, answer: Guest["answer"]) =>
  entries.change(store, id, {
    guests: guests.map((guest) => (guest.member_id === member_id ? { ...guest, answer } : guest)),
  });

export function answerInvitation(house: House, seat: Seat, id: string, answer: "accepted" | "declined"): void {
  const { store } = house;
  const viewing = findViewing(house, seat, id);
  // The House's people find everybody's.
  if (viewing?.account_id === seat.account_id) return void viewings.change(store, viewing.id, { rsvp_status: answer });
  const entry = entries.find(store, id);
  if (entry?.status !== "booked" || !isInvited(seat, entry)) throw new Refusal(404, "You are not invited there.");
  answerAs(store, seat, entry, answer);
  tellDesk(house, seat, entry, answer);
}

/** What the client learns of a call's room. */
export function callGrant({ store }: House, { meeting_room_id }: Entry, room = rooms.require(store, meeting_room_id)) {
  return {
    meeting: { room_id: room.id, join_path: joinPath(room) },
    meeting_room_id: room.id,
    meeting_room_code: room.id,
    join_path: joinPath(room),
    join_url: joinPath(room),
  };
}

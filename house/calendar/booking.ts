import { isHouseRole } from "../../src/session/houseRoles";
import { asList, asText, firstText, type ReplyRecord } from "../../src/session/replyFields";
import { formatHouseTime, toHouseTime } from "../../src/ui/houseTime";
import { findSeat, type Seat } from "../accounts";
import { requireClient } from "../clients/clientRecords";
import { joinPath, openRoom, rooms } from "../meetings/rooms";
import { makeMove } from "../moves";
import { tell } from "../notifications/notifications";
import { queueMail } from "../outbox";
import { Refusal } from "../refusal";
import { viewingSteps } from "../requests/viewingMoves";
import { confirmViewing, readWindow, viewings } from "../requests/viewings";
import type { House } from "../sessions";
import { nextAppointmentId } from "./appointmentIds";
import { accountsOf, addressOf, type CalendarEntry, clashFor, type Entry, entries, guestOf } from "./entries";

/** The day's last second, for what fills whole days. */
const END_OF_DAY = "T23:59:59+04:00";
const isInstant = (text: string) => !Number.isNaN(Date.parse(text));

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

function readEntry(given: ReplyRecord): Omit<CalendarEntry, "source" | "guests" | "status" | "meeting_room_id"> {
  const texts = Object.fromEntries(TEXTS.map((name) => [name, asText(given[name]).trim()])) as Pick<
    CalendarEntry,
    (typeof TEXTS)[number]
  >;
  const kind = asText(given.kind) || "personal";
  return {
    title: asText(given.title).trim() || (kind === "block" ? "Blocked" : "Untitled"),
    ...readTimes(given),
    kind,
    modality: asText(given.modality) || (kind === "block" ? "block" : "in_person"),
    ...texts,
  };
}

const clashWords = (title = "another entry", start = "") =>
  `That time is taken by “${title}”, ${formatHouseTime(start)}. Choose another one.`;

/** Tells everybody who is invited, but for whoever did it: members in their bell, others by mail. */
function spread(house: House, entry: Entry, by: Seat | undefined, what: "invited" | "moved" | "cancelled"): void {
  const words = {
    invited: "You are invited",
    moved: "An appointment was moved",
    cancelled: "An appointment was cancelled",
  };
  const body = `${entry.title}, ${formatHouseTime(entry.start)}`;
  for (const accountId of accountsOf(house.store, entry)) {
    if (accountId === by?.account_id) continue;
    tell(house, accountId, {
      event_type: `appointment.${what}`,
      category: "leads_viewings",
      title: words[what],
      body,
      target_panel_id: "calendar",
      entity_id: entry.id,
    });
  }
  for (const { email, member_id } of entry.guests) {
    if (!member_id) queueMail(house.store, { to: email, subject: `${words[what]}: ${entry.title}`, text: body });
  }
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
  const clash = clashFor(store, seat && !isOfHouse ? [seat, ...people] : people, entry);
  if (clash) throw new Refusal(409, clashWords(clash.title, clash.start));
  const isVideo = entry.modality === "video_call";
  // Guests come without a host to admit them.
  const room =
    isVideo && openRoom(store, { account_id: seat?.account_id ?? "" }, { title: entry.title, waiting_room: false });
  const booked = entries.create(store, {
    ...entry,
    ...(isOfHouse && { id: nextAppointmentId(store) }),
    account_id: isOfHouse ? "" : seat.account_id,
    source: isOfHouse ? "house" : "own",
    status: "booked",
    guests,
    meeting_room_id: room ? room.id : "",
    location: entry.location || (isVideo ? "Video call" : ""),
  });
  spread(house, booked, seat, "invited");
  return booked;
}

/** What a member notes for themselves; it clashes with nothing. */
export const addOwn = ({ store }: House, { account_id }: Seat, given: ReplyRecord): Entry =>
  entries.create(store, {
    ...readEntry(given),
    account_id,
    source: "own",
    status: "booked",
    guests: [],
    meeting_room_id: "",
  });

/** An entry that the seat may change: its own, or with House rights any of the House's. */
function requireChangeable({ store }: House, seat: Seat, id: string): Entry {
  const entry = entries.find(store, id);
  const isOwn = entry?.account_id === seat.account_id;
  if (!entry || entry.status === "cancelled") throw new Refusal(404, "That entry is no longer in the calendar.");
  if (!isOwn && !(entry.source === "house" && isHouseRole(seat.role))) {
    throw new Refusal(403, "The House has booked that. Ask the Desk to move it.");
  }
  return entry;
}

const findViewing = ({ store }: House, seat: Seat, id: string) =>
  (isHouseRole(seat.role) ? viewings.all(store) : viewings.of(store, seat)).find(
    ({ appointment_id }) => appointment_id === id,
  );

/** Changes an entry, or moves it: only what is given. */
export function changeEntry(house: House, seat: Seat, id: string, given: ReplyRecord): void {
  const { store } = house;
  const viewing = findViewing(house, seat, id);
  if (viewing) {
    if (!isHouseRole(seat.role)) throw new Refusal(403, "The House has booked that. Ask the Desk to move it.");
    confirmViewing(store, viewing, readWindow(given.start, given.end));
    return;
  }
  const entry = requireChangeable(house, seat, id);
  const changed = { ...readEntry({ ...entry, ...given }) };
  const isMoved = changed.start !== entry.start || changed.end !== entry.end;
  if (isMoved && (entry.source === "house" || entry.guests.length > 0)) {
    const people = accountsOf(store, entry).flatMap((accountId) => findSeat(store, accountId) ?? []);
    const clash = clashFor(store, people, changed, id);
    if (clash) throw new Refusal(409, clashWords(clash.title, clash.start));
  }
  // A moved appointment is to be answered again.
  const guests = isMoved ? entry.guests.map((guest) => ({ ...guest, answer: "" as const })) : entry.guests;
  const now = entries.change(store, id, { ...changed, guests });
  if (isMoved) spread(house, now, seat, "moved");
}

/** Takes an entry out of the calendar. Who is only invited takes it out of their own. */
export function removeEntry(house: House, seat: Seat, id: string) {
  const { store } = house;
  const viewing = findViewing(house, seat, id);
  if (viewing) return makeMove(house, viewingSteps, viewing.id, "cancel", {});
  const entry = entries.find(store, id);
  const others = entry?.guests.filter(({ member_id }) => member_id !== seat.member_id) ?? [];
  const isGuest = entry?.account_id !== seat.account_id && entry && others.length < entry.guests.length;
  if (isGuest && !isHouseRole(seat.role) && entry.status !== "cancelled") {
    if (others.length > 0) return answerInvitation(house, seat, id, "declined");
    entries.change(store, id, { status: "cancelled" });
    return;
  }
  requireChangeable(house, seat, id);
  spread(house, entries.change(store, id, { status: "cancelled" }), seat, "cancelled");
}

export function answerInvitation(house: House, seat: Seat, id: string, answer: "accepted" | "declined"): void {
  const { store } = house;
  const viewing = findViewing(house, seat, id);
  if (viewing) return void viewings.change(store, viewing.id, { rsvp_status: answer });
  const entry = entries.find(store, id);
  if (!entry?.guests.some(({ member_id }) => member_id === seat.member_id)) {
    throw new Refusal(404, "You are not invited there.");
  }
  entries.change(store, id, {
    guests: entry.guests.map((guest) => (guest.member_id === seat.member_id ? { ...guest, answer } : guest)),
  });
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

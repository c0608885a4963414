import type { CalendarItem } from "../../src/market/calendar/records/calendarItem";
import { isHouseRole } from "../../src/session/houseRoles";
import { addDays, formatHouseTime, houseTimeText } from "../../src/ui/formats/houseTime";
import { findMember, findMemberByEmail, findSeat, type Seat, seatsOf } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { rooms } from "../meetings/rooms";
import { type Viewing, viewings } from "../requests/viewings";
import type { Store } from "../store";

/** Somebody who is invited: a member by their account, anybody else by their address alone. */
export interface Guest {
  email: string;
  member_id: string;
  /** Who has cancelled has it in their calendar no more. */
  answer: "" | "accepted" | "declined" | "cancelled";
}

/** An entry of the calendar, in House time. It belongs to the seat that made it, "" being the House. */
export interface CalendarEntry {
  title: string;
  start: string;
  end: string;
  all_day: boolean;
  kind: string;
  modality: string;
  location: string;
  agenda: string;
  notes: string;
  reason: string;
  deal_room_id: string;
  ref: string;
  /** The client in whose calendar the House has put it. */
  member_ref: string;
  status: "booked" | "cancelled";
  /** Who keeps it: the House, the member, or a calendar outside that both only read. */
  source: "house" | "own" | "outside";
  guests: readonly Guest[];
  meeting_room_id: string;
  google_event_id?: string;
  linked_appointment_id?: string;
}

export type Entry = Kept<CalendarEntry>;

export const entries = jsonRecords<CalendarEntry>("entry");

export const isBlock = ({ kind, modality }: Pick<CalendarEntry, "kind" | "modality">) =>
  kind === "block" || modality === "block";

/** When an entry begins, as people read it. */
export const writtenStart = ({ start = "", all_day }: Pick<CalendarItem, "start" | "all_day">) =>
  formatHouseTime(all_day ? start.slice(0, 10) : start);

/** An address as a guest: a member of the House by it is one at each of their seats. */
export const guestOf = (store: Store, email: string): Guest => ({
  email: email.trim().toLowerCase(),
  member_id: findMemberByEmail(store, email)?.id ?? "",
  answer: "",
});

/** The accounts of everybody who is invited. */
export const accountsOf = (store: Store, { guests }: Pick<CalendarEntry, "guests">): string[] =>
  guests.flatMap(({ member_id }) => (member_id ? seatsOf(store, member_id).map(({ account_id }) => account_id) : []));

const withRoom = (store: Store, roomId: string | undefined) =>
  roomId ? { meeting_room_id: roomId, meeting_join_token: rooms.find(store, roomId)?.join_token } : {};

/** A confirmed viewing as an appointment: one record, whatever happens to it. */
function viewingItem(store: Store, viewing: Kept<Viewing>): CalendarItem {
  const { appointment_id, confirmed_start_at, confirmed_end_at, viewing_format, location, ref, status } = viewing;
  return {
    id: appointment_id,
    title: `Viewing of ${ref}`,
    start: confirmed_start_at,
    end: confirmed_end_at,
    kind: "viewing",
    modality: viewing_format === "video" ? "video_call" : "in_person",
    location,
    listing_ref: ref,
    status,
    // Whoever asked for it has said yes already, until the House moves it.
    rsvp_status: viewing.rsvp_status ?? "accepted",
    ...withRoom(store, viewing.meeting_room_id),
  };
}

/** An entry as a seat sees it: nobody but the House reads the other guests' addresses. */
export function shownEntry(store: Store, seat: Seat, entry: Entry): CalendarItem {
  const { guests, source: _source, account_id, created_at: _created, member_ref, ...item } = entry;
  const own = guests.find(({ member_id }) => member_id === seat.member_id);
  const isOfHouse = isHouseRole(seat.role);
  const readsAll = isOfHouse || account_id === seat.account_id;
  return {
    ...item,
    attendees: (readsAll ? guests : own ? [own] : []).map(({ email }) => email),
    ...(own?.answer && { rsvp_status: own.answer }),
    // The House's people read whose answer it waits for, unless they are invited themselves.
    ...(isOfHouse && !own && member_ref && { member_ref }),
    ...withRoom(store, entry.meeting_room_id),
  };
}

export const isInvited = (seat: Seat, { guests }: CalendarEntry) =>
  guests.some(({ member_id, answer }) => member_id === seat.member_id && answer !== "cancelled");

export const standing = (store: Store) => entries.all(store).filter(({ status }) => status !== "cancelled");

/** Whether an entry takes up any of the time between two. */
const liesIn = ({ start = "", end = "" }: Pick<CalendarItem, "start" | "end">, from: string, until: string) =>
  start < until && end > from;
const beginOf = (day: string) => `${day}T00:00:00+04:00`;

/** The blocks in a seat's calendar, its own and those that the House has put there, or what of them touches a day. */
export const blocksOf = (store: Store, seat: Seat, day = ""): Entry[] =>
  standing(store).filter(
    (entry) =>
      isBlock(entry) &&
      (entry.account_id === seat.account_id || isInvited(seat, entry)) &&
      (!day || liesIn(entry, beginOf(day), beginOf(addDays(day, 1)))),
  );

/** The viewings that stand in a seat's calendar. */
export const confirmedViewings = (store: Store, seat: Seat): Kept<Viewing>[] =>
  (isHouseRole(seat.role) ? viewings.all(store) : viewings.of(store, seat)).filter(
    ({ appointment_id, status }) => appointment_id && (status === "accepted" || status === "rescheduled"),
  );

/** Everything of a seat's calendar that the House's lists hold, by who keeps it. */
export function itemsOf(store: Store, seat: Seat, source: CalendarEntry["source"]): CalendarItem[] {
  const isOfHouse = isHouseRole(seat.role);
  const isSeen = (entry: Entry) => {
    const isOwn = entry.account_id === seat.account_id;
    // What somebody else made and invited the member to stands among the appointments.
    if (entry.source === "own" && !isOwn) return source === "house" && isInvited(seat, entry);
    if (entry.source !== source) return false;
    return isOwn || (source === "house" && (isOfHouse || isInvited(seat, entry)));
  };
  const found = standing(store)
    .filter(isSeen)
    .map((entry) => shownEntry(store, seat, entry));
  if (source !== "house") return found;
  const seen = confirmedViewings(store, seat).map((viewing) => ({
    ...viewingItem(store, viewing),
    ...(isOfHouse && { member_ref: findSeat(store, viewing.account_id)?.ref }),
  }));
  return [...found, ...seen];
}

/** Those that touch so many days from a day on, or from now: what hasn't ended counts. */
export function within(items: readonly CalendarItem[], start: string, days: number): CalendarItem[] {
  const from = start ? beginOf(start) : houseTimeText(new Date());
  const until = beginOf(addDays(from.slice(0, 10), days));
  return items.filter((item) => liesIn(item, from, until));
}

/** A deadline takes nobody's time, and neither does what somebody has declined. */
const takesTime = ({ kind, rsvp_status }: CalendarItem) => kind !== "deadline" && rsvp_status !== "declined";

/** What keeps people from coming at that time: a blocked day, an appointment or a call. Personal entries never do. */
export function clashFor(
  store: Store,
  seats: readonly Seat[],
  { start, end }: Pick<CalendarEntry, "start" | "end">,
  except = "",
): CalendarItem | undefined {
  const taken = seats.flatMap((seat) => [
    ...itemsOf(store, seat, "own").filter(
      (item) => item.kind === "block" || item.modality === "block" || item.meeting_room_id,
    ),
    // The House's own people are never all taken by one appointment.
    ...(isHouseRole(seat.role) ? [] : itemsOf(store, seat, "house").filter(takesTime)),
  ]);
  return taken.find((item) => item.id !== except && liesIn(item, start, end));
}

export const addressOf = (store: Store, seat: Seat) => findMember(store, seat.member_id)?.email ?? "";

import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { nextAppointmentId } from "../calendar/appointmentIds";
import { listingBehind } from "../homes/listings";
import type { Listing } from "../homes/openingListings";
import { jsonRecords, type Kept } from "../jsonRecords";
import { openRoom } from "../meetings/rooms";
import { Refusal } from "../refusal";
import type { Store } from "../store";

/** A member's wish to see a home. Its times are the House's: "2027-01-05T16:00:00+04:00". */
export interface Viewing {
  /** The home. */
  ref: string;
  status: "received" | "acknowledged" | "pending_confirmation" | "accepted" | "rescheduled" | "cancelled" | "completed";
  viewing_format: "in_person" | "video" | "representative";
  notes: string;
  idempotency_key: string;
  requested_start_at: string;
  requested_end_at: string;
  proposed_start_at?: string;
  proposed_end_at?: string;
  /** "house", or the role of the member's seat. */
  proposed_by_role?: string;
  confirmed_start_at?: string;
  confirmed_end_at?: string;
  location?: string;
  house_note?: string;
  /** What the member wrote as they chose another time. */
  moving_note?: string;
  cancel_reason?: string;
  /** In the House's calendar; it stays the same when the viewing is moved. */
  appointment_id?: string;
  /** The member's answer there; agreeing on the time counts as yes. "" where the House has moved it since. */
  rsvp_status?: "" | "accepted" | "declined";
  /** Of one by video. */
  meeting_room_id?: string;
}

export const viewings = jsonRecords<Viewing>("viewing", "VW-1001");

const AN_HOUR = 3_600_000;
const HOUSE_OFFSET = 4 * AN_HOUR;
const houseTime = (at: number) => `${new Date(at + HOUSE_OFFSET).toISOString().slice(0, 19)}+04:00`;

/** When a viewing begins and ends, which must lie ahead. The Desk writes the House's own time and no end. */
export function readWindow(from: unknown, to?: unknown): { start: string; end: string } {
  const given = asText(from);
  const start = Date.parse(/T\d\d:\d\d$/.test(given) ? `${given}:00+04:00` : given);
  const end = to === undefined ? start + AN_HOUR : Date.parse(asText(to));
  if (!(end > start)) throw new Refusal(400, "Say when the viewing begins and ends.");
  if (start <= Date.now()) throw new Refusal(400, "A viewing lies ahead: choose a later time.");
  return { start: houseTime(start), end: houseTime(end) };
}

/** Puts a viewing into the House's calendar, or moves it there. */
export function confirmViewing(
  store: Store,
  viewing: Kept<Viewing>,
  { start, end }: { start: string; end: string },
  rsvp_status: Viewing["rsvp_status"] = "accepted",
) {
  const { building, community } = listingBehind(store, viewing.ref);
  const isVideo = viewing.viewing_format === "video";
  const room =
    isVideo &&
    !viewing.meeting_room_id &&
    openRoom(store, viewing, {
      title: `Viewing of ${viewing.ref}`,
      context_ref: viewing.ref,
      waiting_room: false,
    });
  return viewings.change(store, viewing.id, {
    confirmed_start_at: start,
    confirmed_end_at: end,
    rsvp_status,
    location: viewing.viewing_format === "video" ? "Video call" : `${building}, ${community}`,
    appointment_id: viewing.appointment_id ?? nextAppointmentId(store),
    ...(room && { meeting_room_id: room.id }),
  });
}

export const proposeWindow = (store: Store, { id }: Kept<Viewing>, given: ReplyRecord, by: string) => {
  const { start, end } = readWindow(given.proposed_start_at, given.proposed_end_at);
  return viewings.change(store, id, { proposed_start_at: start, proposed_end_at: end, proposed_by_role: by });
};

/** What was proposed last, else what the member asked for. */
export const agreedWindow = (viewing: Viewing) =>
  readWindow(
    viewing.proposed_start_at ?? viewing.requested_start_at,
    viewing.proposed_end_at ?? viewing.requested_end_at,
  );

const isFormat = (format: string): format is Viewing["viewing_format"] =>
  ["in_person", "video", "representative"].includes(format);

/** Asks for a viewing. A request that comes twice makes one, unless the first has been cancelled. */
export function requestViewing(store: Store, seat: Seat, { ref }: Listing, given: ReplyRecord): Kept<Viewing> {
  const viewing_format = asText(given.viewing_format);
  const idempotency_key = asText(given.idempotency_key) || crypto.randomUUID();
  if (!isFormat(viewing_format)) throw new Refusal(400, "Say how you would like to see the home.");
  const known = viewings
    .of(store, seat)
    .find((each) => each.idempotency_key === idempotency_key && each.status !== "cancelled");
  if (known) return known;
  const { start, end } = readWindow(given.requested_start_at, given.requested_end_at);
  return viewings.create(store, {
    account_id: seat.account_id,
    ref,
    status: "received",
    viewing_format,
    notes: asText(given.notes).trim(),
    idempotency_key,
    requested_start_at: start,
    requested_end_at: end,
  });
}

/** A viewing as its member sees it. */
export const shownViewing = ({ account_id: _account, idempotency_key: _key, ...viewing }: Kept<Viewing>) => viewing;

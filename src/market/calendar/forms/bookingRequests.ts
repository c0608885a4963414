import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { failureText } from "../../../session/requests/replyFailure";
import { asRecord, asText } from "../../../session/requests/replyFields";
import { editedOver } from "../../../session/requests/sameFields";
import { addDays, toHouseTime } from "../../../ui/formats/houseTime";
import { type CalendarItem, isBlockItem, isHouseAppointment, normalizeCalendarItem } from "../records/calendarItem";
import { findEntry, loadCalendarEvents } from "../records/calendarSources";
import { type BookingEntry, entryOf, isBlockEntry, lastDay, minutesOf, VIDEO_CALL } from "./bookingEntry";
import { houseSpan, movedSpan, ownSpan } from "./bookingTimes";
import type { OpenForm } from "./openForm";

const VIDEO_ROOM = "Zorv Qent Video Room";
const UNREACHABLE = "The House could not be reached.";
export const NOT_SAVED = "The calendar could not save that.";

/** The calendar's own sentence for whatever the House refuses; a lost connection has its words already. */
export const refusedWith =
  (sentence: string) =>
  (failure: unknown): string =>
    failure instanceof HouseRefusal && failure.status ? sentence : failureText(failure, UNREACHABLE);

/** The same for a booking, where a clash says with what. */
export function bookingRefused(failure: unknown): string {
  if (!(failure instanceof HouseRefusal) || failure.status !== 409) {
    return refusedWith("The House calendar refused that.")(failure);
  }
  const { detail } = failure.reply;
  return asText(asRecord(detail).message) || asText(detail) || "Time slot conflicts with an existing appointment.";
}

/** Sends a change; answers false where the House has no such thing. */
export async function sendIfThere(path: string, request: { method?: string; body?: object }): Promise<boolean> {
  try {
    await askHouse(path, { ...request, mayBeEmpty: true });
    return true;
  } catch (failure) {
    if (failure instanceof HouseRefusal && failure.status === 404) return false;
    throw failure;
  }
}

const pathTo = (list: string, { id }: CalendarItem) => `${list}/${encodeURIComponent(String(id))}`;
const APPOINTMENTS = "/calendar/appointments";
const houseList = (appointmentsOnly: boolean) => (appointmentsOnly ? APPOINTMENTS : "/calendar/events");
const ownList = (appointmentsOnly: boolean) => (appointmentsOnly ? `${APPOINTMENTS}/personal` : "/calendar/personal");

/** Fields that say nothing are left out. */
const given = (fields: Record<string, string>) =>
  Object.fromEntries(Object.entries(fields).flatMap(([name, text]) => (text.trim() ? [[name, text.trim()]] : [])));

const addressesIn = (text: string) => text.split(",").flatMap((piece) => (piece.includes("@") ? piece.trim() : []));

/** Books for the House: a block, a call with its room, or an appointment. */
export async function bookForHouse(entry: BookingEntry, kind: string, appointmentsOnly: boolean): Promise<void> {
  const { date, allDay, reason, modality } = entry;
  const span = houseSpan(entry);
  const title = entry.title.trim();
  const member = given({ member_ref: entry.memberRef });
  if (isBlockEntry(entry)) {
    const block = { title: title || reason || "Blocked / Out of Office", date, end_date: lastDay(entry), ...span };
    await askHouse(`${APPOINTMENTS}/block`, {
      body: { ...block, all_day: allDay, reason, ...member },
      mayBeEmpty: true,
    });
    return;
  }
  const attendees = addressesIn(entry.invitees);
  const booking = { title, ...span, kind, modality, ...given({ location: entry.location }), attendees, ...member };
  if (modality !== VIDEO_CALL) {
    await askHouse(houseList(appointmentsOnly), { body: booking, mayBeEmpty: true });
    return;
  }
  const { agenda, dealRoom } = entry;
  const call = {
    ...booking,
    duration_minutes: minutesOf(entry),
    location: entry.location.trim() || VIDEO_ROOM,
    ...given({ agenda, ref: dealRoom, deal_room_id: dealRoom }),
  };
  await askHouse(`${APPOINTMENTS}/video-call`, { body: call, mayBeEmpty: true });
}

/** Where an entry of the House is moved and cancelled. */
const housePath = (item: CalendarItem, appointmentsOnly: boolean) =>
  pathTo(houseList(appointmentsOnly || isHouseAppointment(item)), item);

export const moveForHouse = (form: OpenForm, item: CalendarItem, appointmentsOnly: boolean) =>
  askHouse(housePath(item, appointmentsOnly), { method: "PATCH", body: movedSpan(form), mayBeEmpty: true });

export const cancelForHouse = (item: CalendarItem, appointmentsOnly: boolean) =>
  sendIfThere(housePath(item, appointmentsOnly), { method: "DELETE" });

/** A refusal in the words of the step that it belongs to. */
async function said<Answer>(answer: Promise<Answer>, sentence: string): Promise<Answer> {
  try {
    return await answer;
  } catch (failure) {
    throw failure instanceof HouseRefusal && failure.status ? new Error(sentence) : failure;
  }
}

/** What a member's entry is called. */
export const nameOf = (entry: BookingEntry) =>
  entry.title.trim() || (isBlockEntry(entry) ? entry.reason || "Blocked" : "");

/** A field that was emptied is told, too, or it would keep what it held. */
function optional({ entry, begun, item }: OpenForm) {
  const fields = { location: entry.location, agenda: entry.agenda, deal_room_id: entry.dealRoom };
  const before = { location: begun.location, agenda: begun.agenda, deal_room_id: begun.dealRoom };
  const emptied = Object.entries(fields).filter(([name, text]) => item && !text.trim() && before[name as "agenda"]);
  return { ...Object.fromEntries(emptied.map(([name]) => [name, ""])), ...given(fields) };
}

/** So far may another window have moved an entry that is open here: some weeks, before the day it had and after. */
const [DAYS_BEFORE, DAYS_AROUND] = [21, 45];

/** An entry as it is by now, which was on this day. */
export const entryNow = (item: CalendarItem, day: string): Promise<CalendarItem | undefined> =>
  findEntry(({ id }) => id === item.id, DAYS_AROUND, addDays(day, -DAYS_BEFORE));

/** The House takes an entry as a whole: what was edited goes over it as it is by now. */
async function overEntry(form: OpenForm): Promise<OpenForm> {
  const { item, entry, begun } = form;
  const now = item && (await entryNow(item, begun.date));
  if (!now) return form;
  const there = entryOf(now);
  return { ...form, item: now, entry: editedOver(there, entry, begun), begun: there };
}

/** Whether a list may hold another entry of the same number. */
async function hasAnother(list: string, { id, start }: CalendarItem): Promise<boolean> {
  const from = addDays(toHouseTime(start).dateKey, -DAYS_BEFORE);
  const read = await loadCalendarEvents(`${list}?start=${from}&days=${DAYS_AROUND}`);
  if (read.kind !== "ok") return read.kind === "failed";
  return read.events.map(normalizeCalendarItem).some((other) => other.id === id && other.start !== start);
}

/**
 * Changes a member's own entry in the list that keeps it: another may have one of the same number. A call may be kept among
 * the House's appointments alone.
 */
async function changeOwn(item: CalendarItem, appointmentsOnly: boolean, request: { method: string; body?: object }) {
  const { list: shownIn = "" } = item;
  const own = new Set([ownList(appointmentsOnly), ownList(true)]);
  if (own.has(shownIn)) return sendIfThere(pathTo(shownIn, item), request);
  const isElsewhere = shownIn !== "" && !isBlockItem(item);
  for (const list of own) {
    if (isElsewhere && (await hasAnother(list, item))) continue;
    if (await sendIfThere(pathTo(list, item), request)) return true;
  }
  return isElsewhere && sendIfThere(pathTo(shownIn, item), request);
}

/** Adds a member's own entry, or changes it. Blocks and calls have routes of their own, where the House knows them. */
export async function saveOwn(opened: OpenForm, appointmentsOnly: boolean): Promise<void> {
  const form = await overEntry(opened);
  const { entry, item } = form;
  const { all_day = false, ...span } = ownSpan(form) ?? {};
  const { date, reason, modality } = entry;
  const isBlock = isBlockEntry(entry);
  const named = { title: nameOf(entry), ...span };
  if (!item && isBlock) {
    const block = { ...named, date, end_date: lastDay(entry), all_day, reason };
    const sent = sendIfThere(`${APPOINTMENTS}/block`, { body: block });
    if (await said(sent, "The calendar could not save that block.")) return;
  }
  if (!item && modality === VIDEO_CALL) {
    const { agenda, dealRoom } = entry;
    const call = {
      ...named,
      duration_minutes: minutesOf(entry),
      kind: "personal",
      location: entry.location.trim() || VIDEO_ROOM,
      ...given({ agenda, deal_room_id: dealRoom }),
    };
    const sent = sendIfThere(`${APPOINTMENTS}/video-call`, { body: call });
    if (await said(sent, "The calendar could not schedule that video call.")) return;
  }
  const kept = item && !isBlockItem(item) ? item.kind : "";
  const plain = { ...named, kind: isBlock ? "block" : kept || "personal", modality, all_day, ...optional(form) };
  const body = isBlock ? { ...plain, reason } : plain;
  const sent = item
    ? changeOwn(item, appointmentsOnly, { method: "PATCH", body })
    : sendIfThere(ownList(appointmentsOnly), { body });
  if (!(await said(sent, NOT_SAVED))) throw new Error(NOT_SAVED);
}

/** Takes a member's own entry out; one that is gone already is none the less done. */
export async function removeOwn(item: CalendarItem, appointmentsOnly: boolean): Promise<void> {
  const request = { method: "DELETE" };
  const isBlock = isBlockItem(item);
  if (isBlock && (await sendIfThere(pathTo(`${APPOINTMENTS}/block`, item), request))) return;
  if (await changeOwn(item, appointmentsOnly, request)) return;
  if (isBlock && (await sendIfThere(pathTo("/calendar/blocks", item), request))) return;
  if (await entryNow(item, toHouseTime(item.start).dateKey)) throw new Error(NOT_SAVED);
}

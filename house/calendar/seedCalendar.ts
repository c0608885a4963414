/*
 * Fills one member's calendar with sample entries laid out around the day of seeding. Most times
 * are counted in days from today's date in House time, and the entries go through one local helper
 * that completes them with defaults and stores them. An entry comes from the House, from the
 * member or from an outside calendar. The notary signing is written once in each of these ways,
 * and ids tie the three together.
 */
import { addDays, houseTimeText } from "../../src/ui/formats/houseTime";
import { findSeatByCode } from "../accounts";
import { openRoom } from "../meetings/rooms";
import type { Store } from "../store";
import { nextAppointmentId } from "./appointmentIds";
import { addressOf, type CalendarEntry, entries, guestOf } from "./entries";

/** A member's month: the House's appointments, their own entries, and days they keep free. */
export function seedCalendar(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  // Without this seat nothing is seeded, since the entries below need its account and its
  // reference.
  if (!layla) return;
  const { account_id } = layla;
  const today = houseTimeText(new Date()).slice(0, 10);
  // Takes a whole number of days and a clock time, and fixes the offset at +04:00. Seeded on the
  // 10th, at(2, "11:00") is 11:00 on the 12th.
  const at = (days: number, time: string) => `${addDays(today, days)}T${time}:00+04:00`;
  const guest = guestOf(store, addressOf(store, layla));
  // The given members are spread last and win over the defaults, so a title and two times alone
  // make a booked, personal, in-person entry of the member's own. A House entry belongs to no
  // account: its account_id is empty and member_ref names the member instead.
  const add = (given: Partial<CalendarEntry> & Pick<CalendarEntry, "title" | "start" | "end"> & { id?: string }) =>
    entries.create(store, {
      account_id: given.source === "house" ? "" : account_id,
      all_day: false,
      kind: "personal",
      modality: "in_person",
      location: "",
      agenda: "",
      notes: "",
      reason: "",
      deal_room_id: "",
      ref: "",
      status: "booked",
      source: "own",
      guests: [],
      meeting_room_id: "",
      member_ref: given.source === "house" ? layla.ref : "",
      ...given,
    });
  const house = { source: "house", kind: "meeting", guests: [guest] } as const;
  const accepted = { ...house, guests: [{ ...guest, answer: "accepted" }] } as const;

  const review = nextAppointmentId(store);
  add({
    ...house,
    id: review,
    title: "Year-end review with the Desk",
    start: at(2, "11:00"),
    end: at(2, "12:00"),
    location: "The House, Downtown",
  });

  // Counted from the present moment and not from a day, so the call starts 40 minutes after
  // seeding and lasts 30, even across midnight.
  const soon = houseTimeText(new Date(Date.now() + 40 * 60_000));
  const later = houseTimeText(new Date(Date.now() + 70 * 60_000));
  // The room has to exist before the entry, which keeps the room's id.
  const room = openRoom(store, { account_id: "" }, { title: "Terms of the villa", waiting_room: false });
  add({
    ...accepted,
    id: nextAppointmentId(store),
    title: "Terms of the villa",
    start: soon,
    end: later,
    modality: "video_call",
    location: "Video call",
    meeting_room_id: room.id,
  });

  // Kept in a variable because the member's own note further down links to this appointment.
  const notary = nextAppointmentId(store);
  add({
    ...accepted,
    id: notary,
    title: "Signing at the notary",
    start: at(6, "10:00"),
    end: at(6, "11:30"),
    location: "Al Barsha",
    google_event_id: "outside-notary",
  });
  // Its id equals the google_event_id of the House's appointment above, which marks both as the
  // same event. Change the two together.
  add({
    id: "outside-notary",
    source: "outside",
    title: "Signing at the notary",
    start: at(6, "10:00"),
    end: at(6, "11:30"),
  });
  add({
    title: "Notary: bring both passports",
    start: at(6, "10:00"),
    end: at(6, "11:30"),
    linked_appointment_id: notary,
  });

  add({
    ...accepted,
    id: nextAppointmentId(store),
    title: "Handover, Saffron Quay 1804",
    kind: "milestone",
    start: at(13, "09:30"),
    end: at(13, "11:00"),
  });
  // An all-day entry still has a start and an end: it runs from midnight to the last second of the
  // same day.
  add({
    ...accepted,
    id: nextAppointmentId(store),
    title: "Service charge due",
    kind: "deadline",
    all_day: true,
    start: at(18, "00:00"),
    end: `${addDays(today, 18)}T23:59:59+04:00`,
  });
  add({ source: "outside", title: "Dinner with the Odehs", start: at(4, "20:00"), end: at(4, "23:00") });
  add({ title: "Dentist", start: at(1, "16:00"), end: at(1, "16:45"), location: "Jumeirah" });
  add({ title: "School play", start: at(9, "17:30"), end: at(9, "19:00") });
  add({ title: "Call the gardener", start: at(3, "09:00"), end: at(3, "09:15"), modality: "phone" });

  // Over the month's end, wherever that is.
  const monthEnd = addDays(`${addDays(`${today.slice(0, 7)}-28`, 4).slice(0, 7)}-01`, -1);
  // The month's length need not be known: the 28th plus 4 days falls in the next month, and the
  // day before that month's first is the end of this one. In a month of 30 days that gives the
  // 2nd, the 1st and then the 30th, so the block covers four days, from the 29th to the 2nd.
  add({
    title: "Travel",
    kind: "block",
    modality: "block",
    all_day: true,
    reason: "With the family",
    start: `${addDays(monthEnd, -1)}T00:00:00+04:00`,
    end: `${addDays(monthEnd, 2)}T23:59:59+04:00`,
  });
}

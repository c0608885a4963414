import { HOUSE_TZ, houseDayAndTime, houseInstant, houseTimeText } from "../../ui/formats/houseTime";

/** The times that a member may ask for, as the House words them. */
export const VIEWING_SLOTS: Readonly<Record<string, string>> = {
  "Morning (10:00 GST)": "10:00",
  "Midday (13:00 GST)": "13:00",
  "Afternoon (16:00 GST)": "16:00",
  "Private Evening Viewing": "18:30",
};

const FIRST_TIME = "10:00";
const LENGTH = 60;
const SHORTEST = 15;
const DAY_MS = 86_400_000;

export const tomorrowInDubai = () => houseDayAndTime(new Date(Date.now() + DAY_MS)).day;

const isReadable = (instant: Date) => !Number.isNaN(instant.getTime());

/** The time of a slot; a time is its own slot. */
function viewingSlotTime(slot: string): string {
  if (Object.hasOwn(VIEWING_SLOTS, slot)) return VIEWING_SLOTS[slot] ?? FIRST_TIME;
  return /^\d{2}:\d{2}$/.test(slot) ? slot : FIRST_TIME;
}

/** When a viewing begins and ends, on the House's clock wherever the member is. */
export function buildViewingWindow(day: string, slot: string, minutes = LENGTH): { start: string; end: string } {
  const isDay = /^\d{4}-\d{2}-\d{2}$/.test(day.trim());
  const asked = houseInstant(isDay ? day.trim() : tomorrowInDubai(), viewingSlotTime(slot));
  const start = isReadable(asked) ? asked : houseInstant(tomorrowInDubai(), FIRST_TIME);
  const end = new Date(start.getTime() + Math.max(SHORTEST, minutes || LENGTH) * 60_000);
  return { start: houseTimeText(start), end: houseTimeText(end) };
}

/** The day and time of an instant, as an editor begins with them. */
export function splitDubaiDateTime(value: string | undefined): { day: string; time: string } {
  const instant = new Date(value ?? "");
  return isReadable(instant) ? houseDayAndTime(instant) : { day: tomorrowInDubai(), time: FIRST_TIME };
}

const dayFormat = new Intl.DateTimeFormat("en-GB", {
  timeZone: HOUSE_TZ,
  weekday: "short",
  day: "2-digit",
  month: "short",
  year: "numeric",
});

/** A viewing's time to be read, such as "Thu, 24 Dec 2026, 18:30–19:30 GST". */
export function formatViewingWindow(start: string | undefined, end?: string): string {
  const begins = new Date(start ?? "");
  if (!isReadable(begins)) return "Pending schedule";
  const ends = new Date(end ?? "");
  const until = isReadable(ends) ? `–${houseDayAndTime(ends).time}` : "";
  return `${dayFormat.format(begins).replace("Sept", "Sep")}, ${houseDayAndTime(begins).time}${until} GST`;
}

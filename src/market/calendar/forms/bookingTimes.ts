import { houseInstant } from "../../../ui/formats/houseTime";
import { type BookingEntry, isBlockEntry, lengthOf, minutesOf } from "./bookingEntry";
import type { OpenForm } from "./openForm";

/** When something begins and ends, as the House is told it. */
export interface Span {
  start: string;
  end: string;
}

const FROM_MIDNIGHT = "T00:00:00+04:00";
const TO_MIDNIGHT = "T23:59:59+04:00";

const utc = (text: string | undefined) => {
  const instant = new Date(text ?? "");
  return Number.isNaN(instant.getTime()) ? (text ?? "") : instant.toISOString();
};

/** From a day's hour on; undefined while a field can't be read. */
function timedSpan({ date, time }: BookingEntry, minutes: number): Span | undefined {
  const start = houseInstant(date, time);
  if (Number.isNaN(start.getTime())) return undefined;
  return { start: start.toISOString(), end: new Date(start.getTime() + minutes * 60_000).toISOString() };
}

/** Whole days in House time; undefined while one of them is missing. */
export function wholeDays({ date, endDate }: BookingEntry): Span | undefined {
  return date && endDate ? { start: date + FROM_MIDNIGHT, end: endDate + TO_MIDNIGHT } : undefined;
}

/** When the House's new entry is. */
export const houseSpan = (entry: BookingEntry): Span | undefined =>
  isBlockEntry(entry) && entry.allDay ? wholeDays(entry) : timedSpan(entry, minutesOf(entry));

/** Where the House's entry is moved to; it keeps its length. One of whole days has no hour. */
export const movedSpan = ({ entry, item = {} }: OpenForm): Span | undefined =>
  timedSpan(entry.allDay ? { ...entry, time: "00:00" } : entry, lengthOf(item) ?? 60);

const TIMES = ["date", "endDate", "time", "minutes", "allDay"] as const;

/** When a member's entry is. Nobody has touched the times of one that is only renamed, so they stay as they are. */
export function ownSpan({ entry, begun, item }: OpenForm): (Span & { all_day: boolean }) | undefined {
  if (item && TIMES.every((name) => entry[name] === begun[name])) {
    return { start: utc(item.start), end: utc(item.end), all_day: entry.allDay };
  }
  const all_day = isBlockEntry(entry) && entry.allDay;
  const span = all_day ? wholeDays(entry) : timedSpan(entry, minutesOf(entry));
  return span && { start: utc(span.start), end: utc(span.end), all_day };
}

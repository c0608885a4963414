import { asNumber, firstText } from "../../../session/requests/replyFields";
import { addDays } from "../../../ui/formats/houseTime";
import { lastDayOf } from "../records/calendarDays";
import { type CalendarItem, isBlockItem, isVideoItem } from "../records/calendarItem";

/** What a form for an entry holds, the House's and the member's own. Days and times are the House's. */
export interface BookingEntry {
  title: string;
  date: string;
  /** The last of a block's whole days, which it keeps while it is at an hour: see `lastDay`. */
  endDate: string;
  time: string;
  /** "" for an entry that fills whole days. */
  minutes: string;
  modality: string;
  /** One of the House's own; members' entries have none to choose. */
  kind: string;
  allDay: boolean;
  reason: string;
  agenda: string;
  dealRoom: string;
  invitees: string;
  location: string;
  memberRef: string;
}

export const BLOCK = "block";
export const VIDEO_CALL = "video_call";
const OUT_OF_OFFICE = "Out of Office";
const BLOCK_TITLE = "Out of Office / Blocked";
const TIME = "10:00";
const AN_HOUR = "60";

export const isBlockEntry = ({ modality }: BookingEntry) => modality === BLOCK;

const EMPTY: BookingEntry = {
  title: "",
  date: "",
  endDate: "",
  time: TIME,
  minutes: AN_HOUR,
  modality: "in_person",
  kind: "meeting",
  allDay: false,
  reason: OUT_OF_OFFICE,
  agenda: "",
  dealRoom: "",
  invitees: "",
  location: "",
  memberRef: "",
};

/** An entry in another mode. What filled whole days gets a time once it no longer does. */
export function inMode(entry: BookingEntry, modality: string, isHouse: boolean): BookingEntry {
  const isBlock = modality === BLOCK;
  const wasBlock = entry.kind === BLOCK;
  const changed = { ...entry, modality, kind: isBlock ? BLOCK : wasBlock ? "meeting" : entry.kind };
  if (isHouse) return changed;
  if (isBlock) return { ...changed, allDay: true, title: entry.title.trim() ? entry.title : BLOCK_TITLE };
  return atATime({ ...changed, title: entry.title === BLOCK_TITLE ? "" : entry.title });
}

/** An entry of whole days begins at an hour, once its time or its length is changed. */
export const atATime = (entry: BookingEntry): BookingEntry => ({
  ...entry,
  allDay: false,
  time: entry.time || TIME,
  minutes: entry.minutes || AN_HOUR,
});

/** The same on another first day. A block keeps its length. */
export function onDay(entry: BookingEntry, date: string): BookingEntry {
  const days = Math.round((Date.parse(entry.endDate) - Date.parse(entry.date)) / 86_400_000);
  return { ...entry, date, endDate: days > 0 ? addDays(date, days) : date };
}

/** From another first day, whole days keep their last one, unless it would lie before. */
export const fromDay = (entry: BookingEntry, date: string): BookingEntry =>
  entry.allDay ? { ...entry, date, endDate: entry.endDate < date ? date : entry.endDate } : onDay(entry, date);

/** The day on which a block ends. What is at an hour lies on one day. */
export const lastDay = ({ allDay, date, endDate }: BookingEntry) => (allDay ? endDate : date);

export function newEntry(day: string, modality: string, isHouse: boolean): BookingEntry {
  const entry = { ...EMPTY, date: day, endDate: day };
  return modality ? { ...inMode(entry, modality, isHouse), allDay: modality === BLOCK } : entry;
}

/** How long an entry takes, in minutes; undefined where it doesn't say so. */
export function lengthOf({ start = "", end = "" }: CalendarItem): number | undefined {
  const minutes = (Date.parse(end) - Date.parse(start)) / 60_000;
  return minutes > 0 ? minutes : undefined;
}

export function entryOf(item: CalendarItem): BookingEntry {
  const { start = "", all_day } = item;
  const allDay = all_day === true;
  const isBlock = isBlockItem(item);
  const known = isBlock ? BLOCK : isVideoItem(item) ? VIDEO_CALL : firstText(item, "modality");
  return {
    ...EMPTY,
    title: firstText(item, "title"),
    date: start.slice(0, 10),
    endDate: lastDayOf(item) || start.slice(0, 10),
    time: allDay ? "" : start.slice(11, 16) || TIME,
    minutes: allDay ? "" : String(lengthOf(item) ?? AN_HOUR),
    modality: known || EMPTY.modality,
    kind: isBlock ? BLOCK : firstText(item, "kind") || EMPTY.kind,
    allDay,
    reason: firstText(item, "block_reason", "reason") || OUT_OF_OFFICE,
    agenda: firstText(item, "agenda", "description"),
    dealRoom: firstText(item, "deal_room_id", "listing_ref"),
    location: firstText(item, "location"),
  };
}

export const minutesOf = ({ minutes }: BookingEntry) => asNumber(minutes) ?? Number(AN_HOUR);

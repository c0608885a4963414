import { firstText } from "../../../session/requests/replyFields";
import { addDays, dateWriter, toHouseTime } from "../../../ui/formats/houseTime";
import type { CalendarItem } from "./calendarItem";

/** No entry is drawn on more days. */
const MOST_DAYS = 62;
/** Whether a text names a day that there is: some browsers take 31 February for one in March, others for none. */
export const isDay = (key: string) =>
  /^\d{4}-\d{2}-\d{2}$/.test(key) && !Number.isNaN(Date.parse(`${key}T12:00Z`)) && addDays(key, 0) === key;

/** The days that an entry lies on. One that ends at midnight doesn't touch the day that begins then. */
export function daysSpanned(item: CalendarItem): string[] {
  const { dateKey: first } = toHouseTime(firstText(item, "start", "start_date", "date"));
  if (!first) return [];
  const { dateKey: end, timeKey } = toHouseTime(firstText(item, "end", "end_date"));
  if (!isDay(first) || !isDay(end) || end <= first) return [first];
  const last = !item.all_day && timeKey === "00:00" ? addDays(end, -1) : end;
  const days = [first];
  for (let day = addDays(first, 1); day <= last && days.length < MOST_DAYS; day = addDays(day, 1)) days.push(day);
  return days;
}

/** The last of them, also of an entry that is too long to be drawn whole. */
export const lastDayOf = (item: CalendarItem) =>
  item.all_day ? toHouseTime(item.end).dateKey : (daysSpanned(item).at(-1) ?? "");

const daysFrom = (first: Date, count: number) =>
  Array.from({ length: count }, (_, at) => new Date(first.getFullYear(), first.getMonth(), first.getDate() + at));

const mondayOf = (date: Date) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() - ((date.getDay() + 6) % 7));

/** Six whole weeks around a date's month, Monday first. */
export const monthGrid = (date: Date): Date[] =>
  daysFrom(mondayOf(new Date(date.getFullYear(), date.getMonth(), 1)), 42);
export const weekDays = (date: Date): Date[] => daysFrom(mondayOf(date), 7);

const longDay = dateWriter("en-GB", {
  timeZone: "UTC",
  weekday: "long",
  day: "numeric",
  month: "long",
  year: "numeric",
});

/** "THURSDAY, 24 DECEMBER 2026"; what is no day stands as it is. */
export const dayTitle = (key: string) => (isDay(key) ? longDay(new Date(`${key}T12:00:00Z`)).toUpperCase() : key);

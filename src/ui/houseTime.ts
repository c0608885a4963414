/** The House keeps Gulf Standard Time wherever its members are. */
export const HOUSE_TZ = "Asia/Dubai";

const houseDate = new Intl.DateTimeFormat("en-GB", {
  timeZone: HOUSE_TZ,
  day: "2-digit",
  month: "short",
  year: "numeric",
});

/** A date as the House writes it, such as "05 Jul 2026"; a text that is no date gives its first ten characters. */
export function formatDubaiDate(value: string | number | Date | null | undefined): string {
  if (value === null || value === undefined || value === "") return "";
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? String(value).slice(0, 10) : houseDate.format(date).replace("Sept", "Sep");
}

const houseMonth = new Intl.DateTimeFormat("en-GB", { timeZone: HOUSE_TZ, month: "short", year: "numeric" });

/** A month of a register, "2026-02", as a person writes it: "Feb 2026". Any other text stands as it is. */
export const formatMonth = (month: string) =>
  /^\d{4}-(0[1-9]|1[0-2])$/.test(month) ? houseMonth.format(new Date(month)).replace("Sept", "Sep") : month;

/** An ISO time in UTC to the minute, such as "2026-11-02 10:30 UTC". */
export const formatUtcMinute = (isoTime: string) => `${isoTime.slice(0, 16).replace("T", " ")} UTC`;

const utcDateTime = new Intl.DateTimeFormat("en-GB", {
  timeZone: "UTC",
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
  hourCycle: "h23",
  timeZoneName: "short",
});

const ownDateTime = new Intl.DateTimeFormat(undefined, {
  month: "short",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
});

/** A text that is no date stands as it is. */
function written(value: string | number | Date | null | undefined, format: (date: Date) => string): string {
  if (value === null || value === undefined || value === "") return "—";
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? String(value) : format(date);
}

/** A time as legal records state it, such as "02 Nov 2026, 14:05 UTC". */
export const formatUtcDateTime = (value: string | number | Date | null | undefined) =>
  written(value, (date) => utcDateTime.format(date).replace("Sept", "Sep"));

/** A time in the member's own language and time zone, such as "Nov 02, 14:05". */
export const formatOwnDateTime = (value: string | null | undefined) => written(value, ownDateTime.format);

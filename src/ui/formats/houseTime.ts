/** The House keeps Gulf Standard Time wherever its members are. */
export const HOUSE_TZ = "Asia/Dubai";

/** The instant of a day, "2026-12-24", and a time, "18:30", on the House's clock. */
export const houseInstant = (day: string, time: string) => new Date(`${day}T${time}:00+04:00`);

/** An instant as the House writes it to be read by machines: "2026-12-24T18:30:00+04:00". */
export const houseTimeText = (instant: Date) =>
  `${new Date(instant.getTime() + 4 * 3_600_000).toISOString().slice(0, 19)}+04:00`;

/** The day and the time of an instant on the House's clock, as the fields for them hold it. */
export function houseDayAndTime(instant: Date): { day: string; time: string } {
  const text = houseTimeText(instant);
  return { day: text.slice(0, 10), time: text.slice(11, 16) };
}

const ZONE = /(?:Z|[+-]\d{2}:?\d{2})$/i;
const WALL_CLOCK = /^(\d{4}-\d{2}-\d{2})[T\s](\d{2}:\d{2})(:\d{2})?/;
const HOUSE_ZONE = /\+04:?00$/;

/**
 * A record's time on the House's clock, with its day and its hour. Without a zone it is on that clock already; a text that
 * is no time keeps itself, and lies on no real day.
 */
export function toHouseTime(text: string | null | undefined): {
  dateKey: string;
  timeKey: string;
  isoNormalized: string;
} {
  const given = text?.trim() ?? "";
  if (!given) return { dateKey: "", timeKey: "00:00", isoNormalized: "" };
  if (/^\d{4}-\d{2}-\d{2}$/.test(given)) {
    return { dateKey: given, timeKey: "00:00", isoNormalized: `${given}T00:00:00+04:00` };
  }
  const [, day = "", time = "", seconds = ":00"] = WALL_CLOCK.exec(given) ?? [];
  if (day && (!ZONE.test(given) || HOUSE_ZONE.test(given))) {
    return { dateKey: day, timeKey: time, isoNormalized: `${day}T${time}${seconds}+04:00` };
  }
  const instant = new Date(given);
  if (Number.isNaN(instant.getTime())) {
    return {
      dateKey: given.slice(0, 10),
      timeKey: given.length >= 16 ? given.slice(11, 16) : "00:00",
      isoNormalized: given,
    };
  }
  const isoNormalized = houseTimeText(instant);
  return { dateKey: isoNormalized.slice(0, 10), timeKey: isoNormalized.slice(11, 16), isoNormalized };
}

const twoDigits = (number: number) => String(number).padStart(2, "0");

/** The day of a date where the member is, "2026-12-24". */
export const toDateKey = (date: Date) =>
  `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;

/** A day so many days later or earlier. Days are counted on the calendar: no change of clocks moves them. */
export function addDays(day: string, count: number): string {
  const date = new Date(`${day}T12:00:00Z`);
  if (Number.isNaN(date.getTime())) return day;
  date.setUTCDate(date.getUTCDate() + count);
  return date.toISOString().slice(0, 10);
}

/** Such a word would change places with the figures after it, unless it is set apart. */
const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;

/**
 * Writes dates in one way, and always the calendar's that the House keeps: some languages count months by another. The
 * first such rule takes a browser long to make, so it waits for a date: what a page shows first has none.
 */
export function dateWriter(language: string | undefined, parts: Intl.DateTimeFormatOptions): (date: Date) => string {
  let rule: Intl.DateTimeFormat | undefined;
  return (date) => {
    rule ??= new Intl.DateTimeFormat(language, { calendar: "gregory", ...parts });
    const text = rule.format(date);
    return RIGHT_TO_LEFT.test(text) ? `\u2068${text}\u2069` : text;
  };
}

const houseDate = dateWriter("en-GB", {
  timeZone: HOUSE_TZ,
  day: "2-digit",
  month: "short",
  year: "numeric",
});

/** A date as the House writes it, such as "05 Jul 2026"; a text that is no date gives its first ten characters. */
export function formatDubaiDate(value: string | number | Date | null | undefined): string {
  if (value === null || value === undefined || value === "") return "";
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? String(value).slice(0, 10) : houseDate(date).replace("Sept", "Sep");
}

const ISO_TIME = /^\d{4}-\d{2}-\d{2}(?:T\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?<zone>Z|[+-]\d{2}:?\d{2})?)?$/;

/**
 * A record's day or time as people write it, on the House's clock: "23 Dec 2026, 17:03". A time without a zone is on that
 * clock already. Any other text stands as it is.
 */
export function formatHouseTime(text: string): string {
  const match = ISO_TIME.exec(text);
  const isDay = text.length === 10;
  const instant = new Date(isDay || match?.groups?.zone ? text : `${text}+04:00`);
  if (!match || Number.isNaN(instant.getTime())) return text;
  return isDay ? formatDubaiDate(instant) : `${formatDubaiDate(instant)}, ${houseDayAndTime(instant).time}`;
}

const houseMonth = dateWriter("en-GB", { timeZone: HOUSE_TZ, month: "short", year: "numeric" });

/** A month of a register, "2026-02", as a person writes it: "Feb 2026". Any other text stands as it is. */
export const formatMonth = (month: string) =>
  /^\d{4}-(0[1-9]|1[0-2])$/.test(month) ? houseMonth(new Date(month)).replace("Sept", "Sep") : month;

const toTheMinute = (isoTime: string, between = " ") => isoTime.slice(0, 16).replace("T", between);

/** A time that names its zone, written anew; any other as it is. */
function zonedTime(isoTime: string, write: (instant: Date) => string): string {
  const instant = new Date(ZONE.test(isoTime) ? isoTime : "");
  return Number.isNaN(instant.getTime()) ? isoTime : write(instant);
}

/** An ISO time to the minute, "2026-11-02 10:30": one that names its zone on the House's clock, any other as it was written. */
export const formatIsoMinute = (isoTime: string, between = " ") =>
  toTheMinute(zonedTime(isoTime, houseTimeText), between);

/** The day of an ISO time, "2026-11-02", likewise. */
export const formatIsoDay = (isoTime: string) => formatIsoMinute(isoTime).slice(0, 10);

/** A time in UTC that says so, such as "2026-11-02 10:30 UTC". */
export const formatUtcMinute = (isoTime: string) =>
  `${toTheMinute(zonedTime(isoTime, (instant) => instant.toISOString()))} UTC`;

const utcDateTime = dateWriter("en-GB", {
  timeZone: "UTC",
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
  hourCycle: "h23",
  timeZoneName: "short",
});

const ownDateTime = dateWriter(undefined, {
  month: "short",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
});

/** A day that comes without a time is that day everywhere, not the one before it in America. */
export const wholeDayAnywhere = <Value>(value: Value) =>
  typeof value === "string" && /^\d{4}-\d{2}-\d{2}$/.test(value) ? `${value}T12:00` : value;

/** A time in the given writing, "—" for none. A text that is no date stands as it is. */
export function writtenTime(value: string | number | Date | null | undefined, format: (date: Date) => string): string {
  if (value === null || value === undefined || value === "") return "—";
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? String(value) : format(date);
}

/** A time as legal records state it, such as "02 Nov 2026, 14:05 UTC". */
export const formatUtcDateTime = (value: string | number | Date | null | undefined) =>
  writtenTime(value, (date) => utcDateTime(date).replace("Sept", "Sep"));

/** A time in the member's own language and time zone, such as "Nov 02, 14:05". */
export const formatOwnDateTime = (value: string | null | undefined) => writtenTime(value, ownDateTime);

/** For a view whose times are the member's own, to say so once: empty where their device keeps the House's clock. */
export const yourTime = (): string => (new Date().getTimezoneOffset() === -4 * 60 ? "" : "your time");

const ownBeginning = dateWriter("en-GB", {
  weekday: "short",
  day: "2-digit",
  month: "short",
  hour: "2-digit",
  minute: "2-digit",
});

/** When something begins, in the member's own time zone: "Thu, 24 Dec, 11:00". */
export const formatOwnBeginning = (value: string | null | undefined) =>
  writtenTime(value, (date) => ownBeginning(date).replace("Sept", "Sep"));

const ownMinute = dateWriter("en-GB", { day: "2-digit", month: "short", hour: "2-digit", minute: "2-digit" });

/** The same without the weekday, for what has been written: "23 Dec, 08:30". */
export const formatOwnMinute = (value: string | null | undefined) =>
  writtenTime(value, (date) => ownMinute(date).replace("Sept", "Sep"));

const wholeDay = dateWriter("en-GB", { timeZone: HOUSE_TZ, weekday: "short", day: "2-digit", month: "short" });

/** The House's day of what fills it, "Thu, 24 Dec", wherever the member is. */
export const formatWholeDay = (value: string | null | undefined) =>
  writtenTime(value, (date) => wholeDay(date).replace("Sept", "Sep"));

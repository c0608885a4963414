import { addDays, toDateKey } from "../../../ui/formats/houseTime";

/** What an instruction is read against. */
export interface InstructionReference {
  /** The member's day, "2026-12-24"; by default the device's. */
  today?: string;
  tomorrowIso?: string;
  /** The day that is open in the calendar, or "". */
  selectedDay?: string;
  /** Lies in the month on screen: a day without a year has its year. */
  anchor?: Date;
  /** Nobody orders what is long gone: a day without a year is the next one, unless it was within the last month. */
  isAhead?: boolean;
  /** In House time. Whoever names an hour that is over may mean another one, or tell of it. */
  now?: string;
}

export interface InstructionDays {
  targetDate: string;
  /** Never before the first one. */
  targetEndDate: string;
  /** The words name a day. */
  explicitDate: boolean;
}

const MONTH_NUMBERS: Readonly<Record<string, number>> = {
  jan: 1,
  january: 1,
  feb: 2,
  february: 2,
  mar: 3,
  march: 3,
  apr: 4,
  april: 4,
  may: 5,
  jun: 6,
  june: 6,
  jul: 7,
  july: 7,
  aug: 8,
  august: 8,
  sep: 9,
  sept: 9,
  september: 9,
  oct: 10,
  october: 10,
  nov: 11,
  november: 11,
  dec: 12,
  december: 12,
};

const WEEKDAY_NUMBERS: Readonly<Record<string, number>> = {
  sun: 0,
  sunday: 0,
  mon: 1,
  monday: 1,
  tue: 2,
  tues: 2,
  tuesday: 2,
  wed: 3,
  wednesday: 3,
  thu: 4,
  thur: 4,
  thurs: 4,
  thursday: 4,
  fri: 5,
  friday: 5,
  sat: 6,
  saturday: 6,
};

const anyOf = (words: Readonly<Record<string, number>>) => `(${Object.keys(words).join("|")})\\b`;

const ISO = "\\b\\d{4}-\\d{2}-\\d{2}\\b";
const TO = "(?:to\\b|through\\b|until\\b|[-–—])";
const MONTH = `${anyOf(MONTH_NUMBERS)}\\.?`;
/** The hour in "5 March 10:30" is no day of March. */
const DAY = "(\\d{1,2})(?:st|nd|rd|th)?\\b(?!:\\d|\\s*[ap]\\.?m\\b)";
const YEAR = "(?:,?\\s*(\\d{4})\\b)?";

/** The ways in which a day is written, for whoever looks for one or takes it out of a text. */
export const WRITTEN_DAYS = {
  month: MONTH,
  monthAndDay: `\\b(?:${MONTH}\\s+${DAY}|${DAY}\\s+(?:of\\s+)?${MONTH})`,
  iso: ISO,
  isoRange: `${ISO}(?:\\s*${TO}\\s*${ISO})?`,
  monthFirst: `\\b${MONTH}\\s+${DAY}${YEAR}`,
  dayFirst: `\\b${DAY}\\s+(?:of\\s+)?${MONTH}${YEAR}`,
  numeric: "\\b(\\d{1,2})[/-](\\d{1,2})[/-](\\d{4})\\b",
  weekday: anyOf(WEEKDAY_NUMBERS),
} as const;

const isoDays = new RegExp(ISO, "g");
const numericDay = new RegExp(WRITTEN_DAYS.numeric);
const monthRange = new RegExp(`\\b${MONTH}\\s+${DAY}\\s*${TO}\\s*(?:${MONTH}\\s+)?${DAY}${YEAR}`, "i");
const monthFirst = new RegExp(WRITTEN_DAYS.monthFirst, "i");
const dayFirst = new RegExp(WRITTEN_DAYS.dayFirst, "i");
const weekday = new RegExp(`\\b${WRITTEN_DAYS.weekday}`, "i");

const A_MONTH = 31;
const isKey = (day: string | undefined): day is string => /^\d{4}-\d{2}-\d{2}$/.test(day ?? "");
const monthOf = (word = "") => MONTH_NUMBERS[word.toLowerCase()];

const dayKey = (year: number, month = 1, day = 1) => {
  const within = (number: number, most: number) => String(Math.min(Math.max(number, 1), most)).padStart(2, "0");
  return `${String(year).padStart(4, "0")}-${within(month, 12)}-${within(day, 31)}`;
};

/** The days that an instruction is about: the first way of writing one that is found decides. */
export function readInstructionDays(text: string, reference: InstructionReference = {}): InstructionDays {
  const { selectedDay, anchor, isAhead = false } = reference;
  const today = isKey(reference.today) ? reference.today : toDateKey(new Date());
  const tomorrow = isKey(reference.tomorrowIso) ? reference.tomorrowIso : addDays(today, 1);
  const shownYear = anchor?.getFullYear() || Number(today.slice(0, 4));

  const inYear = (written: string | undefined, month: number | undefined, day: string | undefined): string => {
    const keyIn = (year: number) => dayKey(year, month, Number(day));
    if (Number(written)) return keyIn(Number(written));
    if (!isAhead) return keyIn(shownYear);
    const lastMonth = addDays(today, -A_MONTH);
    const year = Number(lastMonth.slice(0, 4));
    return keyIn(year) < lastMonth ? keyIn(year + 1) : keyIn(year);
  };
  const named = (targetDate: string, end = targetDate): InstructionDays => ({
    targetDate,
    targetEndDate: end > targetDate ? end : targetDate,
    explicitDate: true,
  });

  const [first, second] = text.match(isoDays) ?? [];
  if (first) return named(first, second);

  const numeric = numericDay.exec(text);
  if (numeric) {
    const [one = 0, other = 0, year = 0] = numeric.slice(1).map(Number);
    const isMonthFirst = one <= 12 && other > 12;
    const [day, month] = isMonthFirst ? [other, one] : [one, other];
    return named(inYear(String(year), month, String(day)));
  }

  const range = monthRange.exec(text);
  if (range) {
    const [, month, from, lastMonth, to, year] = range;
    return named(inYear(year, monthOf(month), from), inYear(year, monthOf(lastMonth ?? month), to));
  }
  const [, monthBefore, dayAfter, yearAfter] = monthFirst.exec(text) ?? [];
  if (monthBefore) return named(inYear(yearAfter, monthOf(monthBefore), dayAfter));
  const [, dayBefore, monthAfter, yearLast] = dayFirst.exec(text) ?? [];
  if (monthAfter) return named(inYear(yearLast, monthOf(monthAfter), dayBefore));

  if (/\bday\s+after\s+tomorrow\b/i.test(text)) return named(addDays(today, 2));
  if (/\btomorrow\b/i.test(text)) return named(tomorrow);
  if (/\b(today|tonight)\b/i.test(text)) return named(today);

  const [, word = ""] = weekday.exec(text) ?? [];
  const asked = WEEKDAY_NUMBERS[word.toLowerCase()];
  if (asked !== undefined) {
    const ahead = (asked - new Date(`${today}T12:00:00Z`).getUTCDay() + 7) % 7;
    return named(addDays(today, ahead || 7));
  }
  const unnamed = selectedDay || tomorrow;
  return { targetDate: unnamed, targetEndDate: unnamed, explicitDate: false };
}

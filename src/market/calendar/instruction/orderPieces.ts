import { addDays, toDateKey } from "../../../ui/formats/houseTime";
import { type InstructionReference, readInstructionDays, WRITTEN_DAYS } from "./instructionDate";
import { readInstructionTime } from "./instructionTime";

/** A piece of an order. What is no day, hour or length is a number, a "to" or "and", a word or a sign. */
export interface OrderPiece {
  kind: "length" | "hour" | "day" | "number" | "to" | "word" | "sign";
  /** As the member wrote it, and where. */
  written: string;
  begins: number;
  ends: number;
  /** "2026-12-28", of several days the first; "16:30"; anything else as it is written. */
  plain: string;
  /** The last of several days. */
  lastDay?: string;
  /** How long: a length, or from one hour to another. */
  minutes?: number;
}

/** Matches any of the words, and nothing beside it. */
export const oneOf = (words: string) => new RegExp(`^(?:${words.trim().replace(/\s+/g, "|")})$`, "i");

const NUMBERS = "one two three four five six seven eight nine ten eleven twelve".split(" ");
const { iso, numeric, monthAndDay, weekday } = WRITTEN_DAYS;
const RELATIVE = "day\\s+after\\s+tomorrow|tomorrow|today|tonight|this(?=\\s+(?:morning|afternoon|evening)\\b)";
const LENGTH = `(?:\\d{1,3}(?:\\.\\d+)?|half\\s+an|an?|${NUMBERS.join("|")})[\\s-]*(?:hour|hr|minute|min)s?\\b`;

/** What the pieces look like: at every place the first kind that fits. */
function piecePattern(thisYear: number): RegExp {
  // Any other four digits after a day are an hour: "28 Dec 1600".
  const year = [-1, 0, 1, 2, 3].map((ahead) => thisYear + ahead).join("|");
  const date = `(?:${iso}|${numeric}|${monthAndDay}(?![.:]\\d)(?:,?\\s+(?:${year})\\b)?)`;
  const forms: Record<OrderPiece["kind"], readonly string[]> = {
    length: [`(?:for\\s+)?${LENGTH}(?:\\s+and\\s+a\\s+half\\b)?`],
    hour: [
      "\\d{1,2}(?:[:.]\\d{2})?\\s*[ap]\\.?\\s?m\\b\\.?",
      "\\d{1,2}:\\d{2}\\b",
      // "10.12" may be a day as well, and "2.50 million" is a price.
      "\\d{1,2}\\.(?:00|1[3-9]|[2-5]\\d)\\b(?!\\.?\\d|\\s*(?:%|(?:m|mn|mio|million)\\b))",
      "(?:noon|midday)\\b",
    ],
    day: [`(?:${weekday},?\\s+(?:the\\s+)?)?${date}`, `(?:${RELATIVE}|${weekday})(?!['’\\p{L}])`],
    number: [
      "\\d{1,4}-\\d{1,2}-\\d{1,4}\\b",
      "\\d+(?:[./]\\d+)*(?:st|nd|rd|th)?\\b(?![./]\\d)",
      `(?:${NUMBERS.join("|")})\\b`,
    ],
    to: ["(?:to|until|till?|through|and)\\b", "[-–—&]"],
    word: ["\\d+(?:\\.\\d+)+\\p{L}+", "[\\p{L}\\d]+(?:['’]\\p{L}+)*(?:-\\d+)?"],
    sign: ["\\S"],
  };
  const kinds = Object.entries(forms).map(([kind, each]) => `(?<${kind}>${each.join("|")})`);
  return new RegExp(kinds.join("|"), "giu");
}

/** "4.30 p.m" as "16:30". What is no time stays one that there isn't: "13:75". */
function plainHour(written: string): string {
  const [, clock = "", half = ""] = /^([\d:.]*\d)\s*([ap])?/i.exec(written) ?? [];
  const colon = clock.replace(".", ":");
  return readInstructionTime(half ? `${colon} ${half}m` : colon || written) || colon;
}

function lengthOf(written: string): number {
  const [, count = "", unit = "", half] = /^(?:for\s+)?(.*?)[\s-]*(hour|hr|minute|min)s?(\s.*)?$/is.exec(written) ?? [];
  const named = /^half/i.test(count) ? 0.5 : NUMBERS.indexOf(count.toLowerCase()) + 1 || 1;
  return Math.round(((Number(count) || named) + (half ? 0.5 : 0)) * (/^h/i.test(unit) ? 60 : 1));
}

/** "Friday, 28 December" is no day where the 28th is a Monday. */
function isOnItsWeekday(written: string, day: string): boolean {
  const [named] = new RegExp(`^${weekday}`, "i").exec(written) ?? [];
  return !named || readInstructionDays(named, { today: addDays(day, -1) }).targetDate === day;
}

/** 32 January is no day, whatever it is read as. */
const hasItsNumbers = (written: string, day: string) =>
  (written.match(/\d+/g) ?? []).every((number) => day.split("-").map(Number).includes(Number(number)));

function readPiece(piece: OrderPiece, reference: InstructionReference): OrderPiece {
  const { kind, written } = piece;
  if (kind === "length") return { ...piece, minutes: lengthOf(written) };
  if (kind === "day") {
    const plain = readInstructionDays(/^this$/i.test(written) ? "today" : written, reference).targetDate;
    return isOnItsWeekday(written, plain) && hasItsNumbers(written, plain) ? { ...piece, plain } : piece;
  }
  if (kind !== "hour") return piece;
  // Nobody means half past four in the night; which half of the day it is, another hour may say.
  return /^[1-6][:.]\d\d$/.test(written) ? { ...piece, kind: "number" } : { ...piece, plain: plainHour(written) };
}

export const HAS_MONTH = new RegExp(monthAndDay, "i");

/** The day that a number is beside a date: 20 in "20 to 25 January". */
function dayBeside({ kind, plain }: OrderPiece, date: OrderPiece): string {
  if (kind === "day") return plain;
  const [, day = ""] = /^(\d{1,2})(?:st|nd|rd|th)?$/.exec(plain) ?? [];
  return day && HAS_MONTH.test(date.written) ? date.plain.slice(0, 8) + day.padStart(2, "0") : "";
}

function daysFrom(first: OrderPiece, last: OrderPiece): Pick<OrderPiece, "kind" | "plain" | "lastDay"> | undefined {
  const plain = dayBeside(first, last);
  const lastDay = dayBeside(last, first);
  if (!plain || !lastDay) return undefined;
  // The Friday of "Monday to Friday" is the one after that Monday.
  const isNext = last.kind === "day" && lastDay <= plain;
  const after = isNext ? readInstructionDays(last.written, { today: plain, isAhead: true }).targetDate : lastDay;
  return after > plain ? { kind: "day", plain, lastDay: after } : undefined;
}

const HALF_A_DAY = 12 * 60;
const minutesOf = (clock: string) => {
  const [hours = 0, minutes = 0] = clock.split(/[:.]/).map(Number);
  return hours * 60 + minutes;
};

function hoursFrom(first: OrderPiece, last: OrderPiece): Pick<OrderPiece, "kind" | "plain" | "minutes"> | undefined {
  const [from, to] = [minutesOf(first.plain), minutesOf(last.plain)];
  // The four of "4-5pm" is the last one before that five, the one of "2pm to 4" the first after that two.
  const begin = first.kind === "hour" ? from : [from + HALF_A_DAY, from].find((each) => each < to);
  const end = last.kind === "hour" ? to : [to, to + HALF_A_DAY].find((each) => each > from);
  if (begin === undefined || end === undefined || begin === end) return undefined;
  const plain = [Math.floor(begin / 60), begin % 60].map((each) => String(each).padStart(2, "0")).join(":");
  const minutes = (end - begin + 2 * HALF_A_DAY) % (2 * HALF_A_DAY);
  // Into the next day goes a night, but not "4pm to 3pm".
  return end < begin && minutes > HALF_A_DAY ? undefined : { kind: "hour", plain, minutes };
}

/** Nothing follows that the number before it could count: "at 4 Palm Street", "10:00 - 3 villas". */
export const isAlone = (next: OrderPiece | undefined) =>
  next?.kind !== "word" || /^(at|on|for|from|with|in|of|or|the|please|then|o(['’]?clock)?)$/i.test(next.written);

/** What reaches from one day or hour to another, as one piece. */
function spanOf(before: OrderPiece | undefined, [first, to, last, next]: readonly OrderPiece[]) {
  if (!first || !last || to?.kind !== "to" || (last.kind === "number" && !isAlone(next))) return undefined;
  const isPair = /^(and|&)$/i.test(to.written) && !/^between$/i.test(before?.written ?? "");
  const kinds = [first.kind, last.kind];
  if (!kinds.includes("day")) return kinds.includes("hour") && !isPair ? hoursFrom(first, last) : undefined;
  const days = daysFrom(first, last);
  // "Monday and Friday" are two days, not five.
  return days && isPair && days.lastDay !== addDays(days.plain, 1) ? undefined : days;
}

/** "At 1600", "28 Dec 1600"; "28 Dec 2030" may be a year as well. */
function isFourDigitHour({ kind, written }: OrderPiece, before: OrderPiece | undefined): boolean {
  if (kind !== "number" || !/^([01]\d|2[0-3])[0-5]\d$/.test(written)) return false;
  if (before?.kind === "day") return !(HAS_MONTH.test(before.written) && /^20[3-5]/.test(written));
  return /^at$/i.test(before?.written ?? "");
}

/** Takes an order apart. */
export function readOrderPieces(text: string, reference: InstructionReference): OrderPiece[] {
  const thisYear = Number((reference.today ?? toDateKey(new Date())).slice(0, 4));
  const pieces = [...text.matchAll(piecePattern(thisYear))].map(({ 0: written, index: begins, groups = {} }) => {
    const kind = Object.keys(groups).find((each) => groups[each] !== undefined) as OrderPiece["kind"];
    return readPiece({ kind, written, begins, ends: begins + written.length, plain: written }, reference);
  });
  const read: OrderPiece[] = [];
  for (let at = 0; at < pieces.length; at += 1) {
    const before = read.at(-1);
    const piece = pieces[at] as OrderPiece;
    const span = spanOf(before, pieces.slice(at, at + 4));
    if (span) {
      at += 2;
      const { ends } = pieces[at] as OrderPiece;
      read.push({ ...piece, ...span, ends, written: text.slice(piece.begins, ends) });
    } else if (isFourDigitHour(piece, before)) {
      read.push({ ...piece, kind: "hour", plain: `${piece.written.slice(0, 2)}:${piece.written.slice(2)}` });
    } else read.push(piece);
  }
  return read;
}

/** What only leads to a day or an hour. */
const LEADS = /(?:\b(?:on|at|for|from|between|the|this(?! +(?:on|at|from))|next|coming)\s+|@\s*|(?<=\s)[-–—]\s+)*$/i;

/** An order in words that `parseCalendarInstruction` knows: "Trip 2027-03-03 to 2027-03-05". */
export function inPlainWords(text: string, pieces: readonly OrderPiece[]): string {
  let plain = "";
  let at = 0;
  for (const { kind, written, begins, ends, ...piece } of pieces) {
    if (kind !== "day" && kind !== "hour" && kind !== "length") continue;
    const words = text.slice(at, begins);
    const days = piece.lastDay ? `${piece.plain} to ${piece.lastDay}` : piece.plain;
    plain += kind === "length" ? words : words.replace(LEADS, "") + days;
    if (/^tonight$/i.test(written)) plain += " evening";
    at = ends;
  }
  return (plain + text.slice(at)).replace(/\s+(?=[,.;])/g, "");
}

import { houseInstant, houseTimeText } from "../../../ui/formats/houseTime";
import { isDay } from "../records/calendarDays";
import type { InstructionReference } from "./instructionDate";
import { quotedTitle } from "./instructionTitle";
import { intentOf, type OrderIntent, REMOVES, readOrderWords } from "./orderIntent";
import { inPlainWords, type OrderPiece, readOrderPieces } from "./orderPieces";
import { type CalendarInstruction, parseCalendarInstruction } from "./parseCalendarInstruction";
import { unclearWhen } from "./unclearWhen";

/** What a member's words have the calendar do. */
export interface CalendarOrder extends Omit<CalendarInstruction, "intent"> {
  intent: OrderIntent;
  /** What is to be cancelled: the words of its name, or none for all that lies on the day. */
  named: readonly string[];
  /** A day or an hour in the words that nobody can tell; "" when all can be read. */
  unreadable: string;
  /** What can't be read is a day or an hour that there isn't. */
  isImpossible: boolean;
}

/** Of an order to cancel something, what isn't its name. */
const GENERAL =
  /^(my|the|an?|all|everything|whole|full|day|calendar|schedule|(appt|appointment|meeting|booking|event|item)s?|entry|entries|for|on|at|from|of|with|in|to|and|about|off|please|it|that|this)$/i;
const namedIn = (words: string) => (words.match(/\p{L}[\p{L}\d-]*/gu) ?? []).filter((word) => !GENERAL.test(word));

/** What "block" is followed by where that is no day: "Easter". */
function blockedWithoutDay(words: string): string {
  const [, matter = ""] =
    /\b(?:block|hold)\s+(.*?)(\s[-–—]\s.*)?$/is.exec(words.replace(/\bunblock\b/i, "block")) ?? [];
  const named = matter.replace(/\b(off|out|my|the|this|that|it|all|full|whole|day|date|calendar|time|please)\b/gi, "");
  return /\p{L}/u.test(named) ? matter.trim() : "";
}

/** A day or an hour that there isn't, such as 31 February. */
const impossibleIn = (pieces: readonly OrderPiece[]) =>
  pieces.flatMap(({ kind, plain, lastDay = plain }) => {
    if (kind === "hour") return /^([01]\d|2[0-3]):[0-5]\d$/.test(plain) ? [] : plain;
    return kind === "day" ? [plain, lastDay].filter((day) => /^\d{4}-/.test(day) && !isDay(day)) : [];
  })[0];

/** Reads what a member writes to their calendar, so that nothing is done that they didn't order, and nothing by half. */
export function readCalendarOrder(text: string, reference: InstructionReference): CalendarOrder {
  // A name in quotation marks says nothing about when.
  const [quote, name = ""] = quotedTitle(text);
  const words = text.replace(quote, " ").trim();
  const pieces = readOrderPieces(words, { ...reference, isAhead: true });
  const said = readOrderWords(inPlainWords(words, pieces));
  const read = parseCalendarInstruction(said.matter, reference);
  const hasHour = pieces.some(({ kind }) => kind === "hour");
  const minutes = pieces.reduce((sum, piece) => sum + (piece.minutes ?? 0), 0);

  const asked = intentOf(said, read, Boolean(name));
  // Days are freed as a whole; a block of some hours goes like any other entry.
  const isBlockOfHours = asked === "unblock" && hasHour;
  const intent = isBlockOfHours ? "cancel" : asked;
  const named = isBlockOfHours
    ? ["block"]
    : intent === "cancel"
      ? namedIn(`${said.matter.replace(REMOVES, "")} ${name}`)
      : [];
  const order = {
    ...read,
    title: name.trim() || read.title,
    durationMinutes: minutes || read.durationMinutes,
    isAllDay: read.intent === "block" ? !hasHour : read.isAllDay || read.targetEndDate > read.targetDate,
    intent,
    named,
    unreadable: "",
    isImpossible: false,
  };
  if (intent === "question" || intent === "change") return order;

  const impossible = impossibleIn(pieces);
  if (impossible) return { ...order, unreadable: impossible, isImpossible: true };
  const isAnyDay = !read.explicitDate;
  const isAnything = intent === "cancel" && named.length === 0 && !hasHour && !reference.selectedDay;
  const unreadable =
    unclearWhen(words, pieces, intent) || (isAnyDay && (blockedWithoutDay(said.matter) || (isAnything && words))) || "";
  return { ...order, unreadable };
}

/** When an order's matter begins and ends, in House time. */
export function orderSpan(order: CalendarOrder): { start: string; end: string } {
  const { targetDate, targetEndDate, scheduledTime, durationMinutes, isAllDay } = order;
  if (isAllDay && order.intent !== "video_call") {
    return { start: `${targetDate}T00:00:00+04:00`, end: `${targetEndDate}T23:59:59+04:00` };
  }
  const start = houseInstant(targetDate, scheduledTime);
  return { start: houseTimeText(start), end: houseTimeText(new Date(start.getTime() + durationMinutes * 60_000)) };
}

/** The days of an order: "2027-03-03 to 2027-03-05". */
export const daysOf = ({ targetDate: day, targetEndDate: end }: CalendarOrder) =>
  end === day ? day : `${day} to ${end}`;

/** What is told once an order is carried out. */
export function doneWords(order: CalendarOrder): string {
  const { intent, targetDate: day, scheduledTime, title, isAllDay } = order;
  const days = daysOf(order);
  switch (intent) {
    case "unblock":
      return `Unblocked ${days} on your calendar.`;
    case "block":
      return isAllDay
        ? `Blocked ${days} (All Day — ${title}).`
        : `Blocked ${day} from ${scheduledTime} to ${orderSpan(order).end.slice(11, 16)} (${title}).`;
    case "cancel":
      return `Removed scheduled items on ${days}.`;
    case "video_call":
      return `Scheduled ${title} on ${day} at ${scheduledTime}.`;
    default:
      return `Scheduled "${title}" on ${days}${isAllDay ? " (All Day)" : ` at ${scheduledTime}`}.`;
  }
}

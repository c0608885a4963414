import { houseInstant, houseTimeText } from "../../../ui/formats/houseTime";
import { isDay } from "../records/calendarDays";
import type { InstructionReference } from "./instructionDate";
import { quotedTitle } from "./instructionTitle";
import { intentOf, leavesOpen, type OrderIntent, REMOVES, readOrderWords } from "./orderIntent";
import { inPlainWords, isAlone, type OrderPiece, readOrderPieces } from "./orderPieces";
import { type CalendarInstruction, parseCalendarInstruction } from "./parseCalendarInstruction";

/** What a member's words have the calendar do. */
export interface CalendarOrder extends Omit<CalendarInstruction, "intent"> {
  intent: OrderIntent;
  /** What is to be cancelled: the words of its name, or none for all that lies on the day. */
  named: readonly string[];
  /** Its day or its hour is a guess, or its words may order nothing: the member is asked first. */
  isGuessed: boolean;
  /** A day or an hour that there isn't, or another one than the first; "" when all can be read. */
  unreadable: string;
  /** What can't be read isn't there. */
  isImpossible: boolean;
}

/** Of an order to cancel something, what isn't its name. */
const GENERAL =
  /^(my|the|an?|all|everything|whole|full|day|calendar|schedule|(appt|appointment|meeting|booking|event|item)s?|entry|entries|for|on|at|from|of|with|in|to|and|about|off|please|it|that|this)$/i;
const namedIn = (words: string) => (words.match(/\p{L}[\p{L}\d-]*/gu) ?? []).filter((word) => !GENERAL.test(word));

/** A day or an hour that there isn't, such as 31 February. */
const impossibleIn = (pieces: readonly OrderPiece[]) =>
  pieces.flatMap(({ kind, plain, lastDay = plain }) => {
    if (kind === "hour") return /^([01]\d|2[0-3]):[0-5]\d$/.test(plain) ? [] : plain;
    return kind === "day" ? [plain, lastDay].filter((day) => /^\d{4}-/.test(day) && !isDay(day)) : [];
  })[0];

/** A number that counts nothing may be an hour: those of "block Monday from 2 to 4". */
const mayBeHour = ({ kind, plain }: OrderPiece, at: number, pieces: readonly OrderPiece[]) =>
  kind === "number" && !(Number.parseInt(plain, 10) > 24) && isAlone(pieces[at + 1]);

/** Of the days and hours in an order, what one entry can't have: it has one of each, or several days. */
function tooMuchIn(text: string, pieces: readonly OrderPiece[], intent: OrderIntent): string {
  const [days, hours] = (["day", "hour"] as const).map((each) => pieces.filter(({ kind }) => kind === each));
  const isOdd = ({ plain, lastDay }: OrderPiece) =>
    ![plain, lastDay ?? plain].every(isDay) || (lastDay && (hours?.[0] || intent === "video_call"));
  const isOther = ({ plain }: OrderPiece, _: number, [first]: OrderPiece[]) => plain !== first?.plain;
  const piece = days?.find(isOdd) ?? days?.find(isOther) ?? hours?.find(isOther);
  if (!piece) return "";
  const [to = ""] = /\bto\s+$/i.exec(text.slice(0, piece.begins)) ?? [];
  return to + piece.written;
}

/** Reads what a member writes to their calendar, so that nothing is done that they didn't order, and nothing by half. */
export function readCalendarOrder(text: string, reference: InstructionReference): CalendarOrder {
  // A name in quotation marks says nothing about when.
  const [quote, name = ""] = quotedTitle(text);
  const words = (quote ? text.replace(quote, " entry ") : text).trim();
  const pieces = readOrderPieces(words, { ...reference, isAhead: true });
  const said = readOrderWords(inPlainWords(words, pieces));
  const read = parseCalendarInstruction(said.matter, reference);
  const hasHour = pieces.some(({ kind }) => kind === "hour");
  const minutes = pieces.reduce((sum, piece) => sum + (piece.minutes ?? 0), 0);

  const asked = intentOf(said, read);
  // Days are freed as a whole; a block of some hours goes like any other entry.
  const isBlockOfHours = asked === "unblock" && hasHour;
  const intent = isBlockOfHours ? "cancel" : asked;
  const named = isBlockOfHours
    ? ["block"]
    : intent === "cancel"
      ? namedIn(`${said.matter.replace(REMOVES, "")} ${name}`)
      : [];
  const isAllDay = /block/.test(asked) ? !hasHour : read.isAllDay || read.targetEndDate > read.targetDate;
  // A part of the day is no hour.
  const isWholeDay = isAllDay && !read.hasExplicitTime && !minutes && !pieces.some(mayBeHour);
  const hasWhen = read.explicitDate && (hasHour || isWholeDay);
  const begins = `${read.targetEndDate}T${isAllDay ? "24" : read.scheduledTime}`;
  const isOver = begins < (reference.now ?? "");
  const order = {
    ...read,
    title: name.trim() || read.title,
    durationMinutes: minutes || read.durationMinutes,
    isAllDay,
    intent,
    named,
    isGuessed: !hasWhen || isOver || leavesOpen(said, read),
    unreadable: "",
    isImpossible: false,
  };
  if (intent === "question" || intent === "change") return order;
  const impossible = impossibleIn(pieces);
  return { ...order, unreadable: impossible ?? tooMuchIn(words, pieces, intent), isImpossible: Boolean(impossible) };
}

export const isAddition = ({ intent }: CalendarOrder) => ["schedule", "block", "video_call"].includes(intent);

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

/** When an order's matter is: "on 2027-03-03 at 15:00". */
export const whenWords = (order: CalendarOrder) =>
  `on ${daysOf(order)}${order.isAllDay ? " (All Day)" : ` at ${order.scheduledTime}`}`;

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
      return `Scheduled "${title}" ${whenWords(order)}.`;
  }
}

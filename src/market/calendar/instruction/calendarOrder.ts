import { houseInstant, houseTimeText } from "../../../ui/formats/houseTime";
import type { InstructionReference } from "./instructionDate";
import { quotedTitle, UNNAMED } from "./instructionTitle";
import { intentOf, isPlainOrder, type OrderIntent, REMOVES, readOrderWords, repeatedIn } from "./orderIntent";
import { type CalendarInstruction, parseCalendarInstruction } from "./parseCalendarInstruction";
import { writeDaysPlainly } from "./plainDays";
import { writeHoursPlainly } from "./plainHours";

/** What a member's words have the calendar do. */
export interface CalendarOrder extends Omit<CalendarInstruction, "intent"> {
  intent: OrderIntent;
  /** What is to be cancelled: the words of its name, or none for all that lies on the day. */
  named: readonly string[];
  /** Its day or its hour is a guess, or its words may order nothing: the member is asked first. */
  isGuessed: boolean;
  /** A day or an hour that there isn't, or another one than the first; "" when all can be read. */
  unreadable: string;
  /** How often it would stand there, such as "every Monday"; "" for once. */
  repeated: string;
}

/** Of an order to cancel something, what isn't its name. */
const GENERAL =
  /^(my|the|an?|all|everything|whole|full|day|morning|afternoon|evening|calendar|schedule|(appt|appointment|meeting|booking|event|item)s?|entry|entries|for|on|at|from|of|with|in|to|and|about|off|please|it|that|this|s|(to|mon|tues|wednes|thurs|fri|satur|sun)day|tomorrow)$/i;
const namedIn = (words: string) => (words.match(/\p{L}[\p{L}\d-]*/gu) ?? []).filter((word) => !GENERAL.test(word));

/** Reads what a member writes to their calendar, so that nothing is done that they didn't order, and nothing by half. */
export function readCalendarOrder(text: string, reference: InstructionReference): CalendarOrder {
  // A name in quotation marks says nothing about when, but “Dinner” at 8 is in the evening.
  const [quote, name = ""] = quotedTitle(text);
  const words = (quote ? text.replace(quote, " entry ") : text).trim();
  const days = writeDaysPlainly(words, reference);
  const hours = writeHoursPlainly(days.text, name);
  const { matter, isQuestion } = readOrderWords(hours.text);
  const read = parseCalendarInstruction(matter, reference);
  const wanted = intentOf(matter, read);
  // "Can we move the dentist to Friday?" wants it done.
  const asked = isQuestion && wanted !== "change" ? "question" : wanted;
  const hasHour = /\d\d:\d\d/.test(matter);
  // "Block Monday morning" is about four hours.
  const minutes = hours.minutes || (asked === "block" && !hasHour && read.hasExplicitTime ? 240 : 0);
  const isLonger = read.targetEndDate > read.targetDate;
  const isAllDay = !hasHour && !minutes && (/block/.test(asked) || read.isAllDay || isLonger);

  // Days are freed as a whole; a block of some hours goes like any other entry.
  const isBlockOfHours = asked === "unblock" && hasHour;
  const intent = isBlockOfHours ? "cancel" : asked;
  const removed = isBlockOfHours ? "block" : `${matter.replace(REMOVES, "")} ${name}`;
  const isOver = `${read.targetEndDate}T${isAllDay ? "24" : read.scheduledTime}` < (reference.now ?? "");
  const order = {
    ...read,
    title: name.trim() || read.title,
    // An hour that is a guess finds nothing.
    hasExplicitTime: intent === "cancel" ? hasHour && !/\bat \d/.test(matter) : read.hasExplicitTime,
    durationMinutes: minutes || read.durationMinutes,
    isAllDay,
    intent,
    named: intent === "cancel" ? namedIn(removed) : [],
    isGuessed: isOver || !read.explicitDate || !(hasHour || isAllDay) || !isPlainOrder(matter, read),
    unreadable: "",
    repeated: repeatedIn(words, read),
  };
  if (intent === "question" || intent === "change") return order;
  // An hour lies on one day.
  const isTooLong = isLonger && (hasHour || intent === "video_call");
  return { ...order, unreadable: days.unread || hours.unread || (isTooLong ? daysOf(order) : "") };
}

/** An order to take something away that doesn't say what. */
export const namesNothing = ({ intent, named, explicitDate, hasExplicitTime }: CalendarOrder) =>
  ["cancel", "unblock"].includes(intent) && named.length === 0 && !explicitDate && !hasExplicitTime;

/** Writes an order anew with words that only say when: "8.30pm". Other words stay alone. */
export function completeOrder(order: CalendarOrder, words: string, said: CalendarOrder): string {
  if (said.title !== UNNAMED) return words;
  const kind = order.isViewing ? "viewing" : order.isPhoneCall ? "phone call" : order.intent.replace("_", " ");
  const day = order.explicitDate && !said.explicitDate && daysOf(order);
  const hour = order.hasExplicitTime && !said.hasExplicitTime && order.scheduledTime;
  const length = order.durationMinutes !== 30 && `for ${order.durationMinutes} minutes`;
  return [kind, `“${order.title}”`, day, hour, words, length].filter(Boolean).join(" ");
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

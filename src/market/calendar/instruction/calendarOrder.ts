import { isQuestion } from "../../../chat/intents/memberTurn";
import { houseInstant, houseTimeText } from "../../../ui/formats/houseTime";
import { isDay } from "../records/calendarDays";
import { type InstructionReference, WRITTEN_DAYS } from "./instructionDate";
import { WRITTEN_TIMES } from "./instructionTime";
import { type CalendarInstruction, type CalendarIntent, parseCalendarInstruction } from "./parseCalendarInstruction";

/** What a member's words have the calendar do. */
export interface CalendarOrder extends Omit<CalendarInstruction, "intent"> {
  /** A question is answered, and changes nothing. */
  intent: CalendarIntent | "question";
  /** Of the day's entries only the calls are meant. */
  callsOnly: boolean;
  /** A day or an hour in the words that nobody can tell; "" when all can be read. */
  unreadable: string;
}

/** "Please", "can you", "could you please": what follows is an order, whatever it ends with. */
const POLITE = /^(please,?\s+)?((can|could)\s+you\s+)?(please,?\s+)?/i;
const ORDERS = /^(please,?\s+)?((can|could)\s+you|do\s+not)\b/i;
/** Who asks politely to be told something orders nothing either. */
const ASKS_TO_KNOW = /^(explain|(tell|show)\s+(me|us|my)|(check|see)\s+(if|whether|what|when|my))\b/i;
/** Questions that people write without their sign. */
const ASKS = /^(am|will|would|should|shall|may|might|have|has|had)\s+(i|we|they|he|she|it|there)\b/i;
const REMOVES = /^(cancel|delete|remove|clear)\b/i;

/** What the words mean where they begin with a removal: they take something away and never add anything. */
const REMOVAL: Readonly<Record<CalendarIntent, CalendarIntent>> = {
  block: "unblock",
  unblock: "unblock",
  video_call: "cancel",
  schedule: "cancel",
  cancel: "cancel",
};

const isHour = (time: string) => /^([01]?\d|2[0-3]):[0-5]\d$/.test(time);
const WRITTEN_HOUR = new RegExp(`${WRITTEN_TIMES.twelveHours}|${WRITTEN_TIMES.clock}`, "i");
/** "Tomorrow at 4" names an hour, and not which one; "at 4 Palm Street" names none. */
const UNCLEAR_HOUR = new RegExp(
  `\\bat\\s+\\d{1,2}(?:[.h]\\d{2}\\b|(?=\\s*(?:$|[,.;])|\\s+(?:o.?clock|on|for|with|in|tomorrow|tonight|today|next|this|${WRITTEN_DAYS.weekday})\\b))`,
  "i",
);
/** They name days, which aren't the one that stands for none. */
const UNCLEAR_DAY =
  /\b(\d{1,2}[./]\d{1,2}([./]\d{2,4})?|\d{1,2}(st|nd|rd|th)(?=\s*$|\s+(at|for|from|to|until)\b)|(next|this|the)\s+(week|weekend|month))\b(?!['’])/i;

function unreadableIn(words: string, read: CalendarInstruction, intent: CalendarIntent): string {
  const day = [read.targetDate, read.targetEndDate].find((each) => !isDay(each));
  // Whole days are freed, cleared and blocked.
  const isTimed = intent === "video_call" || (intent === "schedule" && !read.isAllDay);
  const unclearDay = day ?? (read.explicitDate ? "" : UNCLEAR_DAY.exec(words)?.[0]);
  if (unclearDay || !isTimed) return unclearDay ?? "";
  const hours = [...(words.match(/\b\d{1,2}:\d{2}\b/g) ?? []), read.scheduledTime];
  const hour = hours.find((each) => !isHour(each));
  return hour ?? ((!WRITTEN_HOUR.test(words) && UNCLEAR_HOUR.exec(words)?.[0]) || "");
}

/** Reads what a member writes to their calendar, so that nothing is done that they didn't order. */
export function readCalendarOrder(text: string, reference: InstructionReference): CalendarOrder {
  const words = text.trim();
  const read = parseCalendarInstruction(words, { ...reference, isAhead: true });
  const matter = words.replace(POLITE, "");
  const asks = isQuestion(words) || isQuestion(matter) || ASKS.test(matter);
  if (ASKS_TO_KNOW.test(matter) || (asks && !ORDERS.test(words))) {
    return { ...read, intent: "question", callsOnly: false, unreadable: "" };
  }
  const removes = REMOVES.test(matter);
  const intent = removes ? REMOVAL[read.intent] : read.intent;
  return {
    ...read,
    intent,
    callsOnly: removes && read.intent === "video_call",
    unreadable: unreadableIn(words, read, intent),
  };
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

/** What is told once an order is carried out. */
export function doneWords(order: CalendarOrder): string {
  const { intent, targetDate: day, targetEndDate: end, scheduledTime, title, isAllDay } = order;
  switch (intent) {
    case "unblock":
      return `Unblocked ${day} on your calendar.`;
    case "block":
      return `Blocked ${day}${end === day ? "" : ` to ${end}`} (All Day — ${title}).`;
    case "cancel":
      return `Removed scheduled items on ${day}.`;
    case "video_call":
      return `Scheduled ${title} on ${day} at ${scheduledTime}.`;
    default:
      return `Scheduled "${title}" on ${day}${isAllDay ? " (All Day)" : ` at ${scheduledTime}`}.`;
  }
}

import { WRITTEN_DAYS } from "./instructionDate";
import { WRITTEN_TIMES } from "./instructionTime";
import type { CalendarInstruction } from "./parseCalendarInstruction";

/** An apostrophe between two letters is none. */
const QUOTE = "(?:[\"“”‘]|(?<!\\p{L})['’]|['’](?!\\p{L}))";
const quoted = new RegExp(`${QUOTE}((?:(?!${QUOTE}).){2,80})${QUOTE}`, "su");
/** A name between quotation marks, with and without them. */
export const quotedTitle = (text: string) => quoted.exec(text) ?? ["", ""];
const afterDash = /\s[-–—]\s*(.{2,80})$/s;

/** A name ends where its day or its hour begins, or with the text. */
const upTo = (words: string) => `(?=\\s+(?:${words}|\\d{4}-\\d{2}-\\d{2}|\\d{2}:\\d{2})|\\s*$)`;
const blockedFor = new RegExp(
  `\\b(?:titled|called|for|regarding|re:|about)\\s+([\\p{L}\\d][\\p{L}\\d\\s,&'’().-]{2,70}?)${upTo("on|at|from|tomorrow|today")}`,
  "iu",
);
const calledWith = new RegExp(
  `\\bwith\\s+([\\p{L}\\d][\\p{L}\\d\\s.&'’-]{1,50}?)${upTo("on|at|tomorrow|today")}`,
  "iu",
);

/** What only says that something is to be put into the calendar, and when, in the order in which it is taken away. */
const SCHEDULING = [
  "^\\s*(?:please\\s+)?(?:(?:can|could)\\s+you\\s+)?(?:schedule|book|arrange|set\\s+up|add|create|put|place)\\s+(?:(?:a|an|the)\\s+)?",
  `(?:\\bon\\s+)?${WRITTEN_DAYS.isoRange}`,
  `(?:\\bon\\s+)?${WRITTEN_DAYS.monthFirst}`,
  `(?:\\bon\\s+)?${WRITTEN_DAYS.dayFirst}`,
  `(?:\\bat\\s+)?${WRITTEN_TIMES.twelveHours}`,
  `(?:\\bat\\s+)?${WRITTEN_TIMES.clock}`,
  "(?:\\bon\\s+)?\\b(?:day\\s+after\\s+tomorrow|tomorrow|today|tonight)\\b",
  `\\b(?:on|this|next)\\s+${WRITTEN_DAYS.weekday}`,
  // "In the evening" says when, "parents evening" and "afternoon tea" what.
  "(?:\\b(?:in\\s+the|at|this)\\s+|^\\s*(?=\\w+\\W*$))(?:morning|afternoon|evening)\\b",
  "(?:\\bat\\s+)?\\b(?:noon|midday)\\b",
  WRITTEN_TIMES.anyLength,
].map((words) => new RegExp(words, "gi"));

function withoutScheduling(text: string): string {
  const matter = SCHEDULING.reduce((left, words) => left.replace(words, ""), text)
    .replace(/\s+/g, " ")
    .replace(/^[\s,.:;–—-]+|[\s,.:;–—-]+$/g, "");
  return matter.length < 2 ? "" : matter.charAt(0).toUpperCase() + matter.slice(1);
}

export const UNNAMED = "Scheduled Appointment";

/** What an instruction's matter is called. */
export function readInstructionTitle(
  text: string,
  { intent, isViewing, isPhoneCall }: Pick<CalendarInstruction, "intent" | "isViewing" | "isPhoneCall">,
): string {
  const given = quoted.exec(text)?.[1]?.trim() || afterDash.exec(text)?.[1]?.trim();
  if (given) return given;
  if (intent === "block") {
    const subject = blockedFor.exec(text)?.[1]?.trim();
    return subject ? `Executive Hold — ${subject}` : "Executive Hold (Chat Console)";
  }
  if (intent === "video_call") {
    const name = calledWith.exec(text)?.[1]?.trim();
    return name ? `Video Consultation — ${name}` : "Zorv Qent Video Consultation";
  }
  const otherwise = isViewing ? "Property Viewing" : isPhoneCall ? "Scheduled Call" : UNNAMED;
  return withoutScheduling(text) || otherwise;
}

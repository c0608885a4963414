import { type InstructionDays, type InstructionReference, readInstructionDays } from "./instructionDate";
import { readInstructionLength, readInstructionTime } from "./instructionTime";
import { readInstructionTitle } from "./instructionTitle";

export type CalendarIntent = "schedule" | "block" | "unblock" | "video_call" | "cancel";

/** What a member's words ask of their calendar; whatever they don't say has a default. */
export interface CalendarInstruction extends InstructionDays {
  intent: CalendarIntent;
  /** "15:00" unless the words name an hour or a part of the day. */
  scheduledTime: string;
  hasExplicitTime: boolean;
  durationMinutes: number;
  title: string;
  isViewing: boolean;
  isPhoneCall: boolean;
  isAllDay: boolean;
}

/** The first that holds: "cancel block" frees a day. */
export const INTENTS: Readonly<Record<Exclude<CalendarIntent, "schedule">, RegExp>> = {
  unblock:
    /\b(unblock|remove\s+block|clear\s+block|delete\s+block|cancel\s+block|free\s+up|make\s+available|reopen)\b/i,
  block:
    /\b(block|unavailable|out\s+of\s+office|ooo|hold|busy|vacation|annual\s+leave|personal\s+leave|do\s+not\s+book|no\s+meetings)\b/i,
  video_call:
    /\b(video\s*call|video\s*meeting|virtual\s*call|virtual\s*meeting|video\s*consultation|zoom|google\s*meet|teams)\b/i,
  cancel: /^(cancel|delete|remove|clear)\b/i,
};
const NAMED_INTENTS = Object.keys(INTENTS) as (keyof typeof INTENTS)[];

/** Reads an instruction to the calendar. It never fails. */
export function parseCalendarInstruction(instruction: string, reference?: InstructionReference): CalendarInstruction {
  const text = instruction.trim();
  const intent = NAMED_INTENTS.find((each) => INTENTS[each].test(text)) ?? "schedule";
  const time = readInstructionTime(text);
  const isViewing = /\b(viewing|site\s*visit|inspection|tour|walkthrough|show\s*around)\b/i.test(text);
  const isPhoneCall = intent !== "video_call" && /\b(phone\s*call|call\s+with|telephone)\b/i.test(text);
  return {
    intent,
    ...readInstructionDays(text, reference),
    scheduledTime: time || "15:00",
    hasExplicitTime: Boolean(time),
    durationMinutes: readInstructionLength(text),
    title: readInstructionTitle(text, { intent, isViewing, isPhoneCall }),
    isViewing,
    isPhoneCall,
    isAllDay: intent === "block" || /\b(all|full)[\s-]+day\b/i.test(text),
  };
}

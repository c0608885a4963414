/** The ways in which an hour and a length are written, for whoever looks for them or takes them out of a text. */
export const WRITTEN_TIMES = {
  twelveHours: "\\b(\\d{1,2})(?::(\\d{2}))?\\s*([ap])(?:m\\b|\\.m\\.)",
  clock: "\\b([01]?\\d|2[0-3]):([0-5]\\d)\\b",
  minutes: "\\bfor\\s+(\\d{1,3})\\s*(?:min|mins|minutes)\\b",
  hours: "\\bfor\\s+(\\d+(?:\\.\\d+)?)\\s*(?:hr|hrs|hour|hours)\\b",
  anyLength: "\\bfor\\s+\\d+(?:\\.\\d+)?\\s*(?:min|mins|minutes|hr|hrs|hour|hours)\\b",
} as const;

const twelveHours = new RegExp(WRITTEN_TIMES.twelveHours, "i");
const clock = new RegExp(WRITTEN_TIMES.clock);
const minutes = new RegExp(WRITTEN_TIMES.minutes, "i");
const hours = new RegExp(WRITTEN_TIMES.hours, "i");

const PARTS_OF_DAY: readonly (readonly [words: RegExp, time: string])[] = [
  [/\b(noon|midday)\b/i, "12:00"],
  [/\bmorning\b/i, "09:00"],
  [/\bafternoon\b/i, "14:00"],
  [/\b(evening|tonight)\b/i, "18:00"],
];

const onClock = (hour: number, minute = "00") => `${String(hour).padStart(2, "0")}:${minute}`;

/** When an instruction's matter begins; "" when it doesn't say. "13:75 pm" gives what is no time. */
export function readInstructionTime(text: string): string {
  const spoken = twelveHours.exec(text);
  if (spoken) {
    const [, written, minute, half = ""] = spoken;
    const hour = Number(written);
    if (half.toLowerCase() === "p") return onClock(hour < 12 ? hour + 12 : hour, minute);
    return onClock(hour === 12 ? 0 : hour, minute);
  }
  const [, hour, minute] = clock.exec(text) ?? [];
  if (hour) return onClock(Number(hour), minute);
  return PARTS_OF_DAY.find(([words]) => words.test(text))?.[1] ?? "";
}

/** For how many minutes it is. */
export function readInstructionLength(text: string): number {
  const [, inMinutes] = minutes.exec(text) ?? [];
  const [, inHours] = hours.exec(text) ?? [];
  const length = inMinutes ? Number(inMinutes) || 30 : inHours ? Math.round((Number(inHours) || 1) * 60) : 30;
  return Math.min(Math.max(length, 15), 480);
}

import { phrases } from "../../../chat/intents/wholeWords";
import { GOING_ON } from "../../../ui/formats/closedClasses";
import { addDays, toDateKey } from "../../../ui/formats/houseTime";
import { isDay } from "../records/calendarDays";
import { type InstructionReference, readInstructionDays, WRITTEN_DAYS } from "./instructionDate";

/** An order whose days or hours are written plainly. */
export interface PlainWords {
  text: string;
  /** What isn't there, such as 31 February, or is another one than the first, as the member wrote it; "" for nothing. */
  unread: string;
}

export const TO = phrases`\s*(\b(to | until | till? | through)\b | [–—\-]) ?`;

const { iso, numeric, month, monthAndDay, weekday } = WRITTEN_DAYS;
const DATE = phrases`(${iso} | ${numeric} | ${monthAndDay}(?![.:]\d)(,? 20[2-9]\d\b)?)`;
const NAMED_DAY = phrases`\b(day after tomorrow | tomorrow | today | ${weekday})(?!' | \w)`;
const DAY = phrases`((\b${weekday},? (the )?)?${DATE} | ${NAMED_DAY})`;
/** The 20 of "20 to 25 January". */
const NUMBER = phrases`\b\d{1,2}(st | nd | rd | th)?\b(?![.:]\d | \s*[ap]\.?m)`;
const FIRST = phrases`${DAY} | ${NUMBER}(?=${TO}${NUMBER} (of )?${month})`;
const LEAD = phrases`(((?<= )[–—\-] | \b(from | for | on | the | this | next | coming)) ){0,3}`;
const DAYS = new RegExp(
  phrases`(?<lead>${LEAD})(?<first>${FIRST})((?<to>${TO} | \s(and | &) )(?<last>${DAY} | ${NUMBER}))?`,
  "gi",
);
const MONTH = new RegExp(phrases`\b${month}(,? 20\d\d)?`, "i");
const WEEKDAY = new RegExp(`^${weekday}`, "i");

/** "" for 32 January, and for a Friday that is a Monday. */
function dayIn(written: string, reference: InstructionReference): string {
  const day = readInstructionDays(written, { ...reference, isAhead: true }).targetDate;
  const numbers = day.split("-").map(Number);
  const [named] = WEEKDAY.exec(written) ?? [];
  const isOnIt = !named || readInstructionDays(named, { today: addDays(day, -1) }).targetDate === day;
  const hasIts = (written.match(/\d+/g) ?? []).every((number) => numbers.includes(Number(number)));
  return isOnIt && hasIts && isDay(day) ? day : "";
}

const isNumber = (written: string) => /^\d+\D{0,2}$/.test(written);

/** "On the 4th" and "to 6th", but not "the 4th floor". */
const NTH = phrases`(\bthe\s | (?<=\b(on | to) ))\d\d?(st | nd | rd | th)(?=\W*$ | \W+(\d | (${GOING_ON})\b))`;
/** Writes "the 4th" as the next such day, where no month is named. */
function writeNextDays(text: string, today = toDateKey(new Date())): string {
  const days = Array.from({ length: 62 }, (_, ahead) => addDays(today, ahead));
  const next = (written: string) => days.find((day) => Number(day.slice(8)) === Number(written.replace(/\D/g, "")));
  return MONTH.test(text) ? text : text.replace(new RegExp(NTH, "gi"), (written) => next(written) ?? written);
}

/** "Tonight" as "today evening", "between 10 and 12" as "from 10 to 12". */
const inOtherWords = (text: string) =>
  text
    .replace(/\btonight\b/gi, "this evening")
    .replace(/\bthis (?=(?:morning|afternoon|evening)\b)/gi, "today ")
    .replace(/\bbetween (\S*(?:\d|day)\S*(?: [ap]m)?) and (?=\d|\w+day)/gi, "from $1 to ");

/** Writes "trip March 3 to 5" as "trip 2027-03-03 to 2027-03-05". */
export function writeDaysPlainly(words: string, reference: InstructionReference): PlainWords {
  let [days, unread] = ["", ""];
  const text = inOtherWords(writeNextDays(words, reference.today)).replace(DAYS, (written, ...found) => {
    const { lead = "", first = "", to = "", last = "" } = found.at(-1) as Record<string, string | undefined>;
    const [named = ""] = MONTH.exec(written) ?? [];
    const read = (day: string, today = reference.today) =>
      dayIn(isNumber(day) ? `${day} ${named}` : day, { ...reference, today });
    const begin = read(first);
    const end = begin && last && [read(last), read(last, begin)].find((day) => day > begin);
    // "Monday and Friday" are two days, not five.
    const isSpan = end && (!/and|&/i.test(to) || end === addDays(begin, 1));
    const plain = isSpan ? `${begin} to ${end}` : begin;
    days ||= plain;
    if (!plain || plain !== days) {
      unread ||= first + to + last;
      return written;
    }
    if (isSpan) return plain;
    if (!isNumber(last)) unread ||= last;
    // "A week from Friday" is another day.
    return (/from/i.test(lead) ? lead : "") + plain + to + last;
  });
  // "Tomorrow evening" is "tomorrow in the evening", while "parents evening" is no time.
  return { text: text.replace(/(?<=\d{4}-\d\d-\d\d),? (morning|afternoon|evening)\b/gi, " in the $1"), unread };
}

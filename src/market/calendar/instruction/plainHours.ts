import { phrases } from "../../../chat/intents/wholeWords";
import { type PlainWords, TO } from "./plainDays";

const COUNTS = "one two three four five six seven eight nine ten eleven twelve".split(" ");
const COUNT = phrases`\d+(\.\d+)? | half an | an? | ${COUNTS.join("|")}`;
const UNIT = phrases`hours? | hrs? | h | minutes? | mins?`;
const LENGTH = new RegExp(phrases`\b(for )?(?<count>${COUNT}) ?-? ?(?<unit>${UNIT})\b(?<half> and a half\b)?`, "i");
/** No length, but another time than the entry's own, at which the calendar would have to ring. */
const BEFOREHAND = new RegExp(
  phrases`\b(remind (me | us) (the | ${COUNT}) ?-? ?\w+ | (${COUNT}) ?-? ?(${UNIT})) (before | earlier | ahead | in advance)\b`,
  "i",
);

function lengthIn(words: string): number {
  const { count = "", unit = "", half } = LENGTH.exec(words)?.groups ?? {};
  const named = /^half/i.test(count) ? 0.5 : COUNTS.indexOf(count.toLowerCase()) + 1 || 1;
  const length = unit && (Number(count) || named) + (half ? 0.5 : 0);
  return Math.round(Number(length) * (/^h/i.test(unit) ? 60 : 1));
}

const DAY = String.raw`\d{4}-\d\d-\d\d`;
const CLOCK = phrases`(?<!-\d\d- | [\d.:/])\d{1,2}([:.]\d\d)?`;
/** Behind a number that counts nothing: "at 11 on Monday", but not "at 4 Palm Street". */
const ALONE = phrases`\b(?=\W*$ | \s*[,;] | \s(${DAY} | (on | at | for | in | with | to | please)\b))`;
const WRITTEN_HOUR = phrases`(?<![\d.:/])(0\d | [7-9] | [12]\d)[:.]\d\d\b(?![./:]?\d | \s*(% | mi?o?n?\b))`;
/** "4 pm", "16.30", "28 Dec 1600", "noon". */
const HOUR = phrases`(${CLOCK} ?[ap]\.? ?m\b\.? | ${WRITTEN_HOUR} | (?<=(${DAY} | \bat) )\d{4}${ALONE} | \b(noon | midday)\b)`;
const NUMBER = phrases`${CLOCK}( ?o'? ?clock)?${ALONE}`;
const LEAD = phrases`((?<= )[–—\-] | \b(at | from) | @ ?)`;
const HOURS = new RegExp(
  phrases`(${LEAD} ?){0,2}(?<first>${HOUR} | ${CLOCK}(?=${TO}${HOUR}))(${TO}(?<last>${HOUR} | ${NUMBER}))?`,
  "gi",
);
/** "At 11", "Monday from 9 to 12", "4:30": which half of the day it is, nobody has said. "Friday 8 at 1" is at one. */
const GUESSED_HOURS = new RegExp(
  phrases`(^ | (?<=${DAY},? )\d\d?,? at ? | ${LEAD} ? | (?<=(${DAY},? | in the \w+) ) | (?=\d:\d\d))(?<first>${CLOCK}(?=${TO}${NUMBER}) | ${NUMBER})(${TO}(?<last>${NUMBER}))?`,
  "i",
);

/** "Tonight" beside "9pm" says nothing more, but beside "10:30" which half of the day it is. */
const PART_OF_DAY = new RegExp(
  phrases`( in the | (?<=\d)(?= \w+${ALONE})) (?<part>morning | afternoon | evening)\b`,
  "i",
);

const HALF_A_DAY = 12 * 60;
const isWritten = new RegExp(`^${WRITTEN_HOUR}`);

/** The minutes of the day that an hour may mean, the likelier first: nobody means four in the night by "at 4". */
function minutesIn(written: string, said = ""): number[] {
  const [, hours = "12", minutes = "0", half = Number(hours) < 12 ? said : ""] =
    /^(\d\d?)[:.]?(\d\d)?\s*([ap])?/i.exec(written) ?? [];
  if (Number(hours) > 23 || Number(minutes) > 59) return [];
  const at = (half ? Number(hours) % 12 : Number(hours)) * 60 + Number(minutes);
  if (half) return [/p/i.test(half) ? at + HALF_A_DAY : at];
  if (at > HALF_A_DAY || isWritten.test(written)) return [at];
  const other = (at + HALF_A_DAY) % (2 * HALF_A_DAY);
  return at < 7 * 60 ? [other, at] : [at, other];
}

/** When something begins, and how long it is if that is said: the four of "4-5pm" is the one right before that five. */
function spanOf(first: string, last: string, half: string): { begin?: number; minutes: number } {
  const begins = minutesIn(first, half);
  if (!last) return { begin: begins[0], minutes: 0 };
  // A night goes into the next day, but nothing lasts from 4pm to 3pm.
  const lasts = (minutes: number) => (minutes > -HALF_A_DAY ? minutes : minutes + 2 * HALF_A_DAY);
  const spans = minutesIn(last).flatMap((end) => begins.map((begin) => ({ begin, minutes: lasts(end - begin) })));
  const [shortest] = spans.filter(({ minutes }) => minutes > 0).sort((one, other) => one.minutes - other.minutes);
  return shortest ?? { minutes: 0 };
}

/** Writes "lunch 1pm for an hour" as "lunch 13:00" and tells its length. An hour that is a guess keeps its "at". */
export function writeHoursPlainly(words: string, name = ""): PlainWords & { minutes: number } {
  let [hour, unread] = ["", BEFOREHAND.exec(words)?.[0] ?? ""];
  let minutes = lengthIn(words);
  const { part = /(?<!about )\bdinner\b/i.test(`${name} ${words}`) ? "evening" : "" } =
    PART_OF_DAY.exec(words)?.groups ?? {};
  const half = part && (/^m/i.test(part) ? "a" : "p");
  const write = (text: string, hours: RegExp, lead = "") =>
    text.replace(hours, (written, ...found) => {
      const { first = "", last = "" } = found.at(-1) as Record<string, string | undefined>;
      const span = spanOf(first, last, half);
      if (hour || span.begin === undefined) {
        unread ||= written.slice(written.indexOf(first));
        return written;
      }
      hour = lead + new Date(span.begin * 60_000).toISOString().slice(11, 16);
      minutes = span.minutes || minutes;
      return hour;
    });
  const text = write(words.replace(LENGTH, ""), HOURS);
  const plain = hour || unread ? text : write(text, GUESSED_HOURS, "at ");
  return { text: hour ? plain.replace(PART_OF_DAY, "") : plain, unread, minutes };
}

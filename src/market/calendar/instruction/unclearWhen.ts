import { WRITTEN_DAYS } from "./instructionDate";
import { HAS_MONTH, isAlone, type OrderPiece, oneOf } from "./orderPieces";
import type { CalendarIntent } from "./parseCalendarInstruction";

/** After these words another day or hour is meant than the one that is written, or several. */
const TURNS = oneOf(`about around by before after until till? through to since except not or every each other last past
  first second third fourth half quarter`);
/** What comes after them belongs to them. */
const REACHES = oneOf("before after until till? except");
/** These words say which week is meant, or how many. */
const COUNTS = oneOf("next this following coming in within an? few");
const LEADS = oneOf("on at of the next this coming");

const MONTH = WRITTEN_DAYS.month.replace("\\b", "");
const WEEKDAY = WRITTEN_DAYS.weekday.replace("\\b", "");
/** They say when or how often, whatever else is said: no entry has them for a name. */
const WHENS = oneOf(`[ap]m o['’]?clock hours? hrs? weeks? wks? weekdays? weekends? fortnights? months?
  mornings afternoons evenings
  ${WEEKDAY}s (?:hour|dai|week|fortnight|month|quarter|year)ly onwards? ish except
  excluding apart if unless yesterday tmr tmrw 2mor\\w* \\d[\\d.]*(?:h\\d*|hrs?|ish|wks?) \\d+${MONTH}
  (?:${MONTH}|${WEEKDAY}|tomorrow)\\d.*`);
const ORDINALS = oneOf(`first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth [a-z]+teenth
  twentieth thirtieth`);
const SPANS = oneOf("days years? nights minutes \\d+m");
const HOURS = oneOf("midnight night half before after lunchtime sometime eod asap thing now soon later \\d+[ap]");
const PARTS_OF_DAY = oneOf("morning afternoon evening");
const MEALS = oneOf("breakfast brunch lunch dinner");
const MONTHS = oneOf(MONTH);
const OTHER_DAYS = oneOf(`years? year['’]s christmas xmas easter eid (?:today|tomorrow|${WEEKDAY})['’]s`);
/** "Tomorow" and "wensday" are so common that people slip on top of them. */
const DAYS = `today tomorrow tomorow thurs monday tuesday wednesday wensday thursday friday saturday sunday january
  february september october november december`.split(/\s+/);
/** Many a word is close to these: "match". */
const SHORT_MONTHS = "march april june july august".split(" ");

const HOMES = "units? villa flat apartment office room suite plot tower floor gate terminal phase part no";
const OF_A_HOME = oneOf(HOMES);
/** The number after them is a home's, or says how many come along. */
const NUMBERED = oneOf(`${HOMES} for of with`);
/** Whoever comes after them is a person: "Call May", "lunch with Frida". */
const MEETS = oneOf("with call meet see visit");

/** One letter is missing, too many or wrong, or two are swapped. */
function isSlipOf(typed: string, meant: string): boolean {
  let at = 0;
  while (at < meant.length && typed[at] === meant[at]) at += 1;
  const [rest, right] = [typed.slice(at), meant.slice(at)];
  const isSwapped = rest[0] === right[1] && rest[1] === right[0] && rest.slice(2) === right.slice(2);
  return isSwapped || rest === right.slice(1) || rest.slice(1) === right || rest.slice(1) === right.slice(1);
}

const isSlip = (word: string, days: readonly string[]) =>
  word.length > 3 && !/^tours$/i.test(word) && days.some((day) => isSlipOf(word.toLowerCase(), day));

/** A piece with what stands around it, and what the order lacks. */
interface Place {
  piece: OrderPiece;
  earlier: readonly OrderPiece[];
  before: string;
  next?: OrderPiece;
  /** The words before make another time of this one: "until Friday", "every other week". */
  isTurned: boolean;
  lacksDay: boolean;
  lacksHour: boolean;
  /** Whole days are kept free, freed or cleared. */
  isWhole: boolean;
}

const UNCLEAR: Readonly<Partial<Record<OrderPiece["kind"], (place: Place) => boolean>>> = {
  day({ piece: { written, plain, lastDay }, earlier, before, isTurned }) {
    const isFrom = /^from$/i.test(before) && !lastDay;
    // "3, 5 and 9 March", but not "unit 12, 9 March"
    const isListed =
      HAS_MONTH.test(written) &&
      /^(?:,|&|and|to|[-–—])$/i.test(before) &&
      /^\d\d?(?:\D|$)/.test(earlier.at(-2)?.written ?? "") &&
      !NUMBERED.test(earlier.at(-3)?.written ?? "");
    return isTurned || isFrom || isListed || ![plain, lastDay ?? plain].every((day) => /^\d{4}-/.test(day));
  },

  hour: ({ piece: { minutes }, before, isTurned, isWhole }) =>
    isTurned || (isWhole && !minutes && /^from$/i.test(before)),

  // "In an hour", "remind me an hour before", "block an hour"
  length: ({ before, next, isTurned, isWhole, lacksHour }) =>
    isTurned ||
    (isWhole && lacksHour) ||
    /^(?:in|within)$/i.test(before) ||
    /^(?:before|after|earlier|later)$/i.test(next?.written ?? ""),

  number({ piece: { written }, earlier, before, next, lacksDay, lacksHour }) {
    if (/^(?:%|k|m|mn|mio|million)$/i.test(next?.written ?? "")) return false;
    // "The 4th", but not "the 4th floor"
    const isDate = /^\d+(?:[a-z]+|[./-]\d+(?:[./-]\d+)?)$/.test(written) && !OF_A_HOME.test(before);
    // "Tomorrow 4", "Tuesday 29 4pm"
    const isOfDay = isDate || earlier.at(-1)?.kind === "day";
    const isCounted = /^in$/i.test(before) && (lacksDay || isAlone(next));
    // "Lunch at 4", "2-4"
    const isPlaced = /^(?:at|past|to|until|till|[-–—])$/i.test(before);
    // "Friday dinner 8", "meeting 1600 tomorrow"
    const isAtEnd = (!next || next.kind === "day") && /^(?:1?\d|2[0-4]|[012]\d[0-5][05])$/.test(written);
    const isShort = /^(?:\d\d?|20\d\d|[a-z]+)$/i.test(written);
    const isHour =
      /^\d{1,2}[.:]\d\d$/.test(written) ||
      (isPlaced && isShort && isAlone(next)) ||
      (isAtEnd && !NUMBERED.test(before));
    return (isOfDay && isAlone(next)) || isCounted || (lacksHour && isHour);
  },

  // "Until lunch"
  to: ({ piece: { written }, next }) => !next || (REACHES.test(written) && next.kind === "word"),

  word({ piece: { written }, earlier, before, next, isTurned, lacksDay, lacksHour, isWhole }) {
    // "Unit 12A"
    if (OF_A_HOME.test(before) && /^\d/.test(written)) return false;
    const is = (list: RegExp) => list.test(written);
    const isCounted = COUNTS.test(before) || /^(?:number|day|hour)$/.test(earlier.at(-1)?.kind ?? "");
    const isBesideNumber = [earlier.at(-1), next].some((piece) => piece?.kind === "number");
    const isDay = is(MONTHS) || is(OTHER_DAYS) || isSlip(written, isBesideNumber ? [...DAYS, ...SHORT_MONTHS] : DAYS);
    return (
      // "I am" is no hour.
      (is(WHENS) && !/^i$/i.test(before)) ||
      (is(ORDINALS) && isAlone(next)) ||
      (is(SPANS) && (isTurned || isCounted)) ||
      // "4 pm London time"
      (/^time$/i.test(written) && earlier.at(-2)?.kind === "hour") ||
      (is(HOURS) && lacksHour) ||
      (is(PARTS_OF_DAY) && (isTurned || (isWhole && lacksHour))) ||
      (is(MEALS) && lacksHour && (isWhole || /^at$/i.test(before))) ||
      (is(MONTHS) && (isTurned || COUNTS.test(before))) ||
      (/^day$/i.test(written) && (isTurned || /^of$/i.test(before))) ||
      (isDay && lacksDay && !MEETS.test(before))
    );
  },
};

/** What names a day or an hour that nobody can tell, or that no single entry has; "" when there is nothing. */
export function unclearWhen(text: string, pieces: readonly OrderPiece[], intent: CalendarIntent): string {
  const daysAndHours = pieces.filter(({ kind }) => kind === "day" || kind === "hour");
  const find = (kind: OrderPiece["kind"]) => daysAndHours.find((piece) => piece.kind === kind);
  const [day, hour] = [find("day"), find("hour")];
  const order = {
    lacksDay: !day,
    // What is cancelled is shown before it goes.
    lacksHour: !hour && intent !== "cancel",
    isWhole: intent !== "schedule" && intent !== "video_call",
  };
  const at = pieces.findIndex((piece, place) => {
    const earlier = pieces.slice(0, place);
    const turn = earlier.findLast(({ written }) => !LEADS.test(written));
    const isTurned = TURNS.test(turn?.written ?? "");
    const before = earlier.at(-1)?.written ?? "";
    return UNCLEAR[piece.kind]?.({ ...order, piece, earlier, before, next: pieces[place + 1], isTurned });
  });
  if (at < 0) {
    const isOther = ({ kind, plain }: OrderPiece) => plain !== (kind === "day" ? day : hour)?.plain;
    // One entry has one day and one hour, or several days.
    const tooMuch = daysAndHours.find(isOther) ?? (day?.lastDay && (hour || intent === "video_call") ? day : undefined);
    return tooMuch?.written ?? "";
  }
  // "Two weeks" alone wouldn't say what is meant by "in two weeks".
  const belongs = ({ kind, written }: OrderPiece) =>
    kind === "number" || [TURNS, COUNTS, LEADS].some((each) => each.test(written));
  let first = at;
  while (first > 0 && belongs(pieces[first - 1] as OrderPiece)) first -= 1;
  // Nor would "before", without the lunch.
  const { kind, written } = pieces[at] as OrderPiece;
  const isHalf = REACHES.test(written) || (kind === "number" && !isAlone(pieces[at + 1]));
  return text.slice(pieces[first]?.begins, pieces[isHalf ? at + 1 : at]?.ends);
}

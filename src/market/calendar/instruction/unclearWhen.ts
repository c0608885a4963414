import { WRITTEN_DAYS } from "./instructionDate";
import { isAlone, type OrderPiece } from "./orderPieces";
import type { CalendarIntent } from "./parseCalendarInstruction";

const words = (all: string) => new RegExp(`^(?:${all.trim().replace(/\s+/g, "|")})$`, "i");

/** After these words another day or hour is meant than the one that is written, or several. */
const TURNS = words(`by before after until till through to since except not or every each other last past first second
   third fourth half quarter (?:dai|week|fortnight|month)ly`);
/** These words say which week is meant, or how many. */
const COUNTS = words("next this following coming in within an? few");
const LEADS = words("on at the next this coming");

const SPANS = words("days (?:week|month|year)s? weekends? fortnights? nights");
const OTHER_DAYS = words("yesterday weekdays? tmrw? weds year['’]s christmas easter eid now soon later");
const HOURS = words("midnight night half \\d{1,2}(?:h\\d*|hrs?|ish)");
const PARTS_OF_DAY = words("morning afternoon evening");
/** The number after them is a home's, or says how many come along. */
const NUMBERED = words(`units? villa flat apartment office room suite plot tower floor gate terminal phase part no for
  of with`);
const MONTH = new RegExp(`^${WRITTEN_DAYS.month}$`, "i");
/** Months that are people as well: "Call May". */
const PEOPLE = words("jan mar april apr may june aug august");
const OF_A_DAY = new RegExp(`^(?:today|tomorrow|${WRITTEN_DAYS.weekday})['’]s$`, "i");
/** "Tomorow" and "wensday" are so common that people slip on top of them. */
const LONG_DAYS = `tomorrow tomorow monday tuesday wednesday wensday thursday friday saturday sunday january february
  september october november december`.split(/\s+/);

/** One letter is missing, too many or wrong, or two are swapped. */
function isSlipOf(typed: string, meant: string): boolean {
  let at = 0;
  while (at < meant.length && typed[at] === meant[at]) at += 1;
  const [rest, right] = [typed.slice(at), meant.slice(at)];
  const isSwapped = rest[0] === right[1] && rest[1] === right[0] && rest.slice(2) === right.slice(2);
  return isSwapped || rest === right.slice(1) || rest.slice(1) === right || rest.slice(1) === right.slice(1);
}

const isSlip = (word: string) => word.length > 5 && LONG_DAYS.some((day) => isSlipOf(word.toLowerCase(), day));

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
  day({ piece: { plain, lastDay }, earlier, before, isTurned }) {
    const isFrom = /^from$/i.test(before) && !lastDay;
    // "3, 5 and 9 March"
    const isListed = earlier.at(-2)?.kind === "number" && /^(?:,|&|and|to|[-–—])$/i.test(before);
    return isTurned || isFrom || isListed || !/^\d{4}-/.test(plain);
  },

  hour: ({ piece: { minutes }, before, isTurned, isWhole }) =>
    isTurned || (isWhole && !minutes && /^from$/i.test(before)),

  // "In an hour", "remind me an hour before"
  length: ({ before, next, isTurned }) =>
    isTurned || /^(?:in|within)$/i.test(before) || /^(?:before|after|earlier|later)$/i.test(next?.written ?? ""),

  number({ piece: { written }, earlier, before, next, lacksDay, lacksHour }) {
    if (/^(?:%|k|m|mn|mio|million)$/i.test(next?.written ?? "")) return false;
    const isDay = /^\d{1,2}[./]\d{1,2}([./]\d{2,4})?$/.test(written) || (/^\d+[a-z]/.test(written) && isAlone(next));
    // "Lunch at 4", "tomorrow 4", "2-4"
    const isPlaced = earlier.at(-1)?.kind === "day" || /^(?:at|past|to|until|till|[-–—])$/i.test(before);
    // "Friday dinner 8", "meeting 1600 tomorrow"
    const isAtEnd = (!next || next.kind === "day") && /^(?:1?\d|2[0-4]|[012]\d[0-5][05])$/.test(written);
    const isShort = /^(?:\d\d?|20\d\d|[a-z]+)$/i.test(written);
    const isHour =
      /^\d{1,2}[.:]\d\d$/.test(written) ||
      (isPlaced && isShort && isAlone(next)) ||
      (isAtEnd && !NUMBERED.test(before));
    return (lacksDay && isDay) || (lacksHour && isHour);
  },

  word({ piece: { written }, earlier, before, isTurned, lacksDay, lacksHour, isWhole }) {
    const isCounted = COUNTS.test(before) || /^(?:number|day)$/.test(earlier.at(-1)?.kind ?? "");
    if (SPANS.test(written)) return isTurned || isCounted;
    if (/^day$/i.test(written)) return isTurned;
    if (HOURS.test(written)) return lacksHour;
    if (PARTS_OF_DAY.test(written)) return isWhole || isTurned;
    if (MONTH.test(written)) return isTurned || COUNTS.test(before) || (lacksDay && !PEOPLE.test(written));
    const isDay = OTHER_DAYS.test(written) || OF_A_DAY.test(written) || isSlip(written);
    return isDay && (isTurned || lacksDay);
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
  return text.slice(pieces[first]?.begins, pieces[at]?.ends);
}

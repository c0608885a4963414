import { readCalendarOrder } from "../../../src/market/calendar/instruction/calendarOrder";
import { addDays, formatHouseTime, houseTimeText } from "../../../src/ui/formats/houseTime";
import { nextEntries, whatLiesAhead } from "../../calendar/conciergeCalendar";
import { confirmedViewings } from "../../calendar/entries";
import { today } from "../../holdings/managedProperties";
import type { Listing } from "../../homes/openingListings";
import { unsettled } from "../../requests/viewingMoves";
import { type Viewing, viewings } from "../../requests/viewings";
import { homeIn, homeOf } from "../../rooms/shownRoom";
import { homesNamed } from "./homeSearch";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const ASKS_FOR_CALENDAR = /\b(what|show|open|see|check|anything|my)\b.*\b(calendar|diary|agenda)\b/i;
/** "When is my next viewing?", "any meetings?" */
const KIND =
  /\b(?:my|any|next|first|upcoming|are our|(?:when|what)(?:['’]?s| is)? (?:the|our)) (viewing|call|meeting|appointment)(s?)\b/i;
/** What asks for the calendar beside a day: "What's on tomorrow". */
const ASKS_FOR_DAY =
  /\bwhat(['’]?s| is) (on|planned|up|happening|my|our)\b|\b(do|have) (i|we)\b|\b(anything|free|busy|available|planned)\b|^and( \w+){1,2}\W*$/i;
const WEEK = /\b(this|next|coming) week(end)?\b/i;
/** A day that nobody can tell isn't the next two weeks. */
const ASKS_FOR_OWN_TIME = /^\D*\b((my|our) week|(am|are) (i|we) (free|busy|available))\b\D*$/i;

const OPENS = "“Show my calendar” opens it.";

/**
 * Viewings that the member and the House have yet to agree on, each in a sentence: from a day on, or all. Their
 * communities stay out of it: the next search would look there alone.
 */
export const viewingsAsked = (
  { store, speaker: { seat } }: Question,
  day = "",
  days = 1,
  refs?: readonly string[],
): string[] =>
  viewings.of(store, seat).flatMap((viewing) => {
    const start = viewing.proposed_start_at ?? viewing.requested_start_at;
    if (
      !unsettled.includes(viewing.status) ||
      refs?.includes(viewing.ref) === false ||
      start < houseTimeText(new Date())
    )
      return [];
    if (day && (start < day || start >= addDays(day, days))) return [];
    const [home, when] = [homeOf(store, viewing).building || viewing.ref, formatHouseTime(start)];
    return viewing.proposed_by_role === "house"
      ? `For your viewing of ${home} the House proposes ${when}. “Show me ${viewing.ref}” brings up its page, where you answer.`
      : `The Desk has yet to confirm your viewing of ${home} on ${when}.`;
  });

const isOver = ({ status, confirmed_start_at: start = "9" }: Viewing) =>
  status !== "cancelled" && start < houseTimeText(new Date());

/** When the member sees the home that they name: of two in one building, that with the number. */
function aboutViewingOf(question: Question, homes: readonly (Listing | undefined)[]): string {
  const { store, speaker } = question;
  const refs = homes.flatMap((home) => home?.ref ?? []);
  const asked = viewingsAsked(question, "", 1, refs);
  const settled = confirmedViewings(store, speaker.seat).flatMap((viewing) =>
    refs.includes(viewing.ref) && !isOver(viewing)
      ? `You see ${homeIn(store, viewing)} on ${formatHouseTime(viewing.confirmed_start_at ?? "")}.`
      : [],
  );
  return [...settled, ...asked].join(" ") || `No viewing of that home stands in your calendar. ${OPENS}`;
}

/** What of a kind lies ahead: all of it, or the next one. Of a viewing also what the calendar doesn't hold. */
function aboutKind(question: Question, kind: string, isAll: boolean): string {
  const { store, speaker } = question;
  const found = nextEntries(store, speaker.seat, kind).slice(0, isAll ? undefined : 1);
  const next =
    found.length > 0 && `Your next ${kind}${found.length > 1 ? "s are" : " is"} ${found.join(", ")}. ${OPENS}`;
  const asked = kind === "viewing" ? viewingsAsked(question) : [];
  if (next || asked.length > 0) return [next, ...asked].filter(Boolean).join(" ");
  const last = kind === "viewing" && viewings.of(store, speaker.seat).findLast(isOver);
  const before =
    last &&
    `The last was of ${homeOf(store, last).building || last.ref}, on ${formatHouseTime(last.confirmed_start_at ?? "")}.`;
  return [`No ${kind} stands in your calendar.`, before || OPENS].join(" ");
}

/** What is left of this week, or all of the next one: its first day, and how many. */
function weekIn(words: string): [day: string, days: number] | undefined {
  const left = 7 - ((new Date(`${today()}T12:00Z`).getUTCDay() + 6) % 7);
  if (/\bnext week\b/i.test(words)) return [addDays(today(), left), 7];
  return /\bthis week\b/i.test(words) ? [today(), left] : undefined;
}

/** What stands in the member's calendar: on a day, in a week, of a kind, or in the next weeks. */
export function aboutCalendar(question: Question): Reply | undefined {
  const { words, store, speaker } = question;
  const { explicitDate, targetDate } = readCalendarOrder(words, { today: today() });
  const [day, days] = explicitDate ? [targetDate, 1] : (weekIn(words) ?? []);
  const [, kind, isAll] = KIND.exec(words) ?? [];
  const seen = kind?.toLowerCase() === "viewing" ? homesNamed(question, words) : [];
  if (seen.length > 0) return { text: aboutViewingOf(question, seen) };
  if (kind && !day) return { text: aboutKind(question, kind.toLowerCase(), Boolean(isAll)) };
  const asksForDay = (explicitDate || WEEK.test(words)) && ASKS_FOR_DAY.test(words);
  if (!kind && !asksForDay && !ASKS_FOR_OWN_TIME.test(words) && !ASKS_FOR_CALENDAR.test(words)) return undefined;
  const asked = kind?.toLowerCase() === "viewing" ? viewingsAsked(question, day, days) : [];
  return { text: [...asked, whatLiesAhead(store, speaker.seat, day, days), OPENS].join(" ") };
}

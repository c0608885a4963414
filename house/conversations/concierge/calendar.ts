import { readCalendarOrder } from "../../../src/market/calendar/instruction/calendarOrder";
import { nextEntry, whatLiesAhead } from "../../calendar/conciergeCalendar";
import { today } from "../../holdings/managedProperties";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const ASKS_FOR_CALENDAR =
  /\b(what|show|open|see|check|anything|my)\b.*\b(calendar|diary|agenda)\b|\b(my|any|next|first|upcoming) (appointments?|meetings?|viewings?|calls?)\b/i;
/** What asks for the calendar beside a day: "What's on tomorrow". */
const ASKS_FOR_DAY =
  /\bwhat(['’]?s| is) (on|planned|up|happening|my|our)\b|\b(do|have) (i|we)\b|\b(anything|free|busy|available|planned)\b|^and( \w+){1,2}\W*$/i;
const WEEK = /\b(this|next|coming) week(end)?\b/i;
/** A day that nobody can tell isn't the next two weeks. */
const ASKS_FOR_OWN_TIME = /^\D*\b((my|our) week|(am|are) (i|we) (free|busy|available))\b\D*$/i;
const NEXT = /\b(?:when|what)(?:['’]?s| is| are)? (?:my|the|our) (?:next )?(viewing|call|meeting|appointment)\b/i;

const OPENS = "“Show my calendar” opens it.";

/** What stands in the member's calendar: on a day, of a kind, or in the next weeks. */
export function aboutCalendar({ words, store, speaker: { seat } }: Question): Reply | undefined {
  const kind = NEXT.exec(words)?.[1]?.toLowerCase();
  if (kind) return { text: `${nextEntry(store, seat, kind)} ${OPENS}` };
  const { explicitDate, targetDate } = readCalendarOrder(words, { today: today() });
  const asksForDay = (explicitDate || WEEK.test(words)) && ASKS_FOR_DAY.test(words);
  if (!asksForDay && !ASKS_FOR_OWN_TIME.test(words) && !ASKS_FOR_CALENDAR.test(words)) return undefined;
  return { text: `${whatLiesAhead(store, seat, explicitDate ? targetDate : "")} ${OPENS}` };
}

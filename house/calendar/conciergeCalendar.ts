import {
  type CalendarOrder,
  doneWords,
  orderSpan,
  readCalendarOrder,
} from "../../src/market/calendar/instruction/calendarOrder";
import { daysSpanned } from "../../src/market/calendar/records/calendarDays";
import {
  type CalendarItem,
  mergeHouseEvents,
  splitHouseAndPersonal,
} from "../../src/market/calendar/records/calendarItem";
import { addDays, formatHouseTime, houseTimeText } from "../../src/ui/formats/houseTime";
import type { Seat } from "../accounts";
import type { Reply } from "../conversations/concierge/replyStream";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";
import { addOwn, book, callGrant, removeEntry } from "./booking";
import { blocksOf, itemsOf, within, writtenStart } from "./entries";

const MOST_NAMED = 4;

/** An entry in a sentence: "“Dentist” (24 Dec 2026, 16:00)". */
const named = (item: CalendarItem) => `“${item.title}” (${writtenStart(item)})`;

/** What a seat hasn't declined, the first entry first. */
function entriesWithin(store: Store, seat: Seat, day: string, days: number): CalendarItem[] {
  const house = mergeHouseEvents(itemsOf(store, seat, "outside"), itemsOf(store, seat, "house"));
  const { allEvents } = splitHouseAndPersonal(house, itemsOf(store, seat, "own"));
  return within(allEvents, day, days)
    .filter(({ rsvp_status }) => rsvp_status !== "declined")
    .sort((one, other) => String(one.start).localeCompare(String(other.start)));
}

const kinds: Readonly<Record<string, (item: CalendarItem) => boolean>> = {
  viewing: ({ kind }) => kind === "viewing",
  call: ({ modality }) => modality === "video_call" || modality === "phone",
  meeting: ({ kind }) => kind === "meeting",
};

/** A seat's next entries of a kind: "viewing", "call", "meeting", or any other word for all of them. */
export const nextEntries = (store: Store, seat: Seat, kind: string): string[] =>
  entriesWithin(store, seat, "", 365)
    .filter(kinds[kind] ?? Boolean)
    .map(named);

/** What stands in a seat's calendar on a day, on several from it on, or from now on. */
export function whatLiesAhead(store: Store, seat: Seat, day = "", days = day ? 1 : 14): string {
  const found = entriesWithin(store, seat, day, days);
  const isSpan = day !== "" && days > 1;
  const until = isSpan ? ` to ${formatHouseTime(addDays(day, days - 1))}` : "";
  const when = day ? `${isSpan ? "from" : "on"} ${formatHouseTime(day)}${until}` : "in the next two weeks";
  if (found.length === 0) return `Nothing stands in your calendar ${when}.`;
  const told = isSpan ? found : found.slice(0, MOST_NAMED);
  const others = found.length - told.length;
  const more = others > 0 ? `, and ${others} more` : "";
  return `In your calendar ${when}: ${told.map(named).join(", ")}${more}.`;
}

/**
 * An order as the House understands it. Where the member is it doesn't know: `isCertain` says whether their words mean
 * the same days anywhere.
 */
function readOrder(words: string): CalendarOrder & { isCertain: boolean } {
  const dayAt = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString().slice(0, 10);
  const order = readCalendarOrder(words, { today: dayAt(-12), now: houseTimeText(new Date()) });
  const elsewhere = readCalendarOrder(words, { today: dayAt(14) });
  const isCertain =
    order.targetDate === elsewhere.targetDate && order.targetEndDate === elsewhere.targetEndDate && !order.unreadable;
  return { ...order, isCertain };
}

/** The card that tells the line what was done. */
const receipt = (card_type: string, id: string, data: object): Reply["events"] => [
  { inline_card: { card_type, entity_id: id, ...data } },
];

function carryOut(house: House, seat: Seat, order: CalendarOrder): Reply["events"] {
  const { intent, title, targetDate, targetEndDate, scheduledTime, isAllDay } = order;
  // The page asks its member first.
  if (order.isGuessed) return undefined;
  if (intent === "block") {
    const { id } = addOwn(house, seat, { title, reason: title, ...orderSpan(order), all_day: isAllDay, kind: "block" });
    return receipt("calendar_block_receipt", id, { start_date: targetDate, end_date: targetEndDate });
  }
  if (intent === "video_call") {
    const call = book(house, seat, { title, ...orderSpan(order) }, { isCall: true });
    const when = { scheduled_date: targetDate, scheduled_time: scheduledTime };
    return receipt("video_call_scheduled_receipt", call.id, {
      ...when,
      title,
      join_url: callGrant(house, call).join_url,
    });
  }
  const blocks = blocksOf(house.store, seat, targetDate);
  // What frees other days, too, is for the member to confirm.
  const isLonger = targetEndDate !== targetDate || blocks.some((block) => daysSpanned({ ...block }).length > 1);
  if (intent !== "unblock" || isLonger) return undefined;
  for (const { id } of blocks) removeEntry(house, seat, id);
  return blocks[0] && receipt("calendar_unblock_receipt", blocks[0].id, { date: targetDate });
}

/** Answers what a member writes above their calendar. What the House leaves alone, the page does itself. */
export function answerCalendarOrder(house: House, seat: Seat, words: string): Reply {
  const { isCertain, ...order } = readOrder(words);
  if (order.intent === "question") {
    // Here the House's own day will do: the answer names it.
    const asked = readCalendarOrder(words, { today: houseTimeText(new Date()).slice(0, 10) });
    return { text: whatLiesAhead(house.store, seat, asked.explicitDate ? asked.targetDate : "") };
  }
  try {
    const events = isCertain ? carryOut(house, seat, order) : undefined;
    return events ? { events, text: doneWords(order) } : { text: "" };
  } catch (failure) {
    if (!(failure instanceof Refusal) || failure.status !== 409) throw failure;
    return { events: [{ inline_card: { card_type: "calendar_conflict_notice", subtitle: failure.detail } }], text: "" };
  }
}

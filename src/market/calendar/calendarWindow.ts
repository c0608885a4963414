import { useEffect, useEffectEvent } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { addDays } from "../../ui/formats/houseTime";
import { daysSpanned } from "./records/calendarDays";
import { byStart, type CalendarItem } from "./records/calendarItem";
import { entriesOf, loadCalendar } from "./records/calendarSources";

/** The six weeks on screen, and a few days more. */
const DAYS = 45;

type ItemsByDay = ReadonlyMap<string, readonly CalendarItem[]>;

/** What the calendar holds around a month. */
export interface CalendarWindow {
  /** Its first day. */
  start: string;
  /** The House's entries, then the member's own. */
  items: readonly CalendarItem[];
  byDay: ItemsByDay;
  /** What couldn't be read: days may hold more than is shown. */
  failures: readonly { label: string; detail: string }[];
}

/** The entries of each day, by when they begin. */
export function itemsByDay(items: readonly CalendarItem[]): ItemsByDay {
  const days = new Map<string, CalendarItem[]>();
  for (const item of items) {
    const spanned = daysSpanned(item);
    for (const day of spanned.length > 0 ? spanned : [String(item.start ?? "").slice(0, 10)]) {
      const known = days.get(day) ?? [];
      if (!day || (item.id && known.some(({ id }) => id === item.id))) continue;
      days.set(day, known);
      known.push(item);
    }
  }
  for (const known of days.values()) known.sort(byStart);
  return days;
}

async function readWindow(start: string, signal: AbortSignal): Promise<CalendarWindow> {
  const { houseClean, personalClean, failures } = entriesOf(await loadCalendar(DAYS, start, signal));
  const items = [...houseClean, ...personalClean.map((item) => ({ ...item, isOwn: true }))];
  return { start, items, byDay: itemsByDay(items), failures };
}

const NOTHING: CalendarWindow = { start: "", items: [], byDay: new Map(), failures: [] };

/**
 * The calendar from a day on. What was loaded stays while another month loads; `isKnown` says of which days everything is
 * there.
 */
export function useCalendarWindow(start: string) {
  const { answer = NOTHING, reload } = useLoaded(`calendar ${start}`, (signal) => readWindow(start, signal), {
    keepsLast: true,
    inTurn: true,
    onReturn: true,
    events: ["zq:calendar-refresh"],
  });
  const isLoaded = answer.start === start;
  const isRead = (day: string) => answer.start !== "" && day >= answer.start && day < addDays(answer.start, DAYS);
  return {
    ...answer,
    reload,
    isLoaded,
    isKnown: (day: string) => isRead(day) && answer.failures.length === 0,
  };
}

/** As far as the House looks ahead at once. */
const AHEAD = 62;

/** Finds the day of an entry that the member was told of, whenever it is asked for. */
export function useDayOfEntry(id: string, seq: number, open: (day: string) => void): void {
  const found = useEffectEvent(open);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same entry asked for again opens again
  useEffect(() => {
    if (!id) return;
    const reading = new AbortController();
    const find = async () => {
      const { allEvents } = entriesOf(await loadCalendar(AHEAD, "", reading.signal));
      const item = allEvents.find((each) => each.id === id);
      const [day] = item ? daysSpanned(item) : [];
      if (day) found(day);
    };
    // One that has gone leaves the calendar as it is.
    find().catch(() => {});
    return () => reading.abort();
  }, [id, seq]);
}

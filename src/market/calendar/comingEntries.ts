import { type HouseRecords, houseRecords, useHouseRecords } from "../../session/houseRecords";
import { type CalendarItem, splitHouseAndPersonal } from "./records/calendarItem";
import { type CalendarEvents, loadCalendar } from "./records/calendarSources";

const DAYS = 14;
const FORTNIGHT = "fortnight";
const MOST_ENTRIES = 5;

/** What comes next in the member's calendar. */
export interface ComingEntries {
  items: readonly CalendarItem[];
  /** What couldn't be read: without it nobody knows what else is booked. */
  failures: readonly { label: string; detail: string }[];
}

const eventsOf = (source: CalendarEvents) => (source.kind === "ok" ? source.events : []);
const startOf = ({ start = "" }: CalendarItem) => start;

/** Null while the House has no calendar for the member. One that was there once stays as it was. */
const fortnight: HouseRecords<ComingEntries | null> = houseRecords(
  async (key, signal) => {
    const { house, personal } = await loadCalendar(DAYS, "", signal);
    if (house.kind === "off" && personal.kind === "off") return fortnight.known(key).answer ?? null;
    const { allEvents } = splitHouseAndPersonal(eventsOf(house), eventsOf(personal));
    const sources = [
      ["House appointments", house],
      ["Personal items", personal],
    ] as const;
    return {
      items: allEvents
        .sort((one, other) => (startOf(one) < startOf(other) ? -1 : startOf(one) > startOf(other) ? 1 : 0))
        .slice(0, MOST_ENTRIES),
      failures: sources.flatMap(([label, source]) =>
        source.kind === "failed" ? [{ label, detail: source.detail }] : [],
      ),
    };
  },
  ["zq:calendar-refresh"],
);

/** The next entries of the coming fourteen days; nothing before the first answer and where there is no calendar. */
export const useComingEntries = (): ComingEntries | undefined =>
  useHouseRecords(fortnight, FORTNIGHT).answer ?? undefined;

import { type HouseRecords, houseRecords, useHouseRecords } from "../../session/loading/houseRecords";
import { byStart, type CalendarItem } from "./records/calendarItem";
import { entriesOf, loadCalendar } from "./records/calendarSources";

const DAYS = 14;
const FORTNIGHT = "fortnight";
const MOST_ENTRIES = 5;

/** What comes next in the member's calendar. */
export interface ComingEntries {
  items: readonly CalendarItem[];
  /** What couldn't be read: without it nobody knows what else is booked. */
  failures: readonly { label: string; detail: string }[];
}

/** Null while the House has no calendar for the member. One that was there once stays as it was. */
const fortnight: HouseRecords<ComingEntries | null> = houseRecords(
  async (key, signal) => {
    const loaded = await loadCalendar(DAYS, "", signal);
    const isOff = loaded.house.kind === "off" && loaded.personal.kind === "off";
    if (isOff) return fortnight.known(key).answer ?? null;
    const { allEvents, failures } = entriesOf(loaded);
    return { items: allEvents.sort(byStart).slice(0, MOST_ENTRIES), failures };
  },
  ["zq:calendar-refresh"],
);

/** The next entries of the coming fourteen days; undefined before the first answer, null where there is no calendar. */
export const useComingEntries = (): ComingEntries | null | undefined => useHouseRecords(fortnight, FORTNIGHT).answer;

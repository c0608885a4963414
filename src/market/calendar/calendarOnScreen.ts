import type { CalendarViewName } from "../events/calendarViews";
import type { CalendarItem } from "./records/calendarItem";

/** What the instruction line reads of the calendar that it stands in, and what it may change there. */
export interface CalendarOnScreen {
  /** What was loaded last: the House's entries, then the member's own. */
  items: readonly CalendarItem[];
  /** "" while no day is open. */
  selectedDay: string;
  /** Lies in the month, or the week, on screen. */
  anchor: Date;
  view: CalendarViewName;
  chooseView: (view: CalendarViewName) => void;
  /** Brings a day on screen and reads the calendar again; done once it is there. It never fails. */
  showDay: (day: string) => Promise<void>;
}

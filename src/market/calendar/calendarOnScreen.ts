import type { CalendarViewName } from "../events/calendarViews";
import type { CalendarItem } from "./records/calendarItem";

/** What the instruction line reads of the calendar that it stands in, and what it may change there. */
export interface CalendarOnScreen {
  /** "" while no day is open. */
  selectedDay: string;
  /** Lies in the month, or the week, on screen. */
  anchor: Date;
  view: CalendarViewName;
  chooseView: (view: CalendarViewName) => void;
  /** Brings a day on screen, if it isn't there. */
  showDay: (day: string) => void;
  onJoinVideoCall: (item: CalendarItem) => void;
}

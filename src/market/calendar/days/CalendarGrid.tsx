/*
 * Lays the days out as a table of weeks and gives each cell its entries, its market rows and its
 * flags. It also runs the keyboard for the whole table: focus entering a cell is remembered as the
 * day reached, that day becomes the one Tab stop, and arrows move the focus on from there. The
 * cells hold no state for this; they only learn whether they are the stop.
 */
import { type KeyboardEvent, memo, type SyntheticEvent, useState } from "react";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { dateWriter, toDateKey } from "../../../ui/formats/houseTime";
import type { CalendarViewName } from "../../events/calendarViews";
import type { MarketEvent } from "../../events/marketEvents";
import type { CalendarItem } from "../records/calendarItem";
import { type DayActions, DayCell } from "./DayCell";
import styles from "./days.module.css";

/**
 * Has to begin on the same weekday as the cells, since a column is only a position in the row.
 */
const WEEK = ["MON", "TUE", "WED", "THU", "FRI", "SAT", "SUN"];
/**
 * One shared list for empty days. A new one at each render would make every memoized cell without
 * entries draw again.
 */
const NOTHING: readonly never[] = [];

const writtenDay = dateWriter("en-GB", { weekday: "long", day: "numeric", month: "long", year: "numeric" });

interface CalendarGridProps extends DayActions {
  /** The month on screen. */
  label: string;
  /** Whole weeks, Monday first. */
  cells: readonly Date[];
  month: number;
  today: string;
  selectedDay: string;
  itemsByDay: ReadonlyMap<string, readonly CalendarItem[]>;
  marketByDay: ReadonlyMap<string, readonly MarketEvent[]>;
  view: CalendarViewName;
  canEditHouse: boolean;
}

const STEPS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** Weeks of days. The Tab key stops at one of them, and arrows move between them. */
export const CalendarGrid = memo(function CalendarGrid(props: CalendarGridProps) {
  const { label, cells, month, today, selectedDay, itemsByDay, marketByDay, ...rest } = props;
  const days = cells.map(toDateKey);
  const [reached, setReached] = useState("");
  // The cells may begin with days of the month before, so this looks for the first that belongs to
  // this one.
  const first = days[cells.findIndex((date) => date.getMonth() === month)];
  // The first of these that is on screen wins. After a change of month the day reached may be
  // gone, and without a fallback Tab could find no day.
  const stop = [reached, selectedDay, today].find((day) => days.includes(day)) ?? first;

  const dayOf = ({ target }: SyntheticEvent) => (target as Element).closest<HTMLElement>("td")?.dataset.day ?? "";
  // An entry that is deleted leaves the focus with its day.
  const grid = useFocusKept<HTMLTableElement>(itemsByDay);
  // Focus on the table itself belongs to no day and is passed on to the stop.
  const onFocus = (event: SyntheticEvent<HTMLTableElement>) => {
    const day = dayOf(event);
    if (day) setReached(day);
    else event.currentTarget.querySelector<HTMLElement>('[tabindex="0"]')?.focus({ preventScroll: true });
  };
  const onKeyDown = (event: KeyboardEvent<HTMLTableElement>) => {
    const at = days.indexOf(dayOf(event));
    // The ends of the week in which the focus is: from 16, Home gives 14 and End gives 20.
    const ends: Readonly<Record<string, number>> = { Home: at - (at % 7), End: at - (at % 7) + 6 };
    // Any other key adds NaN, which finds no day, and so does a step off the grid, such as up from
    // 3 to -4.
    const next = days[ends[event.key] ?? at + (STEPS[event.key] ?? Number.NaN)];
    // Without the check on the position, a right arrow from outside the cells would go from -1 to
    // the first day. Returning early leaves other keys to the browser.
    if (at < 0 || !next) return;
    event.preventDefault();
    event.currentTarget.querySelector<HTMLElement>(`[data-day="${next}"] button`)?.focus();
  };

  return (
    <div className={styles.days}>
      <table
        ref={grid}
        tabIndex={-1}
        // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its days are reached by arrows
        role="grid"
        aria-label={label}
        className={styles.grid}
        onKeyDown={onKeyDown}
        onFocus={onFocus}
      >
        <thead>
          <tr>
            {WEEK.map((name) => (
              <th key={name} scope="col">
                {name}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {days.flatMap((monday, week) =>
            week % 7 === 0 ? (
              <tr key={monday}>
                {cells.slice(week, week + 7).map((date) => {
                  const day = toDateKey(date);
                  return (
                    <DayCell
                      key={day}
                      {...rest}
                      day={day}
                      name={writtenDay(date)}
                      inMonth={date.getMonth() === month}
                      isToday={day === today}
                      isOpen={day === selectedDay}
                      isStop={day === stop}
                      events={itemsByDay.get(day) ?? NOTHING}
                      marketRows={marketByDay.get(day) ?? NOTHING}
                    />
                  );
                })}
              </tr>
            ) : (
              []
            ),
          )}
        </tbody>
      </table>
    </div>
  );
});

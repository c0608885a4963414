/*
 * Draws the days it is given as a list, each with a button for its title and rows for its entries
 * and market events. The first days have their rows at once. A later one keeps its place with an
 * estimated height until useDrawnInTime lets it draw, so a long list doesn't cost everything at
 * the start.
 */
import { memo, useRef } from "react";
import { useDrawnInTime } from "../../../ui/lists/useDrawnInTime";
import { WordButton } from "../../../ui/primitives/WordButton";
import type { MarketEvent } from "../../events/marketEvents";
import { MarketDayRow } from "../../events/overlay/MarketRows";
import { dayTitle } from "../records/calendarDays";
import type { CalendarItem } from "../records/calendarItem";
import { AgendaRow } from "./AgendaRow";
import styles from "./days.module.css";
import type { ItemActions } from "./EntryActions";

export interface AgendaDay {
  day: string;
  items: readonly CalendarItem[];
  market: readonly MarketEvent[];
}

interface AgendaProps extends Omit<ItemActions, "onRsvp"> {
  /** The month on screen. */
  title: string;
  days: readonly AgendaDay[];
  today: string;
  /** Everything is there: without days there is nothing. */
  isKnown: boolean;
  onOpenDay: (day: string) => void;
}

/** As many rows as fill a window. */
const AT_ONCE = 24;
/**
 * In pixels, and only an estimate: it holds the place of rows that aren't drawn yet.
 */
const ROW_HEIGHT = 40;

/** The days that have their rows at once. */
function firstDays(days: readonly AgendaDay[]): number {
  let rows = 0;
  // Stops at the day that takes the sum past the limit. Three days of 10 rows give 10, 20 and 30,
  // so all three are drawn.
  const full = days.findIndex(({ items, market }) => {
    rows += items.length + market.length;
    return rows > AT_ONCE;
  });
  // When the sum never passes 24, no day is found and all have their rows.
  return full < 0 ? days.length : full + 1;
}

function AgendaPart({
  of,
  atOnce,
  today,
  onOpenDay,
  ...actions
}: Omit<AgendaProps, "title" | "days" | "isKnown"> & { of: AgendaDay; atOnce: boolean }) {
  const { day, items, market } = of;
  const frame = useRef<HTMLElement>(null);
  const isDrawn = useDrawnInTime(frame, atOnce);
  // One row more for the title: 3 entries and 2 market events make 6 rows, or 240 pixels.
  const height = (items.length + market.length + 1) * ROW_HEIGHT;
  return (
    <section ref={frame} aria-label={dayTitle(day)} style={isDrawn ? undefined : { height }}>
      <WordButton
        quiet={day !== today}
        aria-current={day === today ? "date" : undefined}
        onClick={() => onOpenDay(day)}
      >
        {dayTitle(day)}
      </WordButton>
      {isDrawn && items.map((item, at) => <AgendaRow key={item.id ?? at} item={item} {...actions} />)}
      {isDrawn && market.map((event) => <MarketDayRow key={event.id} e={event} />)}
    </section>
  );
}

/** Six weeks as a list: the days on which there is something. */
export const Agenda = memo(function Agenda({ title, days, isKnown, ...rest }: AgendaProps) {
  const atOnce = firstDays(days);
  return (
    <section className={styles.agenda} aria-label="Agenda">
      <h3>CHRONOLOGICAL AGENDA — {title}</h3>
      {days.map((each, at) => (
        <AgendaPart key={each.day} of={each} atOnce={at < atOnce} {...rest} />
      ))}
      {days.length === 0 && isKnown && (
        <p className={styles.note}>Nothing scheduled in this window for the current view.</p>
      )}
    </section>
  );
});

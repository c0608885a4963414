/*
 * Draws one day of the grid: its number, as many entries and market rows as the view allows, and a
 * line that counts the rest. The number and that line open the day, an editable entry opens
 * itself, and a press elsewhere adds an entry. All of these lie inside the one cell, so its press
 * handler has to sort out which were meant for something else. Both the cell's rows and its Tab
 * stop are decided by the grid's props.
 */
import { type MouseEvent, memo } from "react";
import { HiddenText } from "../../../ui/primitives/HiddenText";
import { classNames } from "../../../ui/styles/classNames";
import { type CalendarViewName, viewLimits, viewShowsMarket, viewShowsMine } from "../../events/calendarViews";
import type { MarketEvent } from "../../events/marketEvents";
import { MarketDayRow } from "../../events/overlay/MarketRows";
import { isEditable } from "../itemActions";
import { type CalendarItem, isBlockItem } from "../records/calendarItem";
import styles from "./days.module.css";
import { markOf, timeOf, toneOf } from "./entryLook";

/**
 * The grid passes these on to all its cells, which are memoized, so callbacks that change at each
 * render would draw the whole month again.
 */
export interface DayActions {
  onAddDay: (day: string) => void;
  onEditEvent: (item: CalendarItem) => void;
  onOpenDay: (day: string) => void;
}

/**
 * The flags come ready from the grid and not as today or the chosen day. When another day is
 * opened, only the cells whose flag turns have to draw.
 */
interface DayCellProps extends DayActions {
  /** "2026-12-24". */
  day: string;
  /** For assistive technology: "24 December 2026". */
  name: string;
  /** It lies in the month on screen. */
  inMonth: boolean;
  isToday: boolean;
  /** Its sheet is open. */
  isOpen: boolean;
  /** The Tab key stops here, for the whole grid. */
  isStop: boolean;
  events: readonly CalendarItem[];
  marketRows: readonly MarketEvent[];
  view: CalendarViewName;
  canEditHouse: boolean;
}

interface EntryLineProps {
  item: CalendarItem;
  canEditHouse: boolean;
  onEditEvent: (item: CalendarItem) => void;
}

/** An entry in a day's cell. By keyboard it is reached through the day's sheet. */
function EntryLine({ item, canEditHouse, onEditEvent }: EntryLineProps) {
  const { title } = item;
  // An entry without a mark gives an empty list here, so both stay undefined and no sign is drawn.
  const [sign, word] = markOf(item) ?? [];
  const time = timeOf(item);
  const className = classNames(styles.entry, toneOf(item));
  const text = (
    <>
      {sign && (
        <i>
          {sign}
          <HiddenText> {word}</HiddenText>{" "}
        </i>
      )}
      {time && <b>{time} </b>}
      <span>{title}</span>
    </>
  );
  // Neither form counts as a press on the day: one is a button, the other carries data-entry.
  // Without that attribute, pressing an entry that can't be edited would open the form for a new
  // one.
  return isEditable(item, canEditHouse) ? (
    <button type="button" tabIndex={-1} title={title} className={className} onClick={() => onEditEvent(item)}>
      {text}
    </button>
  ) : (
    <span title={title} className={className} data-entry="">
      {text}
    </span>
  );
}

/** A day of the grid. It can be pressed anywhere; its number opens the day. */
export const DayCell = memo(function DayCell(props: DayCellProps) {
  const { day, name, inMonth, isToday, isOpen, isStop, events, marketRows, view, canEditHouse } = props;
  const { onAddDay, onEditEvent, onOpenDay } = props;
  const showsMine = viewShowsMine(view);
  const limits = viewLimits(view);
  // Emptied here and not just hidden, so that in a view without own entries the count, the block
  // mark and the label leave them out too.
  const mine = showsMine ? events : [];
  const market = viewShowsMarket(view) ? marketRows : [];
  const shownEvents = mine.slice(0, limits.mine);
  const shownMarket = market.slice(0, limits.market);
  // What both lists have beyond their limits. With 5 entries, 3 market rows and limits of, say, 3
  // and 2, that is 2 + 1 = 3.
  const left = mine.length - shownEvents.length + market.length - shownMarket.length;
  // A block of some hours has a line among the entries, and doesn't close the day.
  const isBlocked = mine.some((item) => isBlockItem(item) && item.all_day !== false);
  const onPress = ({ target, currentTarget }: MouseEvent) => {
    // The click has bubbled up from whatever was pressed, and buttons have handlers of their own.
    // A view without own entries adds nothing, as the new one wouldn't be seen there.
    if (!showsMine || (target as Element).closest("button, [data-entry]")) return;
    // Back here once the form is closed.
    currentTarget.querySelector("button")?.focus({ preventScroll: true });
    onAddDay(day);
  };
  // False for a day without entries, which the label then drops. Market rows aren't counted in it.
  const told = mine.length > 0 && `${mine.length} ${mine.length === 1 ? "entry" : "entries"}`;
  const more = `Open this day to see the ${left} row${left === 1 ? "" : "s"} not shown here`;
  // Several of these can hold at once, as for a blocked day that is today. The last marks a day
  // that can be pressed, under the same condition as in onPress.
  const className = classNames(
    styles.day,
    !inMonth && styles.other,
    isToday && styles.today,
    isOpen && styles.chosen,
    isBlocked && styles.barred,
    showsMine && styles.pressed,
  );
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the day's number opens its sheet, which adds
    <td className={className} data-day={day} onClick={onPress}>
      <button
        type="button"
        tabIndex={isStop ? 0 : -1}
        title="Open this day"
        aria-label={[name, told, isBlocked && "blocked"].filter(Boolean).join(", ")}
        aria-current={isToday ? "date" : undefined}
        className={styles.number}
        onClick={() => onOpenDay(day)}
      >
        {Number(day.slice(8))}
      </button>
      {isBlocked && <span className={styles.tag}>BLOCKED</span>}
      {shownEvents.map((item, at) => (
        <EntryLine key={item.id ?? at} item={item} canEditHouse={canEditHouse} onEditEvent={onEditEvent} />
      ))}
      {shownMarket.map((event) => (
        <div key={event.id} data-entry="" className={styles.market}>
          <MarketDayRow e={event} />
        </div>
      ))}
      {left > 0 && (
        <button type="button" tabIndex={-1} title={more} className={styles.more} onClick={() => onOpenDay(day)}>
          +{left}
          <span> more</span>
        </button>
      )}
    </td>
  );
});

/*
 * Shows a single day as a card: the member's entries first, then the market's events, then notes
 * on whatever could not be shown. The view decides which of the two lists is drawn, and a list it
 * leaves out is still counted so that a note can mention it. Entries pass through `SheetRow`,
 * which adds colour, time and the buttons of `EntryActions`, and opens the editor where the entry
 * may be changed. Requests and edits go out through callbacks from the parent; the only state held
 * here is which market row is unfolded.
 */
import { type ReactNode, useEffect, useState } from "react";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { Openable } from "../../../ui/lists/Openable";
import { SteadyRows } from "../../../ui/lists/SteadyRows";
import { Card } from "../../../ui/panels/Card";
import { WordButton } from "../../../ui/primitives/WordButton";
import { classNames } from "../../../ui/styles/classNames";
import { type CalendarViewName, type MarketState, viewShowsMarket, viewShowsMine } from "../../events/calendarViews";
import type { MarketEvent } from "../../events/marketEvents";
import { MarketDetailRow } from "../../events/overlay/MarketRows";
import { isEditable } from "../itemActions";
import { dayTitle } from "../records/calendarDays";
import { type CalendarItem, isBlockItem } from "../records/calendarItem";
import styles from "./days.module.css";
import { EntryActions, type ItemActions } from "./EntryActions";
import { timeOf, toneOf } from "./entryLook";

interface DaySheetProps extends ItemActions {
  day: string;
  /**
   * Passed in even when the view leaves them out, because their number is needed for the note on
   * hidden entries.
   */
  events: readonly CalendarItem[];
  /** All that the view shows of this day is there. */
  isKnown: boolean;
  /**
   * Changes only the wording while `isKnown` is false, and only in a view that shows the member's
   * entries.
   */
  isLoading: boolean;
  marketRows: readonly MarketEvent[];
  view: CalendarViewName;
  marketState: MarketState;
  /**
   * Feeds `isEditable` for each row, and also takes the answer buttons away from entries that
   * carry a `member_ref`.
   */
  canEditHouse: boolean;
  onAdd: (day: string) => void;
  onEditEvent: (item: CalendarItem) => void;
  onClose: () => void;
}

interface SheetRowProps extends ItemActions {
  item: CalendarItem;
  /**
   * Without it the row is a plain block that can't be opened.
   */
  onEdit?: (item: CalendarItem) => void;
}

function SheetRow({ item, onEdit, ...actions }: SheetRowProps) {
  const { title = "", location } = item;
  const className = classNames(styles.row, toneOf(item), isBlockItem(item) && styles.barred);
  // Built once because both forms of the row below wrap the same content. `timeOf` gives "" for
  // whole days and also for an entry without a start, so either reads "ALL DAY".
  const content = (
    <>
      <span className={styles.time}>{timeOf(item) || "ALL DAY"}</span>
      <div className={styles.words}>
        <p>
          {isBlockItem(item) && <span className={styles.tag}>BLOCKED · UNAVAILABLE </span>}
          {title}
          {location && <span className={styles.place}> · {location}</span>}
        </p>
        <EntryActions item={item} {...actions} />
      </div>
    </>
  );
  // The buttons inside still work on a row that can't be edited; only opening it is gone.
  if (!onEdit) return <div className={className}>{content}</div>;
  return (
    <Openable label={`Edit ${title}, ${timeOf(item) || "all day"}`} className={className} onOpen={() => onEdit(item)}>
      {content}
    </Openable>
  );
}

/**
 * `counted(1, "market event", "market events")` gives "1 market event", and 3 gives "3 market
 * events". Zero would read "0 market events", so callers check for that first.
 */
const counted = (count: number, one: string, many: string) => (count === 1 ? `1 ${one}` : `${count} ${many}`);

/** One day with everything on it. */
export function DaySheet(props: DaySheetProps) {
  const { day, events, isKnown, isLoading, marketRows, view, marketState, canEditHouse } = props;
  // `onRsvp` has to be taken out here: `actions` is spread last onto each row, and would otherwise
  // put back the callback that the row has just been denied.
  const { onAdd, onEditEvent, onClose, onRsvp, ...actions } = props;
  // Id of the one unfolded market row. Opening another replaces it, so two are never open
  // together.
  const [openRow, setOpenRow] = useState("");
  // The ref sits on the title, whose `tabIndex` of -1 lets the effect below focus it without
  // making it a stop for the Tab key.
  const heading = useFocusKept<HTMLSpanElement>(events.length);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every day that is opened takes the focus
  useEffect(() => heading.current?.focus(), [day]);

  const showsMine = viewShowsMine(view);
  const showsMarket = viewShowsMarket(view);
  const isReady = marketState === "ready";
  // Each state other than "ready" and "off" counts as doubt, so a new state added to `MarketState`
  // would raise the alert until it is handled here.
  const isInDoubt = showsMarket && !isReady && marketState !== "off";
  const mine = showsMine ? events : [];
  // Rows that arrive in any state but "ready" are not drawn; in a view of the market the alert
  // stands in for them, unless the market is off.
  const market = showsMarket && isReady ? marketRows : [];
  // With three own entries in a view that leaves them out, this holds "3 of your own entries".
  // Conditions that fail leave `false` behind, which the filter drops so that `join` sees only
  // words.
  const hidden = [
    !showsMine && events.length > 0 && counted(events.length, "of your own entries", "of your own entries"),
    !showsMarket && isReady && marketRows.length > 0 && counted(marketRows.length, "market event", "market events"),
  ].filter(Boolean);
  // Looks only at what is drawn, so a day whose entries are all hidden counts as empty and gets
  // both notes. Doubt about the market rules it out, since nobody can then say that there is
  // nothing.
  const isEmpty = mine.length === 0 && market.length === 0 && !isInDoubt;
  const note = (text: ReactNode) => <p className={styles.note}>{text}</p>;

  return (
    <Card
      wide
      flush
      edge="gold"
      aria-label={dayTitle(day)}
      title={
        <span ref={heading} tabIndex={-1} className={styles.dayTitle}>
          {dayTitle(day)}
        </span>
      }
      state={
        <WordButton quiet onClick={onClose}>
          Close day
        </WordButton>
      }
    >
      <div className={styles.sheet}>
        <p className={styles.caption}>EVERYTHING ON THIS DAY · NOTHING IS TRIMMED HERE</p>
        <SteadyRows as="div" key={day} className={styles.rows}>
          {mine.map((item, at) => (
            <SheetRow
              key={item.id ?? at}
              item={item}
              onEdit={isEditable(item, canEditHouse) ? onEditEvent : undefined}
              // At the House's own desk a client's appointment is the client's to answer.
              onRsvp={canEditHouse && item.member_ref ? undefined : onRsvp}
              {...actions}
            />
          ))}
        </SteadyRows>
        {market.map((event) => (
          <MarketDetailRow
            key={event.id}
            e={event}
            open={event.id === openRow}
            onToggle={() => setOpenRow(event.id === openRow ? "" : event.id)}
          />
        ))}
        {isInDoubt && (
          <p role="alert" className={styles.note}>
            The market calendar could not be read, so any market events on this day are unknown. This day is not a
            statement that there are none.
          </p>
        )}
        {isEmpty && isKnown && note("Nothing on this day in this view.")}
        {!isKnown && note(showsMine && isLoading ? "This day is still loading…" : "Not all of this day could be read.")}
        {hidden.length > 0 &&
          note(
            `This view is not drawing ${hidden.join(" and ")} on this day. Switch the calendar view above to see them — nothing has been deleted.`,
          )}
        {showsMine && (
          <WordButton className={styles.add} onClick={() => onAdd(day)}>
            Add a personal item
          </WordButton>
        )}
      </div>
    </Card>
  );
}

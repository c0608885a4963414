/*
 * Draws the member's calendar as a month, a week or an agenda, together with the forms, the opened
 * day and the market's events. One anchor date drives it all: the month's grid, the week and the
 * first day of the window that is read are derived from it, and both the own entries and the
 * market's events are fetched for that same window. The chosen view then decides which of the two
 * are drawn. Failures travel alongside the entries, so that an empty day isn't taken for a free
 * one when something could not be read.
 */
import { type ReactNode, useCallback, useDeferredValue, useMemo, useState } from "react";
import { readOutWords } from "../../chat/thread/readOut";
import { useFocusBack } from "../../ui/focus/useFocusBack";
import { dateWriter, HOUSE_TZ, toDateKey } from "../../ui/formats/houseTime";
import { PanelHead } from "../../ui/panels/PanelHead";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { FactLine } from "../../ui/primitives/FactLine";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { marketBadge, marketOnDay, viewShowsMarket, viewShowsMine } from "../events/calendarViews";
import { CalendarViewToggle } from "../events/overlay/CalendarViewToggle";
import { MarketCalendarPanel } from "../events/overlay/MarketCalendarPanel";
import { useMarketCalendar } from "../events/useMarketCalendar";
import styles from "./CalendarView.module.css";
import { useCalendarWindow, useDayOfEntry } from "./calendarWindow";
import { Agenda } from "./days/Agenda";
import { CalendarGrid } from "./days/CalendarGrid";
import { DaySheet } from "./days/DaySheet";
import { BookingForms } from "./forms/BookingForms";
import { askForm } from "./forms/openForm";
import { InstructionLine } from "./instruction/InstructionLine";
import { exportAppointmentIcs } from "./invitation/exportAppointmentIcs";
import { answerInvitation, joinCall, unblockCalendarDay } from "./itemActions";
import { dayTitle, monthGrid, weekDays } from "./records/calendarDays";
import type { CalendarItem } from "./records/calendarItem";
import { useHouseRights } from "./records/useHouseRights";
import { useCalendarView } from "./useCalendarView";

/**
 * The type and the row of buttons both come from this list. Whatever isn't "agenda" is drawn by
 * the grid.
 */
const LAYOUTS = ["month", "week", "agenda"] as const;
type Layout = (typeof LAYOUTS)[number];

const writtenMonth = dateWriter("en-GB", { month: "long", year: "numeric" });

/** The calendar's zone, and the member's where that is another one. */
function zoneLabel(tz: string): string {
  // An empty zone falls back to the House's. With "Asia/Dubai" and a device in London the label
  // reads "Asia/Dubai · LOCAL Europe/London".
  const zone = tz || HOUSE_TZ;
  const own = Intl.DateTimeFormat().resolvedOptions().timeZone;
  return own && own !== zone ? `${zone} · LOCAL ${own}` : zone;
}

/**
 * The hint line is put together from these: one of the first three, then the overlay's if market
 * events are drawn, then the last. The leading separators belong to the texts that are appended.
 */
const HINTS = {
  house:
    "TAP A DAY TO BOOK — INVITEES GET GOOGLE INVITES · TAP AN APPOINTMENT TO MOVE OR CANCEL IT · PERSONAL ITEMS ARE PRIVATE TO YOU",
  member:
    "TAP A DAY TO ADD A PERSONAL ITEM · PERSONAL ITEMS ARE PRIVATE TO YOU · HOUSE APPOINTMENTS ARE BOOKED BY THE DESK",
  market:
    "MARKET VIEW — YOUR OWN APPOINTMENTS AND PERSONAL ITEMS ARE NOT DRAWN HERE AND NOTHING HAS BEEN DELETED; SWITCH TO MY CALENDAR OR BOTH TO SEE THEM AND TO ADD",
  overlay: " · MARKET EVENTS ARE AN OVERLAY FROM THE MARKET DATA FEED AND ARE NOT BOOKINGS",
  open: " · TAP A DATE OR A “+N MORE” TO OPEN THAT DAY IN FULL",
};

/** Hundreds of entries follow a press a moment later: what was pressed answers at once. */
const InTime = ({ children }: { children: ReactNode }) => useDeferredValue(children);

interface CalendarViewProps {
  /** It brings its own head. */
  embedded?: boolean;
  /** Hears that the member goes to a call. */
  onJoin?: () => void;
  /** The entry whose day is to be open; `seq` is another for every asking. */
  asked?: string;
  seq?: number;
}

/** A month, a week or an agenda, with what is opened from it beside it or, in less room, above. */
export function CalendarView({ embedded = false, onJoin, asked = "", seq = 0 }: CalendarViewProps) {
  const rights = useHouseRights();
  // Some date within the month or week on show, not necessarily its first day.
  const [anchor, setAnchor] = useState(() => new Date());
  const [layout, setLayout] = useState<Layout>("month");
  // A day key as toDateKey writes it; the empty string means that no day is open.
  const [selectedDay, selectDay] = useState("");
  useFocusBack(selectedDay);
  // Always the whole month, in the week layout too, so going from week to week inside one month
  // keeps the same window and needs no other one read.
  const grid = useMemo(() => monthGrid(anchor), [anchor]);
  // What the grid draws. The agenda doesn't use these cells but lists the days of the month's
  // grid.
  const cells = useMemo(() => (layout === "week" ? weekDays(anchor) : grid), [layout, anchor, grid]);
  // The fallback covers a grid without a first cell, which the type allows.
  const start = toDateKey(grid[0] ?? anchor);
  const { byDay, failures, isLoaded, isKnown } = useCalendarWindow(start);
  const market = useMarketCalendar({ start });
  const { view, chooseView } = useCalendarView(market);
  const zone = useMemo(() => zoneLabel(rights.tz), [rights.tz]);

  const showsMine = viewShowsMine(view);
  const showsMarket = viewShowsMarket(view);
  const gridKeys = useMemo(() => grid.map(toDateKey), [grid]);
  const month = writtenMonth(anchor).toUpperCase();
  // Worked out anew at each drawing, so a page left open past midnight marks the right day the
  // next time it is drawn.
  const today = toDateKey(new Date());
  const { house: canEditHouse, appointmentsOnly } = rights;

  // Moving closes the opened day, since that day may no longer be among those shown.
  const moveTo = (date: Date) => {
    setAnchor(date);
    selectDay("");
  };
  /** By a button that says only which way: who doesn't see the days hears the month, or the week's first day. */
  const turnTo = (date: Date) => {
    moveTo(date);
    // Falls back to the date itself if the week came back empty.
    const [monday = date] = weekDays(date);
    void readOutWords(() => (layout === "week" ? dayTitle(toDateKey(monday)) : writtenMonth(date)));
  };
  // A week's step relies on Date carrying days over: 29 January plus 7 is day 36, which is 5
  // February. A month's step goes to the 1st, because 31 January moved on by a month would
  // overflow into March and skip February.
  const step = (by: number) =>
    turnTo(
      layout === "week"
        ? new Date(anchor.getFullYear(), anchor.getMonth(), anchor.getDate() + 7 * by)
        : new Date(anchor.getFullYear(), anchor.getMonth() + by, 1),
    );

  const showDay = (day: string) => {
    // Noon without a zone is read as local time. The bare "2026-03-01" would be read as midnight
    // UTC, which is still 28 February on a device west of it.
    const date = new Date(`${day}T12:00`);
    // Both tests are needed. A grid also shows days of the neighbouring months, which are on
    // screen but not in the anchor's month; and in the week layout a day can be in the right month
    // but in another week.
    const isInMonth = date.getMonth() === anchor.getMonth() && date.getFullYear() === anchor.getFullYear();
    if (!isInMonth || !cells.some((cell) => toDateKey(cell) === day)) moveTo(date);
  };

  // The order matters: showDay may move the calendar, which clears the opened day, so the day has
  // to be selected after it.
  useDayOfEntry(asked, seq, (day) => {
    showDay(day);
    selectDay(day);
  });

  /** The page may have stood open since yesterday. */
  const dayToAdd = () => selectedDay || toDateKey(new Date());
  // Who may book for the House is fixed when the form is asked for; the function is renewed only
  // when that right changes.
  const onAddDay = useCallback((day: string) => askForm({ day, isHouse: canEditHouse }), [canEditHouse]);
  const onEditEvent = useCallback((item: CalendarItem) => askForm({ item }), []);
  const onJoinVideoCall = useCallback(
    (item: CalendarItem) => {
      // The caller hears of it before the call is opened. Without a listener the call opens just
      // the same.
      onJoin?.();
      joinCall(item);
    },
    [onJoin],
  );
  const onUnblock = useCallback((item: CalendarItem) => unblockCalendarDay(item, appointmentsOnly), [appointmentsOnly]);
  // Shared by the opened day and the agenda, so an entry can be joined, unblocked or exported from
  // either in the same way.
  const actions = { onJoinVideoCall, onUnblock, onExportIcs: exportAppointmentIcs };

  const agenda = useMemo(
    () =>
      gridKeys.flatMap((day) => {
        // Gives an empty list both when own entries are hidden and when the day has none. In the
        // market view, a day with two own entries and one event is listed with the event alone; a
        // day left with nothing is dropped.
        const items = (showsMine && byDay.get(day)) || [];
        const events = showsMarket ? marketOnDay(market.byDay, day) : [];
        return items.length + events.length > 0 ? [{ day, items, market: events }] : [];
      }),
    [gridKeys, byDay, market.byDay, showsMine, showsMarket],
  );
  // Hidden market events can't put the agenda in doubt. Those on show must have been read in full
  // before an empty agenda may pass for a free one.
  const isMarketKnown = !showsMarket || (market.state === "ready" && !market.isPartial);

  const hints =
    (showsMine ? (canEditHouse ? HINTS.house : HINTS.member) : HINTS.market) +
    (showsMarket ? HINTS.overlay : "") +
    HINTS.open;

  // The opened day and the agenda judge completeness differently: the sheet asks about its own
  // day, the agenda needs every own source to have answered without a failure. Only the days are
  // deferred, so the buttons and headings respond before a long list is redrawn. A block is asked
  // for as a personal entry even by those who may book for the House, while a video call follows
  // the right to do so. The loading status stays in place and only its text changes, which lets
  // screen readers notice it.
  return (
    <div className={classNames(styles.diary, embedded && styles.embedded)}>
      {embedded ? <PanelHead title="Your calendar" note={zone} /> : <p className={styles.zone}>{zone}</p>}
      <InstructionLine calendar={{ selectedDay, anchor, view, chooseView, showDay, onJoinVideoCall }} />
      <div className={styles.spread}>
        {showsMine && (
          <div className={styles.adds}>
            <WordButton
              className={styles.blocks}
              onClick={() => askForm({ day: dayToAdd(), isHouse: false, modality: "block" })}
            >
              + BLOCK DATE / OOO
            </WordButton>
            <WordButton onClick={() => askForm({ day: dayToAdd(), isHouse: canEditHouse, modality: "video_call" })}>
              + ARRANGE VIDEO CALL
            </WordButton>
          </div>
        )}
        <div className={styles.choices}>
          {market.state !== "off" && (
            <CalendarViewToggle
              view={view}
              badge={marketBadge(market.state, market.byDay, gridKeys)}
              onChange={chooseView}
            />
          )}
        </div>
        <div className={styles.beside}>
          <BookingForms rights={rights} onJoinVideoCall={onJoinVideoCall} />
          {rights.failed && (
            <ErrorStrip>
              {`Your booking rights could not be confirmed (${rights.failed}). The desk controls are hidden until they can be — this is not a statement that you do not have them.`}
            </ErrorStrip>
          )}
          {failures.map(({ label, detail }) => (
            <ErrorStrip key={label}>
              {`${label} could not be loaded (${detail}). The days below are not a statement that nothing is booked.`}
            </ErrorStrip>
          ))}
          {selectedDay && (
            <DaySheet
              day={selectedDay}
              events={byDay.get(selectedDay) ?? NO_ITEMS}
              isKnown={(!showsMine || isKnown(selectedDay)) && !(showsMarket && market.isPartial)}
              isLoading={!isLoaded}
              marketRows={marketOnDay(market.byDay, selectedDay)}
              view={view}
              marketState={market.state}
              canEditHouse={canEditHouse}
              onAdd={onAddDay}
              onEditEvent={onEditEvent}
              onClose={() => selectDay("")}
              onRsvp={answerInvitation}
              {...actions}
            />
          )}
          {showsMarket && <MarketCalendarPanel market={market} />}
        </div>
        <div className={styles.month}>
          <h2>{month}</h2>
          <WordButton
            quiet
            aria-label={layout === "week" ? "Previous week" : "Previous month"}
            onClick={() => step(-1)}
          >
            ‹
          </WordButton>
          <WordButton quiet aria-label={layout === "week" ? "Next week" : "Next month"} onClick={() => step(1)}>
            ›
          </WordButton>
          <WordButton quiet onClick={() => turnTo(new Date())}>
            Today
          </WordButton>
          <span role="status" className={styles.loading}>
            {isLoaded ? "" : "Loading…"}
          </span>
        </div>
        {/* biome-ignore lint/a11y/useSemanticElements: no form's fields */}
        <div role="group" aria-label="Layout" className={styles.layout}>
          {LAYOUTS.map((each) => (
            <WordButton key={each} quiet aria-pressed={each === layout} onClick={() => setLayout(each)}>
              {each.toUpperCase()}
            </WordButton>
          ))}
        </div>
        <p className={styles.legend}>
          {showsMine && (
            <>
              <span className={styles.house}>◆ HOUSE</span>
              <span className={styles.own}>◆ PERSONAL</span>
              <span className={styles.block}>⊘ BLOCKED</span>
            </>
          )}
          {showsMarket && <span className={styles.market}>● MARKET</span>}
        </p>
        <div className={styles.days}>
          <InTime>
            {layout === "agenda" ? (
              <Agenda
                title={month}
                days={agenda}
                today={today}
                isKnown={isMarketKnown && (!showsMine || (isLoaded && failures.length === 0))}
                onOpenDay={selectDay}
                {...actions}
              />
            ) : (
              <CalendarGrid
                label={month}
                cells={cells}
                month={anchor.getMonth()}
                today={today}
                selectedDay={selectedDay}
                itemsByDay={byDay}
                marketByDay={market.byDay}
                view={view}
                canEditHouse={canEditHouse}
                onAddDay={onAddDay}
                onEditEvent={onEditEvent}
                onOpenDay={selectDay}
              />
            )}
          </InTime>
        </div>
        <p className={styles.hints}>
          <FactLine>{hints}</FactLine>
        </p>
      </div>
    </div>
  );
}

/**
 * One shared list, so a day without entries gets the same value at each drawing instead of a new
 * array. It may stand below the component because it is read only when that is drawn, after the
 * module has loaded.
 */
const NO_ITEMS: readonly CalendarItem[] = [];

/*
 * Shows a short card of the member's next entries inside a frame supplied by the page, with a
 * button to the full calendar. The entries and failures come from one hook; this code decides
 * between no card, a waiting card and a filled one. Without a handler from the page, the full
 * calendar opens as a dialog over it, and only then is it drawn.
 */
import { type ReactNode, useState } from "react";
import { createPortal } from "react-dom";
import { yourTime } from "../../ui/formats/houseTime";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { useComingEntries } from "./comingEntries";
import styles from "./HouseAppointments.module.css";
import { joinCall } from "./itemActions";
import { type CalendarItem, isBlockItem, isVideoItem, kindGlyph, ownBeginning } from "./records/calendarItem";

/**
 * Imported on demand, so the full calendar's code isn't part of what the card itself needs.
 */
const HouseCalendar = lazyView(async () => (await import("./HouseCalendar")).HouseCalendar);

function Entry({ item }: { item: CalendarItem }) {
  const { kind, start, title, location } = item;
  // Being a block goes before being personal, so a personal block gets the block's tone.
  const tone = isBlockItem(item) ? styles.block : kind === "personal" ? styles.own : undefined;
  return (
    <li className={styles.entry}>
      <span aria-hidden="true" className={classNames(styles.mark, tone)}>
        {kindGlyph(kind)}
      </span>
      <time dateTime={start}>{ownBeginning(item)}</time>
      <span className={styles.title} title={title}>
        {title}
        {location ? <small> · {location}</small> : null}
      </span>
      {isVideoItem(item) ? (
        <WordButton data-testid="calendar-join-video-btn" onClick={() => joinCall(item)}>
          ● JOIN VIDEO CALL
        </WordButton>
      ) : null}
    </li>
  );
}

interface FrameProps {
  title: string;
  actions: ReactNode;
  children: ReactNode;
}

interface HouseAppointmentsProps {
  /** The page's own frame: without a calendar there is none. */
  frame: (inputs: FrameProps) => ReactNode;
  /** Without it the calendar opens above the page. */
  onOpenCalendar?: () => void;
  /** What stands below stays where it is while the entries are read. */
  keepsRoom?: boolean;
}

/** What comes next in the member's calendar. */
export function HouseAppointments({ frame: Frame, onOpenCalendar, keepsRoom = false }: HouseAppointmentsProps) {
  // Undefined means that the entries are still being read; any other empty value means that there
  // is no calendar to show.
  const coming = useComingEntries();
  const [isOpen, setOpen] = useState(false);
  // The room stays when fewer entries come than there is room for.
  const [hasRoom] = useState(keepsRoom && coming === undefined);
  // While reading, the card appears only if room was kept for it; otherwise nothing is drawn until
  // entries or failures are there. Without a calendar the whole frame goes, even where room was
  // kept.
  if (!coming && !(hasRoom && coming === undefined)) return null;
  const { items = [], failures = [] } = coming ?? {};
  // Entries that last all day have no clock time, so the note about the zone is asked for only
  // when at least one entry has one.
  const zone = items.some(({ all_day }) => !all_day) && yourTime();
  const close = () => setOpen(false);
  // "Nothing ahead" needs a finished reading with neither entries nor failures, so a source that
  // failed is never passed off as free time. An entry without an id is keyed by its place. The
  // dialog is placed in the document's body but stays a child of the frame for React, so its
  // events still bubble up to the frame.
  return (
    <Frame
      title="YOUR CALENDAR"
      actions={
        <>
          {zone ? <small className={styles.zone}>{zone}</small> : null}
          <WordButton onClick={onOpenCalendar ?? (() => setOpen(true))}>OPEN CALENDAR →</WordButton>
        </>
      }
    >
      <div className={styles.card}>
        <div className={hasRoom ? styles.room : undefined}>
          {items.length > 0 ? (
            <ul>
              {items.map((item, at) => (
                <Entry key={item.id ?? at} item={item} />
              ))}
            </ul>
          ) : null}
          {failures.map(({ label, detail }) => (
            <ErrorStrip key={label}>
              {`${label} could not be loaded (${detail}). Open the calendar to retry; this is not a statement that nothing is booked.`}
            </ErrorStrip>
          ))}
          {coming ? null : <p role="status">Reading your calendar…</p>}
          {coming && items.length + failures.length === 0 ? (
            <p>Nothing ahead — open the calendar to add personal items.</p>
          ) : null}
        </div>
      </div>
      {isOpen
        ? createPortal(
            <LazyPart dialog={{ label: "Your calendar", onClose: close }}>
              <HouseCalendar onClose={close} />
            </LazyPart>,
            // The frame's own rules for text would reach into it.
            document.body,
          )
        : null}
    </Frame>
  );
}

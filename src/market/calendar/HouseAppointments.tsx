import type { ReactNode } from "react";
import { showFramedRoom } from "../../meetings/launch/openCall";
import { classNames } from "../../ui/classNames";
import { ErrorStrip } from "../../ui/ErrorStrip";
import { formatOwnBeginning, formatWholeDay } from "../../ui/houseTime";
import { WordButton } from "../../ui/primitives/WordButton";
import { useComingEntries } from "./comingEntries";
import styles from "./HouseAppointments.module.css";
import { type CalendarItem, isBlockItem, isVideoItem, kindGlyph } from "./records/calendarItem";

/** Opens a call's room, or brings the open call forward. */
const join = ({ id, title, meeting_room_id, meeting_room_code, meeting_join_token }: CalendarItem) =>
  void showFramedRoom({
    roomName: meeting_room_id || meeting_room_code || `zq-appt-${id || "call"}`,
    token: meeting_join_token ?? "",
    title: title || "Scheduled Video Call",
    userName: "Participant",
  });

function Entry({ item }: { item: CalendarItem }) {
  const { kind, start, all_day, title, location } = item;
  const tone = isBlockItem(item) ? styles.block : kind === "personal" ? styles.own : undefined;
  return (
    <li className={styles.entry}>
      <span aria-hidden="true" className={classNames(styles.mark, tone)}>
        {kindGlyph(kind)}
      </span>
      <time dateTime={start}>{all_day ? formatWholeDay(start) : formatOwnBeginning(start)}</time>
      <span className={styles.title} title={title}>
        {title}
        {location ? <small> · {location}</small> : null}
      </span>
      {isVideoItem(item) ? (
        <WordButton data-testid="calendar-join-video-btn" onClick={() => join(item)}>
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
  onOpenCalendar?: () => void;
}

/** What comes next in the member's calendar. */
export function HouseAppointments({ frame: Frame, onOpenCalendar }: HouseAppointmentsProps) {
  const coming = useComingEntries();
  if (!coming) return null;
  const { items, failures } = coming;
  return (
    <Frame
      title="YOUR CALENDAR"
      actions={onOpenCalendar ? <WordButton onClick={onOpenCalendar}>OPEN CALENDAR →</WordButton> : null}
    >
      <div className={styles.card}>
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
        {items.length + failures.length === 0 ? <p>Nothing ahead — open the calendar to add personal items.</p> : null}
      </div>
    </Frame>
  );
}

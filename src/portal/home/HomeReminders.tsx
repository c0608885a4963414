/*
 * Loads the member's reminders and lists them by urgency, with undated suggestions below that can
 * be turned into reminders. The answer from useLoaded is the one source for what is drawn; nothing
 * is changed locally. It is read again when the member returns to the page, shortly after midnight
 * by the house clock, and after an attempt to make a reminder that the server answered.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { formatIsoMinute, houseDayAndTime, houseInstant } from "../../ui/formats/houseTime";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import styles from "./HomeReminders.module.css";
import { HomeSection } from "./HomeSection";
import shared from "./home.module.css";
import { askedWith, type HomeSectionProps } from "./homeBoardProps";
import { type ReminderNote, readReminders, tomorrowAtTen } from "./reminderNotes";

/**
 * "of" is both the key into the answer and the CSS class of the group, so the names must agree in
 * all three places. An infinite limit makes slice keep the whole list, so overdue and due notes
 * are never cut.
 */
const GROUPS = [
  { label: "OVERDUE", of: "overdue", most: Number.POSITIVE_INFINITY },
  { label: "DUE TODAY", of: "today", most: Number.POSITIVE_INFINITY },
  { label: "UPCOMING", of: "upcoming", most: 4 },
  { label: "COMPLETED", of: "completed", most: 2 },
] as const;

const MOST_SUGGESTED = 4;
const DAY_MS = 86_400_000;

/**
 * A field that is empty leaves an empty entry, not a label with nothing after it.
 */
const aboutNote = ({ client_id, asset_id, project_id, reminder_at }: ReminderNote) =>
  factLine([
    client_id && `Client: ${client_id}`,
    asset_id && `Asset: ${asset_id}`,
    project_id && `Project: ${project_id}`,
    reminder_at && `Due: ${formatIsoMinute(reminder_at)}`,
  ]);

/** A follow-up without a date; the member makes a reminder of it. */
function SuggestedNote({ note, onRemind }: { note: ReminderNote; onRemind: () => Promise<void> }) {
  // Each row has its own guard, so one pending request does not hold up the others. aria-disabled
  // keeps the button focusable but does not stop clicks; holding off a second press is left to
  // run.
  const [run, busy] = useSingleAction();
  return (
    <li className={shared.row}>
      <span>{note.title}</span>
      <WordButton aria-disabled={busy} aria-label={`MAKE REMINDER: ${note.title}`} onClick={() => void run(onRemind)}>
        MAKE REMINDER
      </WordButton>
    </li>
  );
}

/** "Today" is another day by then. */
function useAtHouseMidnight(act: () => unknown): void {
  // The effect event calls the latest act without being a dependency, so a new function on a later
  // render does not restart the timer.
  const run = useEffectEvent(act);
  const [day, setDay] = useState(() => houseDayAndTime(new Date()).day);
  useEffect(() => {
    // The start of the current house day plus 24 hours. At 23:30 house time 1,800,000 ms remain,
    // and with the margin the timer waits 1,805,000.
    const midnight = houseInstant(day, "00:00").getTime() + DAY_MS;
    // The House's own clock may be a little behind.
    const timer = setTimeout(
      () => {
        // The new day runs the effect again, which sets the timer for the following midnight.
        setDay(houseDayAndTime(new Date()).day);
        void run();
      },
      midnight - Date.now() + 5000,
    );
    return () => clearTimeout(timer);
  }, [day]);
}

/** What the member wanted to come back to. */
export function HomeReminders({ onOpenNotes, ...board }: HomeSectionProps) {
  const { answer, error, reload } = useLoaded(
    "reminders",
    async (signal) => readReminders(await askHouse("/notes/reminders", { ...askedWith(board), signal })),
    // A page that slept through midnight, too.
    { onReturn: true },
  );
  useAtHouseMidnight(reload);
  const section = useFocusKept<HTMLElement>(answer);
  // The hooks stand above this return because React needs the same ones on each render. The
  // section also disappears after a failed load, without an error strip.
  if (!answer || error || Object.values(answer).every((notes) => notes.length === 0)) return null;

  const remind = async ({ id }: ReminderNote) => {
    const body = { reminder_at: tomorrowAtTen() };
    try {
      const request = { ...askedWith(board), method: "PATCH", body, mayBeEmpty: true, repeatable: true };
      // Encoding keeps an id with a slash or question mark within one segment of the path.
      await askHouse(`/notes/${encodeURIComponent(id)}`, request);
    } catch (failure) {
      // A refusal is an answer: the note may have changed. Without one nothing has.
      if (!(failure instanceof HouseRefusal && failure.status)) return;
    }
    // Waiting for the reload keeps the row busy until the fresh list has arrived. A refusal with
    // status 409 gets here too, while a lost connection has already returned above and leaves the
    // list as it was.
    await reload();
  };

  // Empty groups are dropped before drawing, so no heading stands alone. Of seven upcoming notes
  // the first four appear, in the order of the answer.
  return (
    <HomeSection title="FOLLOW-UPS & REMINDERS" ref={section}>
      {GROUPS.filter(({ of }) => answer[of].length > 0).map(({ label, of, most }) => (
        <div key={of} className={classNames(styles.group, styles[of])}>
          <h3>{label}</h3>
          <ul>
            {answer[of].slice(0, most).map((note) => (
              <li key={note.id}>
                <button
                  type="button"
                  className={classNames(shared.line, styles.note)}
                  onClick={() => onOpenNotes?.(note)}
                >
                  <span>{note.title}</span>
                  <span className={styles.about}>
                    <FactLine>{aboutNote(note)}</FactLine>
                  </span>
                </button>
              </li>
            ))}
          </ul>
        </div>
      ))}
      {answer.suggested.length > 0 ? (
        <>
          <h3 className={styles.suggestions}>SUGGESTED FOLLOW-UPS — yours to confirm</h3>
          <ul>
            {answer.suggested.slice(0, MOST_SUGGESTED).map((note) => (
              <SuggestedNote key={note.id} note={note} onRemind={() => remind(note)} />
            ))}
          </ul>
        </>
      ) : null}
    </HomeSection>
  );
}

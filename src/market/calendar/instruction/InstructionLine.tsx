/*
 * Shows the line where a member types an order for the calendar or picks a ready-made one, the
 * question that an order may raise, and how it ended. Its parts subscribe to `instructionRun`,
 * which `runCalendarConcierge` keeps up to date, so an order under way does not depend on this
 * component staying mounted. The typed text is shared in the same way: it is kept under
 * `ORDER_TEXT`, and the runner may replace or empty it. While a question is open, `busy` is set
 * too, yet the line still takes input, since typed words can answer as well as the box's buttons.
 */
import { type KeyboardEvent, type SubmitEvent, useEffect, useLayoutEffect, useRef, useSyncExternalStore } from "react";
import { useKeptText } from "../../../session/keptText/useKeptText";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { TextField } from "../../../ui/fields/Field";
import { useFocusReturn } from "../../../ui/focus/useFocusReturn";
import { addDays, toDateKey, toHouseTime } from "../../../ui/formats/houseTime";
import { ExternalLink } from "../../../ui/primitives/ExternalLink";
import { unbrokenReferences } from "../../../ui/primitives/FactLine";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { WordButton } from "../../../ui/primitives/WordButton";
import { classNames } from "../../../ui/styles/classNames";
import type { CalendarOnScreen } from "../calendarOnScreen";
import { daysSpanned, lastDayOf } from "../records/calendarDays";
import type { CalendarItem } from "../records/calendarItem";
import {
  clearInstructionReply,
  followCalendar,
  instructionRun,
  ORDER_TEXT,
  runCalendarConcierge,
} from "./calendarConcierge";
import { type CalendarReceipt, callOf } from "./conciergeReceipts";
import styles from "./InstructionLine.module.css";

const HINT =
  "Instruct calendar directly — e.g. 'Block 2026-11-15 all day', 'Unblock 2026-11-15', or 'Arrange video call tomorrow at 15:00'…";

/** When an entry is, as short as can be: a single day is named by the question. */
function whenOf(item: CalendarItem, asked: string): string {
  const days = daysSpanned(item);
  if (days.length < 2) {
    const time = item.all_day ? "All day" : toHouseTime(item.start).timeKey;
    // Asked about 2026-11-15, an entry of that day at 15:00 reads "15:00". A range such as
    // "2026-11-15 to 2026-11-17" equals no single day, so there it reads "2026-11-16 15:00".
    return days[0] === asked ? time : `${days[0]} ${time}`;
  }
  return `${days[0]} to ${lastDayOf(item)}`;
}

/** What an order would take out of the calendar, or add to it as a guess, before it does. */
function OrderQuestion() {
  const { question } = useSyncExternalStore(instructionRun.subscribe, instructionRun.get);
  // Answering sets a run without a question, and that is what closes the box.
  if (!question) return null;
  const { days, entries, addition, answer } = question;
  const answers = { onConfirm: () => answer(true), onCancel: () => answer(false) };
  // `mayAdd` asks with an empty `entries`, so an addition has to be caught before the list of
  // removals is built.
  if (addition) {
    return (
      <ConfirmBox confirmLabel="Yes" cancelLabel="No" {...answers}>
        <p className={styles.question}>{unbrokenReferences(addition)}</p>
      </ConfirmBox>
    );
  }
  return (
    <ConfirmBox danger confirmLabel="Remove" cancelLabel="Keep" {...answers}>
      <p className={styles.question}>
        {unbrokenReferences(
          `${entries.length === 1 ? "This" : `These ${entries.length}`} would go from your calendar on ${days}:`,
        )}
      </p>
      <ul className={styles.entries}>
        {entries.map((item) => (
          <li key={item.id}>
            <span>{whenOf(item, days)}</span> {[item.title || "Untitled", item.location].filter(Boolean).join(" · ")}
          </li>
        ))}
      </ul>
    </ConfirmBox>
  );
}

function JoinCall({ receipt, onJoin }: { receipt: CalendarReceipt; onJoin: CalendarOnScreen["onJoinVideoCall"] }) {
  // A room on this origin opens through `onJoin`, an https address elsewhere becomes a link, and
  // anything else shows nothing.
  const { call, address } = callOf(receipt, window.location.origin);
  const words = "JOIN VIDEO CALL →";
  if (call) return <WordButton onClick={() => onJoin(call)}>{words}</WordButton>;
  return address ? (
    <ExternalLink href={address} allowHttp={false}>
      {words}
    </ExternalLink>
  ) : null;
}

/** How the last order ended. */
function InstructionReply({ onJoinVideoCall }: Pick<CalendarOnScreen, "onJoinVideoCall">) {
  const { text, receipt } = useSyncExternalStore(instructionRun.subscribe, instructionRun.get);
  // `clash` also hands over a receipt, but nothing was changed then, so it must not look done.
  const isDone = receipt && receipt.type !== "calendar_conflict_notice";
  // The status element stays mounted while empty, because screen readers announce text put into a
  // live region that is already there.
  return (
    <div role="status" className={classNames(text && styles.reply, isDone && styles.done)}>
      {text ? (
        <>
          <SpacedLabel>{receipt ? receipt.type.replaceAll("_", " ").toUpperCase() : "CONCIERGE RECEIPT"}</SpacedLabel>
          <p>{unbrokenReferences(text)}</p>
          {receipt ? <JoinCall receipt={receipt} onJoin={onJoinVideoCall} /> : null}
          <WordButton quiet onClick={clearInstructionReply}>
            CLEAR
          </WordButton>
        </>
      ) : null}
    </div>
  );
}

/** The line above a calendar that takes orders in plain words. */
export function InstructionLine({ calendar }: { calendar: CalendarOnScreen }) {
  const { busy, question } = useSyncExternalStore(instructionRun.subscribe, instructionRun.get);
  const [text, setText] = useKeptText(ORDER_TEXT);
  const focusReturn = useFocusReturn(busy);
  const shown = useRef(calendar);
  // No dependency list: the ref is refreshed after every render, so an order that runs for long
  // still reads the current day and view.
  useLayoutEffect(() => {
    shown.current = calendar;
  });
  // Registers the ref itself, once per mount. Its cleanup answers "no" to an open question when
  // the last calendar goes.
  useEffect(() => followCalendar(shown), []);

  /** What a button has written last: only that may be written over. */
  const written = useRef("");
  const { selectedDay } = calendar;
  const order = (wordsFor: (day: string) => string) => () => {
    // An empty selected day also falls back to tomorrow: on 2026-11-14 the order reads "Unblock
    // 2026-11-15".
    const words = wordsFor(selectedDay || addDays(toDateKey(new Date()), 1));
    // The runner would drop the order in this state as well, but only after the field had been
    // overwritten here.
    if (busy && !question) return;
    // Words the member typed or edited stay in the field; the button's order is carried out all
    // the same.
    if (!text || text === written.current) setText(words);
    written.current = words;
    void runCalendarConcierge(words);
  };
  const send = (event: SubmitEvent) => {
    event.preventDefault();
    // `true` marks the words as typed, which lets the runner empty the field once the order is
    // done.
    void runCalendarConcierge(text, true);
  };

  const typeAnswer = ({ key, target, currentTarget }: KeyboardEvent<HTMLElement>) => {
    // Only a single letter, digit or underscore counts, so Enter, Space and Tab keep working on
    // the buttons. Selecting the old text lets the answer replace it.
    if (/^\w$/.test(key) && target instanceof HTMLButtonElement) currentTarget.querySelector("input")?.select();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what is typed while a question has the focus answers it in the line
    <div className={styles.line} onKeyDown={typeAnswer}>
      <form className={styles.ask} onSubmit={send}>
        <TextField
          label="CALENDAR CONCIERGE · DIRECT INSTRUCTION"
          placeholder={HINT}
          autoComplete="off"
          enterKeyHint="send"
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <WordButton {...focusReturn} type="submit" disabled={busy && !question}>
          {busy && !question ? "APPLYING…" : "INSTRUCT →"}
        </WordButton>
      </form>
      <div className={styles.ways}>
        <WordButton quiet onClick={order((day) => `Block ${day} all day — Executive Hold`)}>
          {selectedDay ? "Block selected date" : "Block tomorrow"}
        </WordButton>
        <WordButton quiet onClick={order((day) => `Unblock ${day}`)}>
          Unblock {selectedDay || "date"}
        </WordButton>
        <WordButton quiet onClick={order((day) => `Arrange a video call on ${day} at 15:00`)}>
          Arrange video call
        </WordButton>
        <InstructionReply onJoinVideoCall={calendar.onJoinVideoCall} />
      </div>
      <OrderQuestion />
    </div>
  );
}

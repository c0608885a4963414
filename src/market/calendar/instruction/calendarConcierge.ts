import { phrases } from "../../../chat/intents/wholeWords";
import { sendOnce } from "../../../session/actions/sendOnce";
import { changeKeptText, readKeptText } from "../../../session/keptText/useKeptText";
import { fetchFromHouse, HouseRefusal, maybeTaken } from "../../../session/requests/askHouse";
import { asText } from "../../../session/requests/replyFields";
import { textChunks } from "../../../session/requests/textChunks";
import { registerSessionCacheCleaner } from "../../../session/sessionCaches";
import { raise } from "../../../shell/houseEvents";
import { liveValue } from "../../../shell/liveValue";
import { addDays, houseTimeText, toDateKey } from "../../../ui/formats/houseTime";
import type { CalendarOnScreen } from "../calendarOnScreen";
import { isDay } from "../records/calendarDays";
import type { CalendarItem } from "../records/calendarItem";
import {
  type CalendarOrder,
  completeOrder,
  isAddition,
  namesNothing,
  orderSpan,
  readCalendarOrder,
  whenWords,
} from "./calendarOrder";
import { type CalendarReceipt, type ConciergeAnswer, conciergeAnswer } from "./conciergeReceipts";
import { carryOut, findDone, type OrderEnd } from "./instructionActions";

interface Settled extends OrderEnd {
  /** The order is still to be carried out: its words stay where they were typed. */
  isOpen?: boolean;
}

interface Asked {
  entries: readonly CalendarItem[];
  /** The days of what would go. */
  days: string;
  /** The question, where something would be added, and the order as it was understood. */
  addition?: string;
  order?: CalendarOrder;
}

interface InstructionRun extends OrderEnd, Partial<Pick<CalendarOrder, "targetDate">> {
  busy: boolean;
  /** What would go, or else what would be added, until the member has answered. */
  question?: Asked & { answer: (isAgreed: boolean) => void };
}

const QUIET: InstructionRun = { busy: false, text: "" };

/** The order under way, or how the last one ended. It goes on when its calendar is closed. */
export const instructionRun = liveValue<InstructionRun>(QUIET);
registerSessionCacheCleaner(() => instructionRun.set(QUIET));
export const clearInstructionReply = () => instructionRun.set(QUIET);

/** Where the typed order is kept. */
export const ORDER_TEXT = "zq_calendar_order";
/** Where it is kept what the member has agreed to, until it is done. */
const AGREED = "zq_calendar_agreed";
/** A concierge who says nothing more may still be at work, so that nobody else does it after this time. */
const LONGEST_ANSWER_MS = 90_000;

type ShownCalendar = { readonly current: CalendarOnScreen };
const shown = new Set<ShownCalendar>();
export const calendarOnScreen = () => [...shown].at(-1)?.current;

/** Lets orders know the calendar that they are written in; returns what ends that. */
export function followCalendar(calendar: ShownCalendar): () => void {
  shown.add(calendar);
  return () => {
    shown.delete(calendar);
    // Nobody is there to answer any more.
    if (shown.size === 0) instructionRun.get().question?.answer(false);
  };
}

const ask = (asked: Asked) =>
  new Promise<boolean>((resolve) => {
    const answer = (isAgreed: boolean) => {
      if (instructionRun.get().question?.answer !== answer) return;
      instructionRun.set({ busy: true, text: "" });
      resolve(isAgreed);
    };
    if (shown.size === 0) resolve(false);
    else instructionRun.set({ busy: true, text: "", question: { ...asked, answer } });
  });

/** Puts to the member what they haven't said plainly. After a lost answer it isn't asked again. */
async function mayAdd(order: CalendarOrder): Promise<boolean> {
  if (!order.isGuessed || !isAddition(order)) return true;
  const { isAllDay, durationMinutes, title } = order;
  const until = isAllDay || durationMinutes === 30 ? "" : ` until ${orderSpan(order).end.slice(11, 16)}`;
  const addition = `Shall I add “${title}” ${whenWords(order)}${until}?`;
  if (readKeptText(AGREED) === addition) return true;
  const isAgreed = await ask({ entries: [], days: "", addition, order });
  if (isAgreed) changeKeptText(AGREED, addition);
  return isAgreed;
}

/** Puts an order to the concierge, who may carry it out. */
async function askConcierge(order: string): Promise<ConciergeAnswer & { isLost?: boolean; isStalled?: boolean }> {
  const { answer, read } = conciergeAnswer();
  const signal = AbortSignal.timeout(LONGEST_ANSWER_MS);
  const body = { messages: [{ role: "user", content: order }], surface: "calendar-concierge" };
  try {
    for await (const chunk of textChunks(await fetchFromHouse("/ai/stream", { body, signal, repeatable: true })))
      read(chunk);
    return answer;
  } catch {
    // Words that broke off may have been about to say the opposite.
    return { ...answer, text: "", isLost: true, isStalled: signal.aborted };
  }
}

/** What the line itself doesn't carry out, though the concierge might; "" for any other order. */
function whyNot(order: CalendarOrder): string {
  if (order.intent === "change") {
    return "This line changes no entry. Open your own in the calendar to correct its name or its hour; for another day, delete it there, then write it anew. An appointment of the House is accepted or declined on its day; to move it, write to the House in your messages. To add an entry, write its name between quotation marks.";
  }
  if (order.repeated && isAddition(order)) {
    return `This line writes an entry once, not “${order.repeated}”. Write it with its next day, and anew for each further one.`;
  }
  if (namesNothing(order) && !calendarOnScreen()?.selectedDay) {
    return "What is to go? Write its name or its day, too: “Cancel the dentist”, “Cancel Tuesday”.";
  }
  const hint =
    "Write an hour as 16:00 or 4 pm, a day as 2026-11-15, and a name with such words between quotation marks.";
  return order.unreadable && `The calendar can’t read “${order.unreadable}”. ${hint}`;
}

const unconfirmed = ({ targetDate }: CalendarOrder): Settled => ({
  isOpen: true,
  text: `The calendar did not confirm this. Check ${targetDate} below before trying again.`,
});

function clash({ intent, targetDate: date, scheduledTime }: CalendarOrder, said: string): Settled {
  const unsaid =
    intent === "video_call"
      ? `Cannot schedule video call on ${date} at ${scheduledTime}: date is blocked or has a conflict.`
      : `Nothing was changed: something else stands on ${date}.`;
  return { isOpen: true, text: said || unsaid, receipt: { type: "calendar_conflict_notice", date } };
}

/** The concierge's stars and hashes. */
const EMPHASIS = /\*+(?=\S)|(?<=\S)\*+|^#+ /gm;

async function settle(order: CalendarOrder, words: string): Promise<Settled> {
  const { receipt, conflict, isLost, isStalled, ...said } = await askConcierge(words);
  const text = said.text.replace(EMPHASIS, "").trim();
  if (receipt) return { receipt, text: text || conflict || "Calendar instruction applied and synchronized." };
  if (conflict !== undefined) return clash(order, conflict || text);
  if (order.intent === "question" && text) return { text };
  if (order.intent === "question" || isStalled) throw maybeTaken();
  if (whyNot(order)) return { isOpen: true, text: whyNot(order) };
  const done = isLost && (await findDone(order));
  if (done) return done;
  if (!(await mayAdd(order))) return { isOpen: true, text: "Nothing was added." };
  try {
    const end = await carryOut(order, words, (entries, days) => ask({ entries, days }));
    // The concierge has done nothing, whatever it says, so that the line tells what it did itself.
    return end.receipt && text ? { ...end, text: `${text}\n${end.text}` } : end;
  } catch (failure) {
    if (failure instanceof HouseRefusal && failure.status === 409) return clash(order, failure.words);
    throw failure;
  }
}

/** Brings what was ordered on screen, if a calendar is open. */
function show(order: CalendarOrder, { receipt }: OrderEnd): void {
  if (!receipt && whyNot(order)) return;
  const calendar = calendarOnScreen();
  if (calendar?.view === "market") calendar.chooseView("both");
  const days = [receipt?.start_date, receipt?.date, receipt?.scheduled_date, order.targetDate];
  const day = days.map((each) => asText(each).slice(0, 10)).find(isDay);
  if (day) calendar?.showDay(day);
}

function read(words: string): CalendarOrder {
  const { selectedDay, targetDate, anchor } = { ...instructionRun.get(), ...calendarOnScreen() };
  const [today, now] = [toDateKey(new Date()), houseTimeText(new Date())];
  const tomorrowIso = addDays(today, 1);
  return readCalendarOrder(words, { today, tomorrowIso, selectedDay: selectedDay || targetDate, anchor, now });
}

/** “Cancel it” means what was added last, as long as the line tells of it. “Clear this day” names the day. */
function nameIt(words: string, receipt: Partial<CalendarReceipt> = {}): string {
  const day = asText(receipt.start_date ?? receipt.scheduled_date);
  if (!day || !/\b(?:it|that|this)\b(?!.*\bday\b)/i.test(words) || !namesNothing(read(words))) return words;
  const added = `“${asText(receipt.title)}” ${asText(receipt.scheduled_time)}`;
  return `${words} ${receipt.type === "calendar_block_receipt" ? "block" : added} ${day}`;
}

/** What is typed stays until it is done. */
async function run(words: string, isTyped: boolean): Promise<void> {
  const order = read(words);
  instructionRun.set({ busy: true, text: "" });
  const { isOpen, ...end } = await sendOnce<Settled>(`${ORDER_TEXT} ${words}`, order, {
    send: () => settle(order, words),
    arrived: () => findDone(order),
  }).then(
    (settled) => {
      changeKeptText(AGREED, "");
      return settled;
    },
    () => unconfirmed(order),
  );
  show(order, end);
  raise("zq:calendar-refresh", { source: "calendar-slim-chat-console" });
  instructionRun.set({ busy: false, targetDate: order.intent === "question" ? order.targetDate : undefined, ...end });
  if (isTyped && !isOpen) changeKeptText(ORDER_TEXT, (now) => (now.trim() === words ? "" : now));
}

let underWay = Promise.resolve();

const YES = phrases`yes | yeah | yep | ok | okay | sure | fine | go ahead | please | do | add | book | remove | delete`;
const NO = phrases`no | nope | not( now)? | don't | keep | leave | never ?mind`;
/** What is being asked may be answered where the order was typed. */
const ANSWER = new RegExp(
  phrases`^((${YES} | ${NO} | it | that | them | cancel | thanks | thank you)\b[^\w?]*)+$`,
  "i",
);
const AGREES = new RegExp(phrases`^(${YES})\b(?!.*\b(${NO})\b)`, "i");

/** What typed words say: yes, no, or else an order, which may be the one that is being asked about at another time. */
function readAnswer(typed: string): boolean | string {
  const { question, receipt } = instructionRun.get();
  const takesAway = /\b(?:cancel|delete|remove)\b/i.test(typed);
  // "Delete it" agrees to a removal, refuses an addition, and is an order below what was done. "Thanks" orders nothing.
  if (ANSWER.test(typed) && (question || !takesAway)) return AGREES.test(typed) && !(question?.addition && takesAway);
  const when = typed.replace(/^make it /i, "");
  return question?.order ? completeOrder(question.order, when, read(when)) : nameIt(typed, receipt);
}

/** Has an order carried out, one at a time. Whoever gives another one says “No” to what is being asked. */
export async function runCalendarConcierge(text: string, isTyped = false): Promise<void> {
  const typed = text.trim();
  const { busy, question } = instructionRun.get();
  if (!typed || (busy && !question)) return;
  const said = readAnswer(typed);
  const order = typeof said === "string" ? said : "";
  if (isTyped) changeKeptText(ORDER_TEXT, (now) => (now.trim() === typed ? order : now));
  if (question) {
    question.answer(said === true);
    await underWay;
  }
  if (!order) return;
  underWay = run(order, isTyped);
  await underWay;
}

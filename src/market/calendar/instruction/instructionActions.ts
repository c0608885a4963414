import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { askInDetail } from "../../../session/requests/askInDetail";
import { asList, asRecord, asText, firstId, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import { toDateKey } from "../../../ui/formats/houseTime";
import { daysSpanned, monthGrid } from "../records/calendarDays";
import { byStart, type CalendarItem, isBlockItem, isVideoItem, splitHouseAndPersonal } from "../records/calendarItem";
import { loadCalendar } from "../records/calendarSources";
import { type CalendarOrder, doneWords, orderSpan } from "./calendarOrder";
import type { CalendarReceipt } from "./conciergeReceipts";

/** How an order ended. Only what was done has a receipt. */
export interface OrderEnd {
  text: string;
  receipt?: CalendarReceipt;
}

/** Names what would go and answers whether it may. */
export type AskToRemove = (entries: readonly CalendarItem[]) => Promise<boolean>;

const APPOINTMENTS = "/calendar/appointments";
const OWN = "/calendar/personal";
const BLOCKS = "/calendar/blocks";

const isRefusal = (failure: unknown): failure is HouseRefusal & { status: number } =>
  failure instanceof HouseRefusal && (failure.status ?? 0) >= 400;

/**
 * Sends what is to be added by one way after another, until the House takes it. A clash ends it, and so does a lost
 * answer: what was sent may be there.
 */
async function addBy(...ways: readonly (readonly [path: string, body: object])[]): Promise<ReplyRecord> {
  let refusal: unknown;
  for (const [path, body] of ways) {
    try {
      return asRecord(await askInDetail(path, { body, mayBeEmpty: true }));
    } catch (failure) {
      if (!isRefusal(failure) || failure.status === 409) throw failure;
      refusal = failure;
    }
  }
  throw refusal;
}

/** How the House answers a removal: with 200, or with its refusal's status. */
async function statusOf(path: string, request: { method?: string; body?: object }): Promise<number> {
  try {
    await askHouse(path, { ...request, mayBeEmpty: true });
    return 200;
  } catch (failure) {
    if (isRefusal(failure)) return failure.status;
    throw failure;
  }
}

const isGone = (statuses: readonly number[]) => statuses.includes(200) || statuses.every((status) => status === 404);

/** Takes an entry out of every list that may hold it. */
async function removeFrom(lists: readonly string[], id: string): Promise<boolean> {
  const statuses: number[] = [];
  for (const list of lists) {
    statuses.push(await statusOf(`${list}/${encodeURIComponent(id)}`, { method: "DELETE" }));
  }
  return isGone(statuses);
}

/** What lies on a day, as the House has it now: nobody is asked about what is there no more. */
async function entriesOn(day: string): Promise<CalendarItem[]> {
  const [first = new Date()] = monthGrid(new Date(`${day}T12:00`));
  const { house, personal } = await loadCalendar(45, toDateKey(first));
  if (house.kind === "failed" || personal.kind === "failed") throw new Error("Nobody knows what lies there.");
  const eventsOf = (source: typeof house) => (source.kind === "ok" ? source.events : []);
  const { allEvents } = splitHouseAndPersonal(eventsOf(house), eventsOf(personal));
  return allEvents.filter((item) => firstId(item, "id") && daysSpanned(item).includes(day)).sort(byStart);
}

const isLonger = (item: CalendarItem) => daysSpanned(item).length > 1;
const NOT_DONE = new Error("Something of the order wasn't done.");
const DECLINED: OrderEnd = { text: "Nothing was removed." };

async function unblock(order: CalendarOrder, ask: AskToRemove): Promise<OrderEnd> {
  const { targetDate: date } = order;
  const blocks = (await entriesOn(date)).filter(isBlockItem);
  if (blocks.some(isLonger) && !(await ask(blocks))) return DECLINED;

  const freed = await statusOf(`${APPOINTMENTS}/unblock-date`, { body: { date } });
  const ends: boolean[] = [];
  const named = blocks.map((block) => firstId(block, "id"));
  for (const id of named) ends.push(await removeFrom([`${APPOINTMENTS}/block`, `${APPOINTMENTS}/personal`, OWN], id));

  const reply = await askHouse(BLOCKS).catch((failure) => {
    if (isRefusal(failure)) return [];
    throw failure;
  });
  for (const block of asList(asRecord(reply).blocks ?? reply).filter(isRecord)) {
    const id = firstId(block, "id");
    const days = daysSpanned({ ...block, all_day: true });
    if (!id || days[0] !== date) continue;
    // A longer one that nobody has named stays.
    ends.push((days.length === 1 || named.includes(id)) && (await removeFrom([BLOCKS], id)));
  }
  if (!(ends.length > 0 ? ends.every(Boolean) : isGone([freed]))) throw NOT_DONE;
  return { text: doneWords(order), receipt: { type: "calendar_unblock_receipt", date } };
}

async function cancel(order: CalendarOrder, ask: AskToRemove): Promise<OrderEnd> {
  const { targetDate: date, callsOnly } = order;
  const entries = (await entriesOn(date)).filter((item) => !callsOnly || isVideoItem(item));
  if (entries.length === 0) {
    return { text: `${callsOnly ? "No video call is" : "Nothing is"} scheduled on ${date}, so nothing was removed.` };
  }
  if (!(await ask(entries))) return DECLINED;
  const ends: boolean[] = [];
  for (const item of entries) {
    ends.push(await removeFrom([`${APPOINTMENTS}/personal`, OWN, APPOINTMENTS], firstId(item, "id")));
  }
  if (!ends.every(Boolean)) throw NOT_DONE;
  return { text: doneWords(order), receipt: { type: "calendar_cancel_receipt", date } };
}

async function block(order: CalendarOrder): Promise<OrderEnd> {
  const { title, targetDate, targetEndDate } = order;
  const span = { ...orderSpan(order), all_day: true };
  const days = { start_date: targetDate, end_date: targetEndDate };
  await addBy(
    [`${APPOINTMENTS}/block`, { title, date: targetDate, end_date: targetEndDate, ...span, reason: title }],
    [BLOCKS, { ...days, all_day: true, reason: title }],
    [`${APPOINTMENTS}/personal`, { title, ...span, kind: "block", status: "blocked", notes: title }],
  );
  return { text: doneWords(order), receipt: { type: "calendar_block_receipt", ...days } };
}

async function arrangeCall(order: CalendarOrder): Promise<OrderEnd> {
  const { title, durationMinutes: duration_minutes } = order;
  const when = { scheduled_date: order.targetDate, scheduled_time: order.scheduledTime };
  const call = { kind: "meeting", modality: "video_call", location: "Zorv Qent Video Room" };
  const booked = await addBy(
    [`${APPOINTMENTS}/video-call`, { title, ...orderSpan(order), duration_minutes, ...call }],
    ["/calendar/video-calls/schedule", { title, ...when, duration_minutes }],
  );
  const meeting = asRecord(booked.meeting);
  const room = firstId(meeting, "room_id") || firstId(booked, "meeting_room_id", "meeting_room_code");
  const join_url =
    asText(booked.join_url) || asText(meeting.join_path) || asText(booked.join_path) || (room && `/meet/${room}`);
  const receipt = { type: "video_call_scheduled_receipt", ...when, join_url, meeting_room_id: room, title };
  return { text: doneWords(order), receipt };
}

async function schedule(order: CalendarOrder, words: string): Promise<OrderEnd> {
  const { title, targetDate, scheduledTime, isAllDay, isViewing, isPhoneCall } = order;
  const entry = {
    title,
    ...orderSpan(order),
    all_day: isAllDay,
    kind: isViewing ? "viewing" : "personal",
    modality: isPhoneCall ? "phone" : "in_person",
    location: "",
    notes: words,
  };
  await addBy([`${APPOINTMENTS}/personal`, entry], [OWN, entry]);
  const type = isViewing ? "viewing_requested_receipt" : "calendar_event_scheduled_receipt";
  const when = { start_date: targetDate, scheduled_time: isAllDay ? "ALL DAY" : scheduledTime };
  return { text: doneWords(order), receipt: { type, ...when, title } };
}

/** Carries out an order by the calendar's own requests. It fails unless all of it is done, or the member declines. */
export function carryOut(order: CalendarOrder, words: string, ask: AskToRemove): Promise<OrderEnd> {
  switch (order.intent) {
    case "unblock":
      return unblock(order, ask);
    case "cancel":
      return cancel(order, ask);
    case "block":
      return block(order);
    case "video_call":
      return arrangeCall(order);
    default:
      return schedule(order, words);
  }
}

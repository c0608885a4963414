import { joinPathOf } from "../../../meetings/launch/startVideoCall";
import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { askInDetail } from "../../../session/requests/askInDetail";
import { asList, asRecord, asText, firstId, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import { addDays, houseTimeText, toDateKey, toHouseTime } from "../../../ui/formats/houseTime";
import { entryNow } from "../forms/bookingRequests";
import { daysSpanned, lastDayOf, monthGrid } from "../records/calendarDays";
import { byStart, type CalendarItem, isBlockItem, isVideoItem } from "../records/calendarItem";
import { entriesOf, findAdded, loadCalendar } from "../records/calendarSources";
import { type CalendarOrder, daysOf, doneWords, isAddition, orderSpan } from "./calendarOrder";
import type { CalendarReceipt } from "./conciergeReceipts";

/** How an order ended. Only what was done has a receipt. */
export interface OrderEnd {
  text: string;
  receipt?: CalendarReceipt;
}

/** Names what would go from which days, and answers whether it may. */
export type AskToRemove = (entries: readonly CalendarItem[], days: string) => Promise<boolean>;

const APPOINTMENTS = "/calendar/appointments";
const OWN = "/calendar/personal";
const BLOCKS = "/calendar/blocks";
const LISTS = [`${APPOINTMENTS}/personal`, OWN, APPOINTMENTS, "/calendar/events"];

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

const removalFrom = (list: string, id: string) => statusOf(`${list}/${encodeURIComponent(id)}`, { method: "DELETE" });

/**
 * Takes an entry out of the first list that gives it up, beginning with the one that shows it: the others may have another
 * one of the same number. What none of them gives up has gone already, or is still there.
 */
async function remove(item: CalendarItem): Promise<boolean> {
  const { list: shownIn = OWN } = item;
  const ifBlock = (list: string) => (isBlockItem(item) ? [list] : []);
  const statuses: number[] = [];
  for (const list of new Set([...ifBlock(`${APPOINTMENTS}/block`), shownIn, ...LISTS, ...ifBlock(BLOCKS)])) {
    const status = await removalFrom(list, firstId(item, "id"));
    if (status === 200) return true;
    if (list === shownIn && status !== 404) return false;
    statuses.push(status);
  }
  return statuses.every((status) => status === 404) && !(await entryNow(item, toHouseTime(item.start).dateKey));
}

const WINDOW_DAYS = 45;

/** What lies on some days, as the House has it now: nobody is asked about what is there no more. */
async function entriesOn(first: string, last: string): Promise<CalendarItem[]> {
  const [begin = new Date()] = monthGrid(new Date(`${first}T12:00`));
  const found = new Map<string, CalendarItem>();
  for (let start = toDateKey(begin); start <= last; start = addDays(start, WINDOW_DAYS)) {
    const { allEvents, failures } = entriesOf(await loadCalendar(WINDOW_DAYS, start));
    if (failures.length > 0) throw new Error("Nobody knows what lies there.");
    for (const item of allEvents) found.set(firstId(item, "id"), item);
  }
  found.delete("");
  return [...found.values()]
    .filter((item) => daysSpanned(item).some((day) => day >= first && day <= last))
    .sort(byStart);
}

const NOT_DONE = new Error("Something of the order wasn't done.");
const DECLINED: OrderEnd = { text: "Nothing was removed." };
const notBlocked = (order: CalendarOrder): OrderEnd => ({
  text: `Nothing is blocked on ${daysOf(order)}, so nothing was removed.`,
});

async function unblock(order: CalendarOrder, ask: AskToRemove): Promise<OrderEnd> {
  const { targetDate: date, targetEndDate: end } = order;
  const isLonger = (days: readonly string[]) => days.some((day) => day < date || day > end);
  const blocks = (await entriesOn(date, end)).filter(isBlockItem);
  if (order.isGuessed && blocks.length === 0) return notBlocked(order);
  const isOpen = order.isGuessed || blocks.some((block) => isLonger(daysSpanned(block)));
  if (isOpen && !(await ask(blocks, daysOf(order)))) return DECLINED;

  const freed: number[] = [];
  for (let day = date; day <= end; day = addDays(day, 1)) {
    freed.push(await statusOf(`${APPOINTMENTS}/unblock-date`, { body: { date: day } }));
  }
  const ends: boolean[] = [];
  const named = blocks.map((block) => firstId(block, "id"));
  // What has gone with its day isn't looked for in every list.
  const left = freed.includes(200) ? (await entriesOn(date, end)).filter(isBlockItem) : blocks;
  for (const block of left) ends.push(await remove(block));

  const reply = await askHouse(BLOCKS).catch((failure) => {
    if (isRefusal(failure)) return [];
    throw failure;
  });
  for (const block of asList(asRecord(reply).blocks ?? reply).filter(isRecord)) {
    const id = firstId(block, "id");
    const days = daysSpanned({ ...block, all_day: true });
    const [first = ""] = days;
    if (!id || first < date || first > end) continue;
    // A longer one that nobody has named stays.
    ends.push((!isLonger(days) || named.includes(id)) && (await removalFrom(BLOCKS, id)) === 200);
  }
  if (!(ends.length > 0 ? ends.every(Boolean) : freed.every((status) => [200, 404].includes(status)))) throw NOT_DONE;
  if (ends.length === 0 && !freed.includes(200)) return notBlocked(order);
  // A block goes as a whole, with the days that nobody has named.
  const days = [date, end, ...blocks.flatMap((block) => [...daysSpanned(block), lastDayOf(block)])].sort();
  const text = doneWords({ ...order, targetDate: days[0] ?? date, targetEndDate: days.at(-1) ?? end });
  return { text, receipt: { type: "calendar_unblock_receipt", date } };
}

const HALF_A_YEAR = 183;
const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\d-]+/gu) ?? [];

/** Whether an order means an entry: by the words of its name, and by its hour if one is written. */
function isMeant({ named, hasExplicitTime, scheduledTime }: CalendarOrder, item: CalendarItem): boolean {
  if (hasExplicitTime && toHouseTime(item.start).timeKey !== scheduledTime) return false;
  const words = wordsOf(`${item.title} ${item.location}`);
  const kinds = wordsOf(isVideoItem(item) ? "video virtual call consultation zoom google meet team" : `${item.kind}`);
  // "My calls" are those that are a call. "Tea" is no team.
  const names = wordsOf(named.join(" ")).map((name) => name.replace(/s$/, ""));
  return names.every((name) => kinds.includes(name) || words.some((word) => word.startsWith(name)));
}

async function cancel(order: CalendarOrder, ask: AskToRemove): Promise<OrderEnd> {
  const { named, explicitDate, targetDate, targetEndDate } = order;
  const isNext = !explicitDate && (named.length > 0 || order.hasExplicitTime);
  const today = toDateKey(new Date());
  const [first, last] = isNext ? [today, addDays(today, HALF_A_YEAR)] : [targetDate, targetEndDate];
  const found = (await entriesOn(first, last)).filter((item) => isMeant(order, item));
  const now = houseTimeText(new Date());
  const entries = isNext ? found.filter(({ end = "" }) => end > now).slice(0, 1) : found;
  const [entry] = entries;
  if (!entry) {
    const what = named.length > 0 ? `Nothing named “${named.join(" ")}”` : "Nothing";
    return { text: `${what} is scheduled${isNext ? "" : ` on ${daysOf(order)}`}, so nothing was removed.` };
  }
  const date = isNext ? toHouseTime(entry.start).dateKey : targetDate;
  const done = isNext ? { ...order, targetDate: date, targetEndDate: date } : order;
  if (!(await ask(entries, daysOf(done)))) return DECLINED;
  const ends: boolean[] = [];
  for (const item of entries) ends.push(await remove(item));
  if (!ends.every(Boolean)) throw NOT_DONE;
  return { text: doneWords(done), receipt: { type: "calendar_cancel_receipt", date } };
}

/** How an order ends that has added something: `entry` is what the House answered, or what stands in the calendar. */
function added(order: CalendarOrder, entry: ReplyRecord = {}): OrderEnd {
  const { intent, title, targetDate: start_date, scheduledTime: scheduled_time, isAllDay, isViewing } = order;
  const text = doneWords(order);
  if (intent === "block") {
    return { text, receipt: { type: "calendar_block_receipt", start_date, end_date: order.targetEndDate } };
  }
  if (intent !== "video_call") {
    const type = isViewing ? "viewing_requested_receipt" : "calendar_event_scheduled_receipt";
    return { text, receipt: { type, start_date, scheduled_time: isAllDay ? "ALL DAY" : scheduled_time, title } };
  }
  const meeting = asRecord(entry.meeting);
  const room = firstId(meeting, "room_id") || firstId(entry, "meeting_room_id", "meeting_room_code");
  const join_url =
    asText(entry.join_url) ||
    asText(meeting.join_path) ||
    asText(entry.join_path) ||
    (room && joinPathOf(room, asText(entry.meeting_join_token)));
  const when = { scheduled_date: start_date, scheduled_time };
  return { text, receipt: { type: "video_call_scheduled_receipt", ...when, join_url, meeting_room_id: room, title } };
}

/** Looks for what an order adds: whoever was to add it may have done so, though nobody has heard. */
export async function findDone(order: CalendarOrder): Promise<OrderEnd | undefined> {
  if (!isAddition(order)) return undefined;
  const entry = await findAdded({ title: order.title, ...orderSpan(order), all_day: order.isAllDay });
  return entry && added(order, entry);
}

function block(order: CalendarOrder): Promise<ReplyRecord> {
  const { title, targetDate, targetEndDate, isAllDay } = order;
  const span = { ...orderSpan(order), all_day: isAllDay };
  const wholeDays = { start_date: targetDate, end_date: targetEndDate, all_day: true, reason: title };
  return addBy(
    [`${APPOINTMENTS}/block`, { title, date: targetDate, end_date: targetEndDate, ...span, reason: title }],
    ...(isAllDay ? [[BLOCKS, wholeDays] as const] : []),
    [`${APPOINTMENTS}/personal`, { title, ...span, kind: "block", status: "blocked", notes: title }],
  );
}

function arrangeCall(order: CalendarOrder): Promise<ReplyRecord> {
  const { title, durationMinutes: duration_minutes } = order;
  const when = { scheduled_date: order.targetDate, scheduled_time: order.scheduledTime };
  const call = { kind: "meeting", modality: "video_call", location: "Zorv Qent Video Room" };
  return addBy(
    [`${APPOINTMENTS}/video-call`, { title, ...orderSpan(order), duration_minutes, ...call }],
    ["/calendar/video-calls/schedule", { title, ...when, duration_minutes }],
  );
}

function schedule(order: CalendarOrder, words: string): Promise<ReplyRecord> {
  const { title, isAllDay, isViewing, isPhoneCall } = order;
  const entry = {
    title,
    ...orderSpan(order),
    all_day: isAllDay,
    kind: isViewing ? "viewing" : "personal",
    modality: isPhoneCall ? "phone" : "in_person",
    location: "",
    notes: words,
  };
  return addBy([`${APPOINTMENTS}/personal`, entry], [OWN, entry]);
}

/** Carries out an order by the calendar's own requests. It fails unless all of it is done, or the member declines. */
export async function carryOut(order: CalendarOrder, words: string, ask: AskToRemove): Promise<OrderEnd> {
  switch (order.intent) {
    case "unblock":
      return unblock(order, ask);
    case "cancel":
      return cancel(order, ask);
    case "block":
      return added(order, await block(order));
    case "video_call":
      return added(order, await arrangeCall(order));
    default:
      return added(order, await schedule(order, words));
  }
}

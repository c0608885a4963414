import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { asList, asText, isRecord } from "../../../session/requests/replyFields";
import { toHouseTime } from "../../../ui/formats/houseTime";
import { lastDayOf } from "./calendarDays";
import {
  type CalendarConfig,
  type CalendarItem,
  mergeHouseEvents,
  mergePersonalEvents,
  splitHouseAndPersonal,
} from "./calendarItem";

declare module "../../../shell/houseEvents" {
  interface HouseEvents {
    /** Something in the calendar was changed from this page: whoever shows it reads it again. */
    "zq:calendar-refresh": { source: string } | undefined;
  }
}

/** What came of asking a source: a House that hasn't got it is no failure. */
export type CalendarSource<Read> = { kind: "off" } | { kind: "failed"; detail: string } | ({ kind: "ok" } & Read);
export type CalendarEvents = CalendarSource<{ events: CalendarItem[] }>;

const UNREADABLE = "unreadable body";
/** The details stand in brackets, inside the views' own sentences. */
const UNANSWERED = "no connection";

/** One reading of a source. It never throws: the views say what is missing. */
async function readSource<Read extends object>(
  path: string,
  refused: (status: number) => string,
  read: (reply: unknown) => Read | undefined,
  signal?: AbortSignal,
): Promise<CalendarSource<Read>> {
  try {
    const answer = read(await askHouse(path, { signal }));
    return answer ? { kind: "ok", ...answer } : { kind: "failed", detail: UNREADABLE };
  } catch (failure) {
    signal?.throwIfAborted();
    const status = failure instanceof HouseRefusal ? failure.status : undefined;
    if (status === 404) return { kind: "off" };
    if (!status) return { kind: "failed", detail: UNANSWERED };
    return { kind: "failed", detail: status < 400 ? UNREADABLE : refused(status) };
  }
}

export const loadCalendarEvents = (path: string, signal?: AbortSignal): Promise<CalendarEvents> =>
  readSource(
    path,
    (status) => `returned ${status}`,
    (reply) =>
      isRecord(reply) && Array.isArray(reply.events)
        ? { events: reply.events.filter(isRecord).map((event) => ({ ...event, list: path.replace(/\?.*/, "") })) }
        : undefined,
    signal,
  );

const loadConfig = (path: string): Promise<CalendarSource<CalendarConfig>> =>
  readSource(
    path,
    (status) => `HTTP ${status}`,
    (reply) =>
      isRecord(reply)
        ? { house: reply.house === true, kinds: asList(reply.kinds).map(asText).filter(Boolean), tz: asText(reply.tz) }
        : undefined,
  );
export const loadCalendarConfig = () => loadConfig("/calendar/config");
/** Where the House keeps appointments alone. */
export const loadAppointmentsConfig = () => loadConfig("/calendar/appointments/config");

/** Two sources as one: it fails only when neither answers. */
function mergeSources(
  first: CalendarEvents,
  second: CalendarEvents,
  merge: (first: readonly CalendarItem[], second: readonly CalendarItem[]) => CalendarItem[],
): CalendarEvents {
  if (first.kind === "ok" || second.kind === "ok") {
    const eventsOf = (source: CalendarEvents) => (source.kind === "ok" ? source.events : []);
    return { kind: "ok", events: merge(eventsOf(first), eventsOf(second)) };
  }
  return first.kind === "failed" ? first : second;
}

export const mergeHouseSources = (events: CalendarEvents, appointments: CalendarEvents) =>
  mergeSources(events, appointments, mergeHouseEvents);
export const mergePersonalItems = (personal: CalendarEvents, appointments: CalendarEvents) =>
  mergeSources(personal, appointments, mergePersonalEvents);

/** All that a member's calendar holds from a day on, or from now: what is the House's, and what is their own. */
export async function loadCalendar(days: number, start = "", signal?: AbortSignal) {
  const query = `?${start && `start=${start}&`}days=${days}`;
  const [events, appointments, personal, ownAppointments] = await Promise.all(
    ["events", "appointments", "personal", "appointments/personal"].map((source) =>
      loadCalendarEvents(`/calendar/${source}${query}`, signal),
    ) as [Promise<CalendarEvents>, Promise<CalendarEvents>, Promise<CalendarEvents>, Promise<CalendarEvents>],
  );
  return {
    house: mergeHouseSources(events, appointments),
    personal: mergePersonalItems(personal, ownAppointments),
  };
}

type LoadedCalendar = Awaited<ReturnType<typeof loadCalendar>>;
const eventsOf = (source: CalendarEvents) => (source.kind === "ok" ? source.events : []);

/** Its entries, each once, and what couldn't be read: without that nobody knows what else is booked. */
export function entriesOf({ house, personal }: LoadedCalendar) {
  const sources = [
    ["House appointments", house],
    ["Personal items", personal],
  ] as const;
  return {
    ...splitHouseAndPersonal(eventsOf(house), eventsOf(personal)),
    failures: sources.flatMap(([label, source]) =>
      source.kind === "failed" ? [{ label, detail: source.detail }] : [],
    ),
  };
}

/** The first entry that fits, of so many days from one on. Where not all could be read, it may be there all the same. */
export async function findEntry(
  isIt: (item: CalendarItem) => boolean,
  days: number,
  start: string,
): Promise<CalendarItem | undefined> {
  const { allEvents, failures } = entriesOf(await loadCalendar(days, start));
  const found = allEvents.find(isIt);
  if (!found && failures.length > 0) {
    throw new HouseRefusal("The House did not answer. Check your connection and try again.");
  }
  return found;
}

/** What was to be added, if it is there: under its name, and from its beginning to its end. */
export function findAdded({ title, start, end, all_day }: CalendarItem): Promise<CalendarItem | undefined> {
  const { dateKey: day, isoNormalized: begins } = toHouseTime(start);
  // At which second a whole day ends is the House's matter.
  const endOf = (item: CalendarItem) => (all_day ? lastDayOf(item) : toHouseTime(item.end).isoNormalized);
  const ends = endOf({ end, all_day });
  return findEntry((item) => item.title === title && item.start === begins && endOf(item) === ends, 1, day);
}

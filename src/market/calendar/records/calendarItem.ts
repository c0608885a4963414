import { asList, asText, firstText, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import { maybeId, maybeText, record } from "../../../session/requests/replyRecords";
import { formatOwnBeginning, formatWholeDay, toHouseTime } from "../../../ui/formats/houseTime";

const readFields = record({
  id: maybeId,
  title: maybeText,
  all_day: (value) => (typeof value === "boolean" ? value : undefined),
  /** "personal", "block", or a kind of the House's own. */
  kind: maybeText,
  modality: maybeText,
  location: maybeText,
  agenda: maybeText,
  description: maybeText,
  deal_room_id: maybeId,
  listing_ref: maybeId,
  ref: maybeId,
  attendees: (value) => asList(value).map(asText).filter(Boolean),
  member_ref: maybeId,
  meeting_room_id: maybeId,
  meeting_room_code: maybeId,
  meeting_join_token: maybeText,
  status: maybeText,
  rsvp_status: maybeText,
  /** Of a House appointment: its copy in the member's outside calendar, which comes as an entry, too. */
  google_event_id: maybeId,
  /** Of a personal entry: the House appointment that it mirrors. */
  linked_appointment_id: maybeId,
  block_reason: maybeText,
  reason: maybeText,
  notes: maybeText,
});

/** An entry of the House's calendar, with its times on the House's clock. */
export interface CalendarItem extends ReplyRecord, Partial<ReturnType<typeof readFields>> {
  start?: string;
  end?: string;
  /** It comes from the member's own lists, whatever its kind. */
  isOwn?: boolean;
  /** The House's list that shows it, such as "/calendar/personal". */
  list?: string;
}

/** What may be done to a calendar. */
export interface CalendarConfig {
  /** The member books for the House. */
  house: boolean;
  kinds: string[];
  /** The calendar's zone, for its heading; times are the House's. */
  tz: string;
}

export const isBlockItem = ({ kind, modality }: CalendarItem) => kind === "block" || modality === "block";
export const isVideoItem = ({ modality, meeting_room_code, meeting_room_id }: CalendarItem) =>
  modality === "video_call" || Boolean(meeting_room_code || meeting_room_id);
/** Booked by the House: the member answers it, and can take it into another calendar. */
export const isHouseAppointment = ({ id = "" }: CalendarItem) => id.startsWith("AP-");

const KIND_GLYPHS: Readonly<Record<string, string>> = {
  viewing: "◆",
  meeting: "◇",
  milestone: "▣",
  deadline: "▲",
  followup: "◈",
  personal: "◆",
  block: "⊘",
};
export const kindGlyph = (kind = "") => (Object.hasOwn(KIND_GLYPHS, kind) && KIND_GLYPHS[kind]) || "◆";

/** When an entry begins on the member's own clock; whole days are the House's, wherever the member is. */
export const ownBeginning = ({ start, all_day }: CalendarItem) =>
  all_day ? formatWholeDay(start) : formatOwnBeginning(start);

/** An entry as the House or an outside calendar has it; others write its words, too. */
export function normalizeCalendarItem(item: ReplyRecord): CalendarItem {
  const start = firstText(item, "start", "start_date", "date");
  const end = firstText(item, "end", "end_date") || start;
  const { isoNormalized } = toHouseTime(start);
  return { ...item, ...readFields(item), start: isoNormalized, end: toHouseTime(end).isoNormalized };
}

const startOf = ({ start }: CalendarItem) => String(start ?? "");
/** Sorts entries by when they begin. */
export const byStart = (one: CalendarItem, other: CalendarItem) =>
  startOf(one) < startOf(other) ? -1 : startOf(one) > startOf(other) ? 1 : 0;

/** What can be shown of a list, each once; an entry without an id is always another. */
function shownOnce(items: unknown, taken = new Set<string>(), isLeftOut = (_: CalendarItem) => false): CalendarItem[] {
  const shown: CalendarItem[] = [];
  for (const item of asList(items).filter(isRecord).map(normalizeCalendarItem)) {
    const { id = "", status = "" } = item;
    if (status.toLowerCase() === "cancelled" || isLeftOut(item) || (id && taken.has(id))) continue;
    taken.add(id);
    shown.push(item);
  }
  return shown;
}

/** The House's appointments and an outside calendar's entries as one list: no appointment stands beside its copy. */
export function mergeHouseEvents(events: unknown, appointments: unknown): CalendarItem[] {
  const taken = new Set<string>();
  const own = shownOnce(appointments, taken);
  const copies = new Set(own.map(({ google_event_id }) => google_event_id).filter(Boolean));
  const others = shownOnce(events, taken, ({ id }) => copies.has(id));
  return [...own, ...others].sort(byStart);
}

/** The lists of several personal sources as one; the first one's entries hold. */
export function mergePersonalEvents(...sources: readonly unknown[]): CalendarItem[] {
  const taken = new Set<string>();
  return sources.flatMap((items) => shownOnce(items, taken));
}

/** What the House has and what the member has: no personal entry stands beside the appointment that it mirrors. */
export function splitHouseAndPersonal(house: readonly CalendarItem[], personal: readonly CalendarItem[]) {
  const houseClean = shownOnce(house);
  const ids = new Set(houseClean.map(({ id }) => id).filter(Boolean));
  const personalClean = shownOnce(
    personal,
    new Set(),
    ({ id, linked_appointment_id }) => ids.has(id) || ids.has(linked_appointment_id),
  );
  return { houseClean, personalClean, allEvents: [...houseClean, ...personalClean] };
}

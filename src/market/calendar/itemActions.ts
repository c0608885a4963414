import { showFramedRoom } from "../../meetings/launch/openCall";
import { OTHER_TIME } from "../../session/actions/readAgainAfter";
import { askHouse } from "../../session/requests/askHouse";
import { ownName } from "../../session/sessionStore";
import { raise } from "../../shell/houseEvents";
import { toHouseTime } from "../../ui/formats/houseTime";
import { entryNow, removeOwn, sendIfThere } from "./forms/bookingRequests";
import { type CalendarItem, isBlockItem } from "./records/calendarItem";

/** Whether a press on an entry opens it: what the House has booked only its own people change. */
export const isEditable = (item: CalendarItem, canEditHouse: boolean) =>
  Boolean(item.id) && (item.isOwn || item.kind === "personal" || isBlockItem(item) || canEditHouse);

export type RsvpAnswer = "accepted" | "declined";

/** Tells the House whether the member comes, at the time that they have read. */
export async function answerInvitation(item: CalendarItem, status: RsvpAnswer): Promise<void> {
  if (!item.id) return;
  const now = await entryNow(item, toHouseTime(item.start).dateKey);
  if (now?.start !== item.start) {
    raise("zq:calendar-refresh");
    throw new Error(OTHER_TIME);
  }
  await askHouse(`/calendar/appointments/${encodeURIComponent(item.id)}/rsvp`, {
    method: "PATCH",
    body: { status },
    mayBeEmpty: true,
  });
  raise("zq:calendar-refresh");
}

/** Takes a block away. Only where it has no id is its day freed, for that takes every other block there, too. */
export async function unblockCalendarDay(item: CalendarItem, appointmentsOnly: boolean): Promise<void> {
  const { dateKey: date } = toHouseTime(item.start);
  try {
    if (item.id) await removeOwn(item, appointmentsOnly);
    else if (date) await sendIfThere("/calendar/appointments/unblock-date", { body: { date } });
  } finally {
    // Its answer may have been lost.
    raise("zq:calendar-refresh");
  }
}

/** Opens the room of a call as the page's one call, or brings the open one forward. */
export function joinCall({ id, title, meeting_room_id, meeting_room_code, meeting_join_token }: CalendarItem): void {
  showFramedRoom({
    roomName: meeting_room_id || meeting_room_code || `zq-appt-${id || "call"}`,
    token: meeting_join_token ?? "",
    title: title || "Scheduled Video Call",
    userName: ownName(),
  });
}

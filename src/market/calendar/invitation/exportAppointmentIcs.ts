import { fetchFromHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { saveFile } from "../../../ui/files/saveFile";
import type { CalendarItem } from "../records/calendarItem";
import { invitationText } from "./invitationText";

const TYPE = "text/calendar;charset=utf-8";

/** The House's own invitation, or one written here where it issues none. */
async function readInvitation(item: CalendarItem): Promise<BlobPart> {
  try {
    const reply = await fetchFromHouse(`/calendar/appointments/${encodeURIComponent(String(item.id))}/invite.ics`);
    return await reply.arrayBuffer();
  } catch (failure) {
    if (failure instanceof HouseRefusal && failure.status) return invitationText(item);
    throw failure;
  }
}

/** Saves an appointment as a file for other calendars. Without a connection there is none, and nothing is said. */
export async function exportAppointmentIcs(item: CalendarItem | undefined): Promise<void> {
  if (!item?.id) return;
  try {
    saveFile(new Blob([await readInvitation(item)], { type: TYPE }), `${item.id}.ics`);
  } catch {
    // The button is still there.
  }
}

import { sendOnce } from "../../../session/actions/sendOnce";
import { HouseRefusal } from "../../../session/requests/askHouse";
import { toHouseTime } from "../../../ui/formats/houseTime";
import { entriesOf, loadCalendar } from "../records/calendarSources";
import type { BookingEntry } from "./bookingEntry";
import { nameOf } from "./bookingRequests";
import type { Span } from "./bookingTimes";

/** Whether the calendar has an entry of that name at that hour. */
async function isThere(entry: BookingEntry, span: Span): Promise<true | undefined> {
  const { allEvents, failures } = entriesOf(await loadCalendar(1, entry.date));
  const begins = toHouseTime(span.start).isoNormalized;
  if (allEvents.some(({ title, start }) => title === nameOf(entry) && start === begins)) return true;
  if (failures.length > 0) throw new HouseRefusal("The House did not answer. Check your connection and try again.");
  return undefined;
}

/** Adds an entry. Where the answer to it was lost, the next press first looks whether it is there. */
export const addOnce = (entry: BookingEntry, span: Span | undefined, add: () => Promise<unknown>) =>
  sendOnce("zq_new_entry", entry, {
    send: async () => {
      await add();
      return true;
    },
    arrived: async () => span && isThere(entry, span),
  });

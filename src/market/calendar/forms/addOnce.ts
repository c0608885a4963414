import { sendOnce } from "../../../session/actions/sendOnce";
import { toHouseTime } from "../../../ui/formats/houseTime";
import { findEntry } from "../records/calendarSources";
import { nameOf } from "./bookingRequests";
import type { Span } from "./bookingTimes";
import { KEPT_FORM, type OpenForm } from "./openForm";

/** Adds an entry. Where the answer to it was lost, the next press first looks for one of that name at that hour. */
export const addOnce = ({ entry, isHouse }: OpenForm, { start }: Span, add: () => Promise<unknown>) =>
  sendOnce<unknown>(KEPT_FORM, [entry, isHouse], {
    send: async () => {
      await add();
      return true;
    },
    arrived: () => {
      const begins = toHouseTime(start).isoNormalized;
      return findEntry((item) => item.title === nameOf(entry) && item.start === begins, 1, entry.date);
    },
  });

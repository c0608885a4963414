import { sendOnce } from "../../../session/actions/sendOnce";
import { findAdded } from "../records/calendarSources";
import { isBlockEntry } from "./bookingEntry";
import { nameOf } from "./bookingRequests";
import type { Span } from "./bookingTimes";
import { KEPT_FORM, type OpenForm } from "./openForm";

/** Adds an entry. Where the answer to it was lost, the next press first looks for it. */
export const addOnce = ({ entry, isHouse }: OpenForm, span: Span, add: () => Promise<unknown>) =>
  sendOnce<unknown>(KEPT_FORM, [entry, isHouse], {
    send: async () => {
      await add();
      return true;
    },
    arrived: () => findAdded({ title: nameOf(entry), ...span, all_day: isBlockEntry(entry) && entry.allDay }),
  });

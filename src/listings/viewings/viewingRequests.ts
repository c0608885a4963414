import { OTHER_TIME } from "../../session/actions/readAgainAfter";
import { HouseRefusal } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { asId, listOf, maybeText, record } from "../../session/requests/replyRecords";
import { holdsAll } from "../../session/requests/sameFields";
import { askListings, listingPath } from "../listingRoutes";
import { buildViewingWindow } from "./viewingTimes";

/** A member's wish to see a home, and what the House made of it. Times are ISO texts. */
const readViewing = record({
  id: asId,
  ref: maybeText,
  status: (value) => asText(value).toLowerCase() || "received",
  /** "in_person", "video" or "representative". */
  viewing_format: (value) => asText(value) || "in_person",
  requested_start_at: maybeText,
  requested_end_at: maybeText,
  proposed_start_at: maybeText,
  proposed_end_at: maybeText,
  /** Who put the other time forward: "house", "agent" or a member's seat. */
  proposed_by_role: maybeText,
  confirmed_start_at: maybeText,
  confirmed_end_at: maybeText,
  location: maybeText,
  house_note: maybeText,
  cancel_reason: maybeText,
  appointment_id: (value, given) => asText(value) || asText(given.calendar_appointment_id) || undefined,
});
export type ViewingRequest = ReturnType<typeof readViewing>;

const readList = listOf(readViewing);

/** The viewings of one listing, the newest first. */
export async function loadListingViewings(base: string, ref: string, signal?: AbortSignal): Promise<ViewingRequest[]> {
  const reply = await askListings(`${base}?ref=${encodeURIComponent(ref)}`, { signal });
  const viewings = readList(Array.isArray(reply) ? reply : asRecord(reply).viewings, {});
  return viewings.filter((viewing) => viewing.id && (!viewing.ref || viewing.ref === ref));
}

/** The formats that a member may ask for; the longest is shown by a shorter name. */
export const VIEWING_FORMATS = [
  { value: "in_person", label: "Private In-Person Viewing" },
  { value: "video", label: "Live Executive Video Walkthrough" },
  { value: "representative", label: "Representative Inspection" },
];

interface ViewingWish {
  day: string;
  slot: string;
  format: string;
  notes: string;
}

/** Asks for a viewing. Asked again for the same time it stays the same request, which takes no other instructions. */
export async function requestViewing(base: string, ref: string, wish: ViewingWish): Promise<ViewingRequest | null> {
  const { start, end } = buildViewingWindow(wish.day, wish.slot);
  const notes = wish.notes.trim();
  const reply = await askListings(`${listingPath(base, ref)}/viewings`, {
    body: {
      requested_start_at: start,
      requested_end_at: end,
      viewing_format: wish.format,
      ...(notes && { notes }),
      idempotency_key: `vw-${ref}-${start}-${wish.format}`,
    },
  });
  const recorded = asRecord(asRecord(reply).viewing);
  const viewing = readViewing(recorded);
  if (notes && recorded.notes !== undefined && !holdsAll({ notes: recorded.notes }, { notes })) {
    throw new Error(
      `The House has this request already (${viewing.id}), without these instructions. Send them in a message, or cancel the request and ask again.`,
    );
  }
  return viewing.id ? viewing : null;
}

export type ViewingUpdate = "confirm-slot" | "propose-slot" | "reschedule" | "cancel";

export const updateViewing = (base: string, id: string, update: ViewingUpdate, body: object) =>
  askListings(`${base}/${encodeURIComponent(id)}/${update}`, { body });

/** Agrees to the time that the member has read. */
export async function confirmSlot(base: string, ref: string, shown: ViewingRequest): Promise<void> {
  const now = (await loadListingViewings(base, ref)).find(({ id }) => id === shown.id);
  if (now?.proposed_start_at !== shown.proposed_start_at) throw new HouseRefusal(OTHER_TIME, 409);
  await updateViewing(base, shown.id, "confirm-slot", {});
}

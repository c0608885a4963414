import { asText } from "../../session/requests/replyFields";
import { asId, listOf, maybeId, maybeText, record } from "../../session/requests/replyRecords";

/** How a member stands towards a listing: what they asked, offered and were answered. */
const readInterest = record({
  ref: asId,
  /** "open", "acknowledged" or "closed". */
  status: (value) => asText(value).toLowerCase(),
  offer_status: (value) => asText(value).toLowerCase() || undefined,
  offer_acknowledged_at: maybeText,
  room_id: maybeId,
  house_reply: maybeText,
});
export type ListingInterest = ReturnType<typeof readInterest>;

const readList = listOf(readInterest);
export const readInterests = (value: unknown): ListingInterest[] => readList(value, {}).filter(({ ref }) => ref);

/** What counts as sent already may have been answered meanwhile; a reply to what has just been sent tells no status. */
export const isAnswered = (status: unknown): boolean => Boolean(status) && status !== "proposed";

const ENDED_OFFERS = ["rejected", "withdrawn", "expired"];
/** The member has an offer for the home that nobody has ended. */
export const hasOffer = ({ offer_status }: ListingInterest): boolean =>
  Boolean(offer_status && !ENDED_OFFERS.includes(offer_status));

import { maybeSent, sendOnce } from "../../session/actions/sendOnce";
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import { askListings, getListingJson, listingPath, listingsBaseForRole } from "../listingRoutes";
import { hasOffer, isAnswered, type ListingInterest, readInterests } from "./listingInterest";

/** How a member stands towards a home, as the House has it now; null for not at all. */
async function readInterest(base: string, ref: string): Promise<ListingInterest | null> {
  // The House's own people have no such list.
  if (base === listingsBaseForRole("staff")) throw maybeSent();
  const mine = readInterests(await getListingJson(`${base}/interests/mine`));
  return mine.find((interest) => interest.ref === ref) ?? null;
}

type Way = "interest" | "offers";

/** Where a request about a home goes, and by what name it is remembered. */
export const requestPath = (base: string, ref: string, way: Way) => `${listingPath(base, ref)}/${way}`;

interface HomeRequest {
  body: object;
  confirms?: (reply: ReplyRecord) => unknown;
  /** Whether the House has such a request, by how the member stands towards the home. */
  isThere: (interest: ListingInterest) => boolean;
}

/**
 * Turns to the House about a home, once, and answers its reply. Where that was lost, how the member stands by now takes
 * its place: the House tells nothing else of what it was sent, so it is read at each press.
 */
export async function askAboutHome(
  base: string,
  ref: string,
  way: Way,
  { body, confirms, isThere }: HomeRequest,
): Promise<ReplyRecord> {
  const path = requestPath(base, ref, way);
  let now: ListingInterest | null | undefined;
  let unread: unknown;
  try {
    now = await readInterest(base, ref);
  } catch (failure) {
    unread = failure;
  }
  return sendOnce<ReplyRecord, ListingInterest | null | undefined>(path, body, {
    before: now,
    send: async () => asRecord(await askListings(path, { body, confirms })),
    arrived: async (before) => {
      if (now === undefined) throw unread;
      if (!now || !isThere(now)) return undefined;
      if (before === undefined || (before && isThere(before))) throw maybeSent();
      return now;
    },
  });
}

/** Tells the House that a member is interested, perhaps with a word about it. */
export const sendInterestNote = (base: string, ref: string, note: string) =>
  askAboutHome(base, ref, "interest", {
    body: note ? { note } : {},
    isThere: ({ offer_status }) => {
      // The home may be in the list for the offer alone.
      if (offer_status) throw maybeSent();
      return true;
    },
  });

export const FINANCING = [
  { value: "cash", label: "Cash Acquisition" },
  { value: "mortgage_preapproved", label: "Pre-Approved Mortgage" },
  { value: "mortgage_required", label: "Mortgage Required" },
  { value: "installment_plan", label: "Installment Plan" },
  { value: "corporate_facility", label: "Corporate / SPV Facility" },
];

interface OfferWords {
  amount: string;
  financing: string;
  deposit: string;
  closing: string;
  conditions: string;
}

/** An amount in fils. The detour by decimals keeps 1.005 from becoming 1.00499…. */
const inFils = (aed: number) => Math.round(Number((aed * 100).toFixed(6)));

/** Makes a formal offer. The House confirms it with the room in which it now stands, or with a sentence. */
export async function submitFormalOffer(base: string, ref: string, offer: OfferWords) {
  const { room_id, note, offer_status } = await askAboutHome(base, ref, "offers", {
    body: {
      price_minor: inFils(Number(offer.amount)),
      currency: "AED",
      financing_type: offer.financing,
      deposit_pct: offer.deposit.trim() ? Number(offer.deposit) : null,
      target_closing_date: offer.closing || null,
      conditions: offer.conditions.trim() || null,
    },
    confirms: (reply) => asId(reply.room_id) || asText(reply.note),
    isThere: hasOffer,
  });
  return { room: asId(room_id), note: asText(note), isAnswered: isAnswered(offer_status) };
}

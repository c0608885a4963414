import { sendOnce } from "../../session/actions/sendOnce";
import { HouseRefusal } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { askListings, getListingJson, listingPath, listingsBaseForRole } from "../listingRoutes";
import { type ListingInterest, readInterests } from "./listingInterest";

/** Finds what the House has of a request whose answer was lost. Its list tells only that there is one, not which. */
export async function interestSince(
  base: string,
  ref: string,
  before: ListingInterest | null,
  isThere: (interest: ListingInterest) => boolean,
): Promise<ListingInterest | undefined> {
  if ((before && isThere(before)) || base === listingsBaseForRole("staff")) {
    throw new Error("Your last request may have reached the House. Ask The Qent how it stands, or send it again.");
  }
  const mine = readInterests(await getListingJson(`${base}/interests/mine`));
  return mine.find((interest) => interest.ref === ref && isThere(interest));
}

/** Tells the House that a member is interested, perhaps with a word about it. `before` is how they stood until now. */
export async function sendInterestNote(
  base: string,
  ref: string,
  note: string,
  before: ListingInterest | null,
): Promise<void> {
  const path = `${listingPath(base, ref)}/interest`;
  await sendOnce<unknown, ListingInterest | null>(path, note, {
    before,
    send: () => askListings(path, { body: note ? { note } : {} }),
    arrived: (known) => interestSince(base, ref, known, () => true),
  });
}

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
export async function submitFormalOffer(base: string, ref: string, offer: OfferWords, before: ListingInterest | null) {
  const path = `${listingPath(base, ref)}/offers`;
  const body = {
    price_minor: inFils(Number(offer.amount)),
    currency: "AED",
    financing_type: offer.financing,
    deposit_pct: offer.deposit.trim() ? Number(offer.deposit) : null,
    target_closing_date: offer.closing || null,
    conditions: offer.conditions.trim() || null,
  };
  return sendOnce(path, body, {
    before,
    send: async () => {
      const { room_id, note } = asRecord(await askListings(path, { body }));
      const receipt = { room: asText(room_id), note: asText(note) };
      if (receipt.room || receipt.note) return receipt;
      throw new HouseRefusal(
        "The House did not confirm this offer. Ask The Qent how it stands before you send it again.",
        200,
      );
    },
    arrived: async (known) => {
      const found = await interestSince(base, ref, known, ({ offer_status }) => Boolean(offer_status));
      return found && { room: found.room_id ?? "", note: "" };
    },
  });
}

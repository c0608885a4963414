import { asRecord, asText } from "../../session/replyFields";
import { askListings, listingPath } from "../listingRoutes";

/** Tells the House that a member is interested, perhaps with a word about it. */
export async function sendInterestNote(base: string, ref: string, note: string): Promise<void> {
  await askListings(`${listingPath(base, ref)}/interest`, { body: note ? { note } : {} });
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
export async function submitFormalOffer(base: string, ref: string, offer: OfferWords) {
  const reply = await askListings(`${listingPath(base, ref)}/offers`, {
    body: {
      price_minor: inFils(Number(offer.amount)),
      currency: "AED",
      financing_type: offer.financing,
      deposit_pct: offer.deposit.trim() ? Number(offer.deposit) : null,
      target_closing_date: offer.closing || null,
      conditions: offer.conditions.trim() || null,
    },
  });
  const { room_id, note } = asRecord(reply);
  const receipt = { room: asText(room_id), note: asText(note) };
  if (receipt.room || receipt.note) return receipt;
  throw new Error("The House did not confirm this offer. Ask The Qent how it stands before you send it again.");
}

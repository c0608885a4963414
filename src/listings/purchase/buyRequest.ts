import { asText } from "../../session/requests/replyFields";
import { asId, asTrue, maybeText, record } from "../../session/requests/replyRecords";
import { maybeReadiness } from "../../vault/kyc/kycRecords";
import { askAboutHome } from "../actions/buyerRequests";
import { hasOffer, isAnswered } from "../actions/listingInterest";

export const BUY_REQUEST_FINANCING_OPTIONS = [
  { value: "cash", label: "Cash" },
  { value: "mortgage_preapproved", label: "Mortgage — pre-approved" },
  { value: "mortgage_required", label: "Mortgage — approval required" },
];
export const BUYER_ENTITIES = [
  { value: "individual", label: "Individual" },
  { value: "corporate", label: "Corporate / SPV" },
];

/** What the buyer has entered; figures as they typed them. */
interface BuyRequestEntry {
  price: string;
  entity: string;
  financing: string;
  deposit: string;
  closing: string;
  conditions: string;
  /** The vault id of a proof of funds. */
  proof: string;
  /** In place of the request that the House already has. */
  replaceLive: boolean;
}

/** Why an entry can't be sent; "" when it can. */
export function buyRequestFault({ price, deposit }: Pick<BuyRequestEntry, "price" | "deposit">): string {
  if (!(Number(price) > 0)) return "Enter a valid purchase price in AED.";
  const share = Number(deposit);
  return share >= 0 && share <= 100 ? "" : "Deposit must be between 0 and 100%.";
}

const readReceipt = record({
  room_id: asId,
  room_status: (value) => asText(value) || "pending_house_acceptance",
  /** The buyer had a room for this home already. */
  existing_room: asTrue,
  kyc_readiness: maybeReadiness,
  offer_status: maybeText,
});
export type BuyRequestReceipt = ReturnType<typeof readReceipt>;

/** What the buyer reads of it; nothing where the House has answered it already. */
export function submittedText({ room_status, offer_status }: BuyRequestReceipt): string | undefined {
  if (isAnswered(offer_status)) return undefined;
  const stands =
    room_status === "pending_house_acceptance" ? "Pending House Acceptance" : room_status.replaceAll("_", " ");
  return `Purchase Request Submitted — ${stands}`;
}

/** Asks the House to buy a home. It answers with the room in which that goes on. */
export async function submitBuyRequest(base: string, ref: string, entry: BuyRequestEntry): Promise<BuyRequestReceipt> {
  const reply = await askAboutHome(base, ref, "offers", {
    body: {
      offer_kind: "buy_request",
      buyer_entity_type: entry.entity,
      price_aed: Number(entry.price),
      financing_type: entry.financing,
      deposit_pct: entry.deposit.trim() ? Number(entry.deposit) : null,
      target_closing_date: entry.closing || null,
      conditions: entry.conditions.trim() || null,
      ...(entry.proof && { proof_of_funds_node_id: entry.proof }),
      ...(entry.replaceLive && { replace_live: true }),
    },
    confirms: (reply) => asId(reply.room_id),
    isThere: (interest) => hasOffer(interest) && Boolean(interest.room_id),
  });
  return readReceipt(reply);
}

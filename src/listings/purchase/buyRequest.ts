import { sendOnce } from "../../session/actions/sendOnce";
import { HouseRefusal } from "../../session/requests/askHouse";
import { asText } from "../../session/requests/replyFields";
import { asTrue, record } from "../../session/requests/replyRecords";
import { maybeReadiness } from "../../vault/kyc/kycRecords";
import { interestSince } from "../actions/buyerRequests";
import type { ListingInterest } from "../actions/listingInterest";
import { askListings, listingPath } from "../listingRoutes";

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
  room_id: asText,
  room_status: (value) => asText(value) || "pending_house_acceptance",
  /** The buyer had a room for this home already. */
  existing_room: asTrue,
  kyc_readiness: maybeReadiness,
});
export type BuyRequestReceipt = ReturnType<typeof readReceipt>;

/**
 * Asks the House to buy a home. It answers with the room in which that goes on. `before` is how the buyer stood towards
 * the home until now.
 */
export function submitBuyRequest(
  base: string,
  ref: string,
  entry: BuyRequestEntry,
  before: ListingInterest | null,
): Promise<BuyRequestReceipt> {
  const path = `${listingPath(base, ref)}/offers`;
  const body = {
    offer_kind: "buy_request",
    buyer_entity_type: entry.entity,
    price_aed: Number(entry.price),
    financing_type: entry.financing,
    deposit_pct: entry.deposit.trim() ? Number(entry.deposit) : null,
    target_closing_date: entry.closing || null,
    conditions: entry.conditions.trim() || null,
    ...(entry.proof && { proof_of_funds_node_id: entry.proof }),
    ...(entry.replaceLive && { replace_live: true }),
  };
  return sendOnce(path, body, {
    before,
    send: async () => {
      const receipt = readReceipt(await askListings(path, { body }));
      if (receipt.room_id) return receipt;
      throw new HouseRefusal(
        "The House did not return a confirmed deal room. Check your Deal Rooms before resubmitting.",
        200,
      );
    },
    arrived: async (known) => {
      const found = await interestSince(base, ref, known, ({ offer_status }) => Boolean(offer_status));
      return found?.room_id ? readReceipt({ room_id: found.room_id }) : undefined;
    },
  });
}

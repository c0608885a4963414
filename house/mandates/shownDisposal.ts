/*
 * Turns a kept sale into what its client reads. shownDisposal builds the whole reply and takes the
 * deed status, the land assessment and the next-step sentence from the helpers here, while
 * disposalStages works out the progress bar from the sale alone. Nothing is written: offers,
 * contract and signature are looked up in the store at each call, so the reply follows their state
 * at that moment. What counts as on sale, paused or under contract is decided by the imported
 * helpers.
 */
import { formatAedAmount } from "../../src/listings/listingFormats";
import { agreedOfferOn, isUnderContract, offersOn, sellersSignature } from "../holdings/saleOffers";
import { assessLand } from "../inventory/assessLand";
import type { Kept } from "../jsonRecords";
import { findSignature } from "../signatures/signatureRequests";
import type { Store } from "../store";
import { type Disposal, hasPapers, isOnSale, isPaused, wantedDeed } from "./disposals";

/**
 * The last resort of nextStepOf, read once no offer, contract or pause has more to say. Being a
 * Record over the status, it stops compiling when a new status has no sentence.
 */
const nextSteps: Record<Disposal["status"], string> = {
  submitted: "The House verifies your title.",
  verified: "The House values your property.",
  figure_issued: "The House prepares your mandate on this figure.",
  mandate_sent: "Once you have signed the mandate, your property goes on the market.",
  listed: "Your property is on the market. The House brings you every offer.",
  delisted: "Your property is off the market.",
  declined: "",
  withdrawn: "",
};

/** What happens next with a sale, as its client reads it. */
export function nextStepOf(store: Store, sale: Kept<Disposal>): string {
  const { status, sold_at, mandate_signed_at } = sale;
  if (sold_at) return "It is sold.";
  // Only the first status asks for papers. A deed that waits for verification falls through to the
  // table's sentence instead.
  if (status === "submitted" && ["reupload_requested", "not_uploaded"].includes(deedStatus(sale))) {
    return `Send the House ${wantedDeed(sale)}.`;
  }
  // The checks run from the furthest point of a sale back to the nearest, and the first that holds
  // gives the sentence. A signed contract must therefore come before the agreed price and the open
  // offers.
  if (isUnderContract(store, sale)) return "The contract is signed. The House prepares the transfer.";
  const agreed = agreedOfferOn(store, sale);
  if (agreed) {
    const signature = sellersSignature(store, sale);
    if (signature === "pending") return "The contract waits for your signature.";
    if (signature === "signed") return "You have signed the contract. The buyer has yet to sign it.";
    return `The price is agreed with a buyer: ${formatAedAmount(agreed.price_aed)}. The contract comes to you for your signature.`;
  }
  // Only offers that the client can act on count. They come before the pause, so a resting sale
  // with one such offer still says that an offer waits.
  const waiting = offersOn(store, sale).filter(({ actionable }) => actionable).length;
  if (waiting > 0) return waiting === 1 ? "An offer waits for your answer." : `${waiting} offers wait for your answer.`;
  if (isPaused(sale)) return "It rests until you resume it.";
  // The status stays mandate_sent after signing, so without this check the table would ask for a
  // signature already given.
  if (status === "mandate_sent" && mandate_signed_at) {
    return "Your mandate is signed. The House puts your property on the market.";
  }
  return nextSteps[status];
}

const stages = [
  ["submitted", "Title verified"],
  ["verified", "House valuation"],
  ["figure_issued", "Mandate prepared"],
  ["mandate_sent", "Mandate signed"],
  ["listed", "Buyer found"],
] as const;

/** How far a sale is. */
export function disposalStages({ status, sold_at, mandate_signed_at }: Disposal) {
  // A status outside the list, such as declined, gives -1: no stage is then completed and none is
  // current.
  const at = stages.findIndex(([each]) => each === status);
  // The number of completed stages, and so also the place of the current one. figure_issued is at
  // 2, so two are completed and the third is current; a signed mandate moves 3 to 4. A sold sale
  // reaches 5, which leaves no stage current.
  const reached = sold_at ? stages.length : status === "delisted" ? 4 : at + (at === 3 && mandate_signed_at ? 1 : 0);
  return stages.map(([key, label], place) => ({ key, label, completed: place < reached, current: place === reached }));
}

function deedStatus(sale: Kept<Disposal>): string {
  // A recorded deed_state outranks everything. Without one, a sale past submitted counts as
  // verified, and a submitted one depends on whether papers or a deed reference are there.
  if (sale.deed_state) return sale.deed_state;
  if (sale.status !== "submitted") return "verified";
  return hasPapers(sale) || sale.title_deed_ref ? "pending_verification" : "not_uploaded";
}

/** What building on a plot would bring; others read it once the plot is listed. */
function landAssessment(sale: Kept<Disposal>): object | undefined {
  const { asset_class, deed_node_id, size_sqft, house_figure_aed, expectation_aed, title_deed_ref } = sale;
  if (asset_class !== "land") return undefined;
  const { community, plot_no, gfa_sqft, far, zoning, height_allowance } = sale;
  const plot = { community, plot_no, gfa_sqft, far, zoning: zoning.replaceAll("_", " "), height_allowance };
  // The House's own figure goes before what the client hopes for, as soon as there is one.
  const price = house_figure_aed ?? expectation_aed;
  // The title deed is named among the papers if a deed file is linked or the deed counts as
  // verified; otherwise the list is empty.
  return assessLand(
    { ...plot, title_deed_no: title_deed_ref, plot_size_sqft: size_sqft, ask_price: price },
    deed_node_id || deedStatus(sale) === "verified" ? [{ category: "title_deed", name: "Title deed" }] : [],
    sale.status === "listed",
  );
}

/** A sale as its client reads it. */
export function shownDisposal(store: Store, sale: Kept<Disposal>) {
  // The account id is taken out here so that it doesn't reach the reply.
  const { account_id: _account, created_at, specs, ...disposal } = sale;
  const { id, status, sold_at, client_paused = false, mandate_sign_request_id } = disposal;
  const mandate = findSignature(store, mandate_sign_request_id);
  const isPending = mandate?.status === "pending";
  const isActive = isOnSale(sale);
  // Order matters: the sale's own fields replace specs of the same name, and the derived fields
  // below replace both. awaiting_signature can be true while signable is false, namely until
  // mlro_cleared is set on the mandate's request.
  return {
    ...specs,
    ...disposal,
    // What is sold is on no market any more.
    status: sold_at ? "delisted" : status,
    title_deed_ref: disposal.title_deed_ref || `PENDING:${id}`,
    created: created_at,
    lifecycle_state: sold_at ? "fulfilled" : isActive ? (client_paused ? "paused" : "active") : "withdrawn",
    client_paused,
    pausable: isActive && !client_paused,
    resumable: isActive && client_paused,
    withdrawable: isActive && !isUnderContract(store, sale),
    deed_verification_status: deedStatus(sale),
    active: isActive,
    land_assessment: landAssessment(sale),
    signable: isActive && isPending && mandate.mlro_cleared,
    awaiting_signature: isActive && isPending,
    next_step: nextStepOf(store, sale),
  };
}

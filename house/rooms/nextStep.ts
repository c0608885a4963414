import { changeHands, giveUpHome } from "../holdings/settledHomes";
import { findListing, homeStandings, standingOf } from "../homes/listings";
import type { Kept } from "../jsonRecords";
import { disposals, isOnSale, sellerOf, tellOwner } from "../mandates/disposals";
import { Refusal } from "../refusal";
import { acceptOffer, agreedOffer, endingOf, isOpen, offers, openOffers, versionsOf } from "../requests/offers";
import { cancelViewingsOf } from "../requests/viewingMoves";
import { findSignature } from "../signatures/signatureRequests";
import { signForClient } from "../signatures/signing";
import { isoNow, type Store } from "../store";
import { tellOfRoom } from "./letters";
import { confirmDeposit, issuePayment } from "./payments";
import { hasConcluded, moveRoom, type Room, type RoomStatus, rooms } from "./rooms";
import { homeIn } from "./shownRoom";
import { acknowledgeTerms, issueTerms, requestContract, signForHouse, voidSignatures } from "./terms";

/** Ends what was agreed in a room that comes to nothing, and what its client offers for the home and still waits. */
export function concludeRoom(store: Store, room: Kept<Room>, status: RoomStatus, note?: string): void {
  const agreed = agreedOffer(store, room);
  for (const offer of [agreed, ...openOffers(store, room, room.ref)]) {
    // Who gives up the home takes back what they offer and still waits.
    const isTakenBack = status === "cancelled" && offer !== agreed && offer?.side !== "house";
    if (offer) offers.change(store, offer.id, { status: isTakenBack ? "withdrawn" : "expired" });
  }
  voidSignatures(store, room);
  const payments = room.payments.map((each) =>
    each.status === "confirmed" ? each : { ...each, status: "cancelled" as const },
  );
  giveUpHome(store, room);
  moveRoom(store, room, status, { payments, note });
  const sale = agreed && sellerOf(store, room.ref);
  if (sale && isOnSale(sale)) {
    tellOwner({ store }, sale, "purchase_ended", { title: "An agreed purchase has come to nothing" });
  }
}

type Step = (store: Store, room: Kept<Room>) => unknown;

const accept: Step = (store, room) => {
  const offer = versionsOf(store, room).findLast(isOpen);
  if (!offer) throw new Refusal(409, "No offer waits for an answer in this room.");
  acceptOffer(store, offer);
};

const sign: Step = (store, room) => {
  const contract = room.terms.at(-1);
  for (const id of [contract?.esign_request, contract?.seller_sign_request_id]) {
    if (id && findSignature(store, id)?.status === "pending") signForClient(store, id);
  }
  if (rooms.require(store, room.id).status === "signing") signForHouse(store, room);
};

const proveDeposit: Step = (store, room) => {
  const submitted = room.payments.map((payment) =>
    ["issued", "rejected"].includes(payment.status)
      ? { ...payment, status: "evidence_submitted" as const, client_submitted_at: isoNow() }
      : payment,
  );
  confirmDeposit(store, rooms.change(store, room.id, { payments: submitted }));
};

/** A home can't be had any more. A room whose last offer had ended goes on saying that, and nothing else. */
export function endPurchase(store: Store, room: Kept<Room>, why: string): void {
  const status_label = endingOf(store, room);
  if (status_label) {
    rooms.change(store, room.id, { status: "declined", status_label, updated: room.updated });
    return;
  }
  concludeRoom(store, room, "declined", why);
  tellOfRoom({ store }, room, "Your purchase has come to nothing", `${homeIn(store, room)}: ${why}.`);
}

/** Whoever is still buying a home that can't be had any more, or was to see it, hears why. */
export function endPurchasesOf(store: Store, ref: string, why: string, buyer?: string): void {
  for (const room of rooms.all(store).filter((each) => each.ref === ref && !hasConcluded(each))) {
    endPurchase(store, room, why);
  }
  cancelViewingsOf(store, ref, why, buyer);
}

/** The home is the buyer's, whoever sold it has no mandate any more, and nobody else buys it. */
export const complete: Step = (store, room) => {
  const sale = sellerOf(store, room.ref);
  if (sale) {
    disposals.change(store, sale.id, { sold_at: isoNow() });
    tellOwner({ store }, sale, "sold", { title: "Your property is sold" });
  }
  if (findListing(store, room.ref)) homeStandings.change(store, standingOf(store, room.ref).id, { status: "sold" });
  changeHands(store, moveRoom(store, room, "completed", { note: "Title transferred" }));
  endPurchasesOf(store, room.ref, "The home is sold to another buyer", room.account_id);
};

/** What usually happens next in a room, also what its client would do. */
const steps: Partial<Record<RoomStatus, Step>> = {
  pending_house_acceptance: accept,
  qualification: issueTerms,
  under_offer: issueTerms,
  terms_issued: (store, room) => acknowledgeTerms(store, room, room.terms.length),
  terms_acknowledged: requestContract,
  signing: sign,
  signed: issuePayment,
  deposit_pending: proveDeposit,
  deposit_confirmed: (store, room) => moveRoom(store, room, "closing", { note: "Transfer prepared" }),
  closing: complete,
  paused: (store, room) => moveRoom(store, room, room.paused_at ?? "under_offer", { note: "Resumed" }),
};

/** Takes a room to a status, or one step further without one. */
export function stepTowards(store: Store, id: string, wanted: string): void {
  for (let taken = 0; taken === 0 || wanted; taken += 1) {
    const room = rooms.require(store, id);
    if (taken > 0 && room.status === wanted) return;
    const step = steps[room.status];
    if (!step) throw new Refusal(409, `Nothing follows on ${room.status.replaceAll("_", " ")}.`);
    step(store, room);
  }
}

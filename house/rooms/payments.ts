/*
 * Carries a room's deposit from the request for payment to the verdict on the receipt. An
 * instruction goes from "issued" to "evidence_submitted" once the buyer shows a receipt, and from
 * there to "confirmed" or "rejected"; a rejected one can be answered again. The instructions lie
 * in the room's `payments`, oldest first, and a change builds a new list and hands it to
 * `rooms.change` or `moveRoom`. Confirming also moves the room on, while refusing leaves its
 * status as it is.
 */
import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { addDays, houseDayAndTime } from "../../src/ui/formats/houseTime";
import type { Seat } from "../accounts";
import type { Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import { agreedOffer, depositOf } from "../requests/offers";
import { givenFigure } from "../requests/offerTerms";
import { isoNow, type Store } from "../store";
import { requireOwnDocument } from "../vault/documents";
import { moveRoom, type PaymentInstruction, type Room, rooms } from "./rooms";

/** The account to which deposits go. */
const escrowAccount = {
  beneficiary_name: "Zorv Qent Client Escrow",
  escrow_holder_kind: "dld_escrow",
  bank_name: "First Dune Bank",
  iban: "AE07 0331 2345 6789 0123 456",
  swift_bic: "FDBKAEAD",
  escrow_account_number: "204-88-1904",
};

/**
 * Swaps by id and keeps the order, on which `withFinance` relies when it takes the last match. An
 * id that isn't in the list changes nothing.
 */
const withPayment = ({ payments }: Room, changed: PaymentInstruction) =>
  payments.map((each) => (each.id === changed.id ? changed : each));

/** Asks the buyer for their deposit; the first instruction takes a signed room on to it. */
export function issuePayment(store: Store, room: Kept<Room>): Kept<Room> {
  const offer = agreedOffer(store, room);
  if (!offer) throw new Refusal(409, "Neither side has accepted an offer in this room yet.");
  const deposit_pct = depositOf(offer);
  // A deposit of zero skips payment: a signed room goes straight to "closing". A room past that
  // point is refused, since this branch has no instruction to add.
  if (deposit_pct === 0) {
    if (room.status !== "signed") throw new Refusal(409, "The two sides have agreed on no deposit.");
    return moveRoom(store, room, "closing", { note: "No deposit was agreed" });
  }
  // Price in AED times whole percent is already the amount in minor units, as the two factors of a
  // hundred cancel out: 2,900,000 at 10 gives 29,000,000, which is AED 290,000.00.
  const payment: PaymentInstruction = {
    id: `${room.id}-P${room.payments.length + 1}`,
    status: "issued",
    amount_minor: Math.round(offer.price_aed * deposit_pct),
    deposit_pct,
    due_date: addDays(houseDayAndTime(new Date()).day, 7),
  };
  const payments = [...room.payments, payment];
  // A room that already waits for its deposit gains one more instruction but keeps its status and
  // label.
  if (room.status !== "signed") return rooms.change(store, room.id, { payments });
  return moveRoom(store, room, "deposit_pending", {
    payments,
    status_label: "Deposit due",
    note: "Payment instruction issued",
  });
}

/** The buyer has paid, and shows the bank's receipt. */
export function takeEvidence(store: Store, seat: Seat, room: Kept<Room>, id: string, given: ReplyRecord): void {
  const payment = room.payments.find((each) => each.id === id);
  if (!payment) throw new Refusal(404, "That payment instruction is no longer there.");
  // "rejected" is let through so that the buyer can send another receipt for the same instruction.
  if (!["issued", "rejected"].includes(payment.status)) {
    throw new Refusal(409, "The House already has a receipt for this payment.");
  }
  const client_transfer_ref = asText(given.client_transfer_ref).trim();
  if (!client_transfer_ref) throw new Refusal(422, "Enter the transfer reference shown on your bank receipt.");
  const paid = givenFigure(given.paid_amount_minor, "the amount");
  if (paid !== null && paid <= 0) throw new Refusal(422, "Enter the amount you transferred, or leave it blank.");
  // Looked up before the room is changed, so a document that isn't the buyer's own leaves the
  // instruction as it was.
  const evidence_node_id = requireOwnDocument(store, seat, asText(given.evidence_node_id)).id;
  const shown = { ...payment, evidence_node_id, client_transfer_ref, client_submitted_at: isoNow() };
  // Clears the reason of an earlier refusal, which no longer applies to the new receipt. The label
  // changes only while the room waits for its deposit.
  rooms.change(store, room.id, {
    payments: withPayment(room, { ...shown, status: "evidence_submitted", rejection_reason: undefined }),
    status_label: room.status === "deposit_pending" ? "Receipt with Finance" : room.status_label,
  });
}

const withFinance = ({ payments }: Room) => {
  const payment = payments.findLast(({ status }) => status === "evidence_submitted");
  if (!payment) throw new Refusal(409, "No receipt waits with Finance.");
  return payment;
};

export function confirmDeposit(store: Store, room: Kept<Room>): void {
  const payment = { ...withFinance(room), status: "confirmed" as const, finance_verified_at: isoNow() };
  moveRoom(store, room, "deposit_confirmed", { payments: withPayment(room, payment), note: "Funds verified" });
}

export function refuseReceipt(store: Store, room: Kept<Room>, reason: string): void {
  // An empty reason falls back to this sentence, so the buyer can read why in either case.
  const rejection_reason = reason || "The bank statement doesn’t show this transfer.";
  const payment = { ...withFinance(room), status: "rejected" as const, rejection_reason };
  rooms.change(store, room.id, { payments: withPayment(room, payment), status_label: "Deposit due" });
}

/** As the buyer reads it. */
export const shownPayment = (room: Kept<Room>, { evidence_node_id: _receipt, ...payment }: PaymentInstruction) => ({
  ...payment,
  ...escrowAccount,
  currency: "AED",
  payment_reference: `${room.id} ${payment.id.slice(room.id.length + 1)}`,
});

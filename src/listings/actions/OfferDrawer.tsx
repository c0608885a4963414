/*
 * Collects a formal offer, checks it and submits it through the request handed in by the parent.
 * The entry starts from a proposed price and is kept under the listing's ref until the offer has
 * gone through. The amount and room are then set aside for the sent view, because the entry itself
 * is cleared.
 */
import { useState } from "react";
import { useKeptEntry } from "../../session/keptText/useKeptEntry";
import { NumberField, SelectField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { exactAmountText } from "../../ui/formats/moneyText";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { formatAedAmount } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import { FINANCING, submitFormalOffer } from "./buyerRequests";
import styles from "./ListingActionCenter.module.css";
import { OpenDealRoom } from "./ListingInterestStatus";
import type { ListingInterest } from "./listingInterest";
import { RequestDrawer } from "./RequestDrawer";
import type { BuyerRequest } from "./useBuyerRequest";
import { useProposedPrice } from "./useProposedPrice";

interface OfferDrawerProps {
  open: boolean;
  base: string;
  listing: ListingRecord;
  /** How the member stands towards the home until now. */
  interest: ListingInterest | null;
  request: BuyerRequest;
  onAnswer: () => void;
}

/** Where a member makes a formal offer. */
export function OfferDrawer({ open, base, listing, interest, request, onAnswer }: OfferDrawerProps) {
  const { ref, price } = listing;
  const { proposed, requireRead } = useProposedPrice(listing, interest, open && !request.isSent);
  // The amount follows the proposed price, while the other fields start from fixed values. Changes
  // by the member are tracked apart from these, in changed.
  const fresh = {
    amount: proposed,
    financing: "cash",
    deposit: "",
    closing: "",
    conditions: "",
  };
  const { entry, changed, field, clear } = useKeptEntry(`listing offer ${ref}`, fresh);
  // An empty room makes the sent view fall back to the room already on the interest, if there is
  // one.
  const [sent, setSent] = useState({ amount: "", room: "" });

  const send = () =>
    request.run(async () => {
      // Written as "not above zero" so that text which is no number is refused too: "abc" gives
      // NaN, and NaN <= 0 would be false and let it pass. An empty amount counts as 0 and is
      // refused.
      if (!(Number(entry.amount) > 0)) throw new Error("Enter a valid offer amount in AED.");
      // Gets undefined while the proposed price stands untouched. It runs before the submission,
      // so an error thrown here keeps the offer from being sent.
      requireRead(changed.amount);
      const { room, note, isAnswered } = await submitFormalOffer(base, ref, entry);
      // Must take the amount from the entry that was submitted, before the fields are reset.
      setSent({ amount: entry.amount, room });
      clear();
      // Gives run no text in this case, though the amount is already set aside and the entry
      // cleared.
      if (isAnswered) return;
      return room ? `Formal offer recorded in Deal Room ${room}` : note || "Formal offer recorded with Zorv Qent.";
    });
  return (
    <RequestDrawer
      open={open}
      caption={`SUBMIT FORMAL OFFER TO ZORV QENT · ASK ${formatAedAmount(price)}`}
      request={request}
      interest={interest}
      onSubmit={send}
      onAnswer={onAnswer}
      // An accepted one binds: what follows is in its deal room.
      another={interest?.offer_status === "accepted" ? undefined : "Make Another Offer"}
      sent={
        <>
          <p className={styles.sent}>{exactAmountText(Number(sent.amount))}</p>
          <OpenDealRoom room={sent.room || interest?.room_id} />
        </>
      }
    >
      <FigureField
        label="Offer Amount (AED)"
        aria-label="Proposed offer amount in AED"
        fils
        price
        proposed={changed.amount === undefined}
        {...field("amount")}
      />
      <SelectField label="Financing structure" options={FINANCING} {...field("financing")} />
      <NumberField
        label="Deposit % (optional)"
        aria-label="Deposit percentage"
        min={0}
        max={100}
        step="any"
        {...field("deposit")}
      />
      <TextField label="Target closing date" type="date" {...field("closing")} />
      <TextField
        label="Offer conditions"
        labelHidden
        wordy
        placeholder="Special conditions, proof-of-funds readiness, or settlement notes…"
        {...field("conditions")}
      />
      <PortalButton small type="submit" disabled={request.busy}>
        {request.busy ? "Submitting Offer…" : "Submit Offer to The Qent"}
      </PortalButton>
      <OpenDealRoom room={interest?.room_id} />
    </RequestDrawer>
  );
}

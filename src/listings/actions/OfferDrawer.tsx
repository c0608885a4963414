import { useState } from "react";
import { useKeptText } from "../../session/keptText/useKeptText";
import { NumberField, SelectField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { useEntry } from "../../ui/fields/useEntry";
import { exactAmountText } from "../../ui/formats/moneyText";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { formatAedAmount } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import { FINANCING, submitFormalOffer } from "./buyerRequests";
import styles from "./ListingActionCenter.module.css";
import { OpenDealRoom } from "./ListingInterestStatus";
import type { ListingInterest } from "./listingInterest";
import { proposedPrice, useFollowedPrice } from "./proposedPrice";
import { RequestDrawer } from "./RequestDrawer";
import type { BuyerRequest } from "./useBuyerRequest";

interface OfferDrawerProps {
  open: boolean;
  base: string;
  listing: ListingRecord;
  /** How the member stands towards the home until now. */
  interest: ListingInterest | null;
  request: BuyerRequest;
}

/** Where a member makes a formal offer. */
export function OfferDrawer({ open, base, listing, interest, request }: OfferDrawerProps) {
  const { ref, price } = listing;
  const proposed = proposedPrice(listing, interest);
  const fresh = { amount: proposed, financing: "cash", deposit: "", closing: "" };
  const { entry, field, change } = useEntry(fresh);
  const [conditions, setConditions] = useKeptText(`listing offer ${ref}`);
  const [room, setRoom] = useState("");
  useFollowedPrice(proposed, request.told.done ? null : entry.amount, (amount) => change({ amount }));

  const send = () =>
    request.run(async () => {
      if (!(Number(entry.amount) > 0)) throw new Error("Enter a valid offer amount in AED.");
      const reply = await submitFormalOffer(base, ref, { ...entry, conditions });
      setConditions("");
      if (!reply.room) return reply.note || "Formal offer recorded with Zorv Qent.";
      setRoom(reply.room);
      return `Formal offer recorded in Deal Room ${reply.room}`;
    });
  return (
    <RequestDrawer
      open={open}
      caption={`SUBMIT FORMAL OFFER TO ZORV QENT · ASK ${formatAedAmount(price)}`}
      request={request}
      onSubmit={send}
      another="Make Another Offer"
      onAnother={() => change(fresh)}
      sent={
        <>
          <p className={styles.sent}>{exactAmountText(Number(entry.amount))}</p>
          <OpenDealRoom room={room || interest?.room_id} />
        </>
      }
    >
      <FigureField label="Offer Amount (AED)" aria-label="Proposed offer amount in AED" fils {...field("amount")} />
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
        value={conditions}
        onChange={(event) => setConditions(event.target.value)}
      />
      <PortalButton small type="submit" disabled={request.busy}>
        {request.busy ? "Submitting Offer…" : "Submit Offer to The Qent"}
      </PortalButton>
      <OpenDealRoom room={interest?.room_id} />
    </RequestDrawer>
  );
}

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
export function OfferDrawer({ open, base, listing: { ref, price }, interest, request }: OfferDrawerProps) {
  const asking = price === undefined ? "" : String(price);
  const fresh = { amount: asking, financing: "cash", deposit: "", closing: "" };
  const { entry, field, change } = useEntry(fresh);
  const [conditions, setConditions] = useKeptText(`listing offer ${ref}`);
  const [room, setRoom] = useState("");
  // The House has changed the price: an amount that came from the old one goes with it.
  const [asked, setAsked] = useState(asking);
  if (asked !== asking) {
    setAsked(asking);
    // What has been sent stays as it was.
    if (!request.told.done) change({ amount: asking });
  }

  const send = () =>
    request.run(async () => {
      if (!(Number(entry.amount) > 0)) throw new Error("Enter a valid offer amount in AED.");
      const reply = await submitFormalOffer(base, ref, { ...entry, conditions }, interest);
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

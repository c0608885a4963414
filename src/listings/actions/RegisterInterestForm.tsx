import { useState } from "react";
import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { BuyerPathsClosedBanner } from "../BuyerPathsClosedBanner";
import { INTEREST_REGISTERED_TEXT } from "../listingTexts";
import { BuyerStatus } from "./BuyerStatus";
import { sendInterestNote } from "./buyerRequests";
import styles from "./ListingActionCenter.module.css";
import { useBuyerRequest } from "./useBuyerRequest";

interface RegisterInterestFormProps {
  base: string;
  refId: string;
  onInterestChange: () => void;
  buyerPathsClosed: boolean;
  onBuyerPathsClosed: () => void;
}

/** The shortest way to the House: one press, with a note or without. */
export function RegisterInterestForm(props: RegisterInterestFormProps) {
  const { base, refId, onInterestChange, buyerPathsClosed, onBuyerPathsClosed } = props;
  const [note, setNote] = useState("");
  const [done, setDone] = useState(false);
  const request = useBuyerRequest({
    closed: buyerPathsClosed,
    onClosed: onBuyerPathsClosed,
    onAccepted: onInterestChange,
    failed: "Could not register interest:",
  });
  if (buyerPathsClosed) return <BuyerPathsClosedBanner />;
  if (done) {
    return (
      <p role="status" className={styles.registered}>
        {INTEREST_REGISTERED_TEXT}
      </p>
    );
  }
  const send = () =>
    request.run(async () => {
      await sendInterestNote(base, refId, note.trim());
      setDone(true);
      return INTEREST_REGISTERED_TEXT;
    });
  return (
    <form
      className={styles.register}
      onSubmit={(event) => {
        event.preventDefault();
        send();
      }}
    >
      <TextField
        label="Note for Zorv Qent"
        labelHidden
        maxLength={1000}
        wordy
        placeholder="Optional note for Zorv Qent (buyer profile, timing…)"
        value={note}
        onChange={(event) => setNote(event.target.value)}
      />
      <PortalButton small type="submit" disabled={request.busy}>
        {request.busy ? "Sending…" : "Register interest"}
      </PortalButton>
      <BuyerStatus request={request} />
    </form>
  );
}

/*
 * Offers a single form for registering interest and swaps it for the outcome. Closed buyer paths
 * come first and show the banner, then a finished request shows its text, and otherwise the form
 * stands. All hooks run before the first of these returns, which React needs to keep their order
 * the same on each render.
 */
import { forgetSending } from "../../session/actions/sendOnce";
import { useKeptText } from "../../session/keptText/useKeptText";
import { TextField } from "../../ui/fields/Field";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { BuyerPathsClosedBanner } from "../BuyerPathsClosedBanner";
import { INTEREST_REGISTERED_TEXT } from "../listingTexts";
import { BuyerStatus } from "./BuyerStatus";
import { requestPath, sendInterestNote } from "./buyerRequests";
import styles from "./ListingActionCenter.module.css";
import type { ListingInterest } from "./listingInterest";
import { useBuyerRequest } from "./useBuyerRequest";

interface RegisterInterestFormProps {
  base: string;
  refId: string;
  interest: ListingInterest | null;
  onInterestChange: () => Promise<void>;
  buyerPathsClosed: boolean;
  onBuyerPathsClosed: () => void;
}

/** The shortest way to the House: one press, with a note or without. */
export function RegisterInterestForm(props: RegisterInterestFormProps) {
  const { base, refId, interest, onInterestChange, buyerPathsClosed, onBuyerPathsClosed } = props;
  const path = requestPath(base, refId, "interest");
  const [note, setNote, clearNote] = useKeptText(`${path} note`);
  const request = useBuyerRequest({
    closed: buyerPathsClosed,
    onClosed: onBuyerPathsClosed,
    onAccepted: onInterestChange,
    standing: interest?.status,
    failed: "Could not register interest:",
  });
  // The banner and the confirmation share this ref, as only one of them is ever drawn. The key
  // changes when either takes the form's place, which is when focus could be lost.
  const answer = useFocusKept<HTMLParagraphElement>(`${buyerPathsClosed} ${request.told.done}`);
  if (buyerPathsClosed) return <BuyerPathsClosedBanner ref={answer} />;
  if (request.told.done) {
    return (
      <p ref={answer} role="status" tabIndex={-1} className={styles.registered}>
        {request.told.done}
      </p>
    );
  }
  const send = () =>
    request.run(async () => {
      // The note is optional, so a blank one goes out as an empty string with no standard text in
      // its place.
      await sendInterestNote(base, refId, note.trim());
      // Reached only after a successful sending, so a failure leaves the note in the field.
      clearNote();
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
        onChange={({ target }) => {
          setNote(target.value);
          // Uses the request path, not the draft's key with its suffix.
          if (!target.value) forgetSending(path);
        }}
      />
      <PortalButton small type="submit" disabled={request.busy}>
        {request.busy ? "Sending…" : "Register interest"}
      </PortalButton>
      <BuyerStatus request={request} />
    </form>
  );
}

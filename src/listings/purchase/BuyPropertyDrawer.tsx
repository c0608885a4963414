/*
 * Shows a form for a purchase request and, once the House has taken it, a receipt in its place.
 * What the buyer enters is kept per home, checked on the page, then posted; the receipt goes into
 * `sent`, which switches the view. Sending and uploading the proof of funds are two separate
 * actions: starting one clears the words of the other, and the submit button waits for both. Two
 * refusals change the form itself, one by offering to replace a live offer and one by showing that
 * buying is closed.
 */
import { useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import { useKeptEntry } from "../../session/keptText/useKeptEntry";
import { useLoaded } from "../../session/loading/useLoaded";
import { HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { CheckField, NumberField, SelectField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { FileBox } from "../../ui/fields/FileBox";
import { whenReadable } from "../../ui/fields/isReadable";
import { useAnswerInSight } from "../../ui/focus/useAnswerInSight";
import { useIntoView } from "../../ui/focus/useIntoView";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { KYC_ACCEPT_TYPES } from "../../vault/kyc/kycRecords";
import { fetchKycDocuments } from "../../vault/kyc/kycRequests";
import { fileInVault } from "../../vault/upload/sendToVault";
import type { ListingInterest } from "../actions/listingInterest";
import { useProposedPrice } from "../actions/useProposedPrice";
import { BuyerPathsClosedBanner } from "../BuyerPathsClosedBanner";
import { isBuyerPathsClosedError } from "../buyerPaths";
import { formatAedAmount } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import styles from "./BuyPropertyDrawer.module.css";
import { BuyRequestReceiptView } from "./BuyRequestReceiptView";
import {
  BUY_REQUEST_FINANCING_OPTIONS,
  BUYER_ENTITIES,
  type BuyRequestReceipt,
  buyRequestFault,
  submitBuyRequest,
  submittedText,
} from "./buyRequest";
import { KycReadinessLine } from "./KycReadinessLine";

interface BuyPropertyDrawerProps {
  /**
   * The start of the listing routes: "/client/zorv-listings" and the home ZQ-1 make a POST to
   * /client/zorv-listings/ZQ-1/offers.
   */
  base: string;
  role: string;
  listing: ListingRecord;
  /** How the member stands towards the home until now. */
  interest: ListingInterest | null;
  onClose: () => void;
  /** The House has taken it, or may have: reads how the member stands towards the home by now. */
  onSubmitted: () => Promise<void>;
  /**
   * Called besides the banner that the form shows itself, so that the parent learns of the closure
   * too.
   */
  onPathsClosed: () => void;
}

/** Asks the House to buy a home: a request that it accepts or not, and no purchase yet. */
export function BuyPropertyDrawer(props: BuyPropertyDrawerProps) {
  const form = useIntoView<HTMLFormElement>(true);
  const { base, role, listing, interest, onClose, onSubmitted, onPathsClosed } = props;
  const { ref, price } = listing;
  // The proposal follows `interest`, which may change while the form is open: the asking price at
  // first, blank once an offer is accepted.
  const { proposed, requireRead } = useProposedPrice(listing, interest);
  // The home's reference is part of the key, so an entry for one home doesn't turn up in the form
  // of another. `entry` holds every field with its default, while `changed` tells what the buyer
  // has altered: an undefined `changed.price` means that the proposal still stands.
  const { entry, changed, field, change, clear } = useKeptEntry(`purchase request ${ref}`, {
    price: proposed,
    entity: "individual",
    financing: "cash",
    deposit: "10",
    closing: "",
    conditions: "",
    proof: "",
    proofName: "",
  });
  // Set by a 409 and not taken back while the form is mounted, so the box stays there through
  // later attempts.
  const [mayReplace, setMayReplace] = useState(false);
  /** Agreed to for this offer alone. */
  const [replaceLive, setReplaceLive] = useState(false);
  const [closed, setClosed] = useState(false);
  // The price is held here next to the receipt because a successful request clears the kept entry,
  // and the receipt still has to name the sum.
  const [sent, setSent] = useState<{ price: string; receipt: BuyRequestReceipt } | null>(null);
  const receiptView = useAnswerInSight<HTMLElement>(sent);
  // Tied to the offer's status, so that "submitted" doesn't outlast a change: when the offer turns
  // out countered, told.done is gone and the receipt shows the interest instead.
  const request = useAction(interest?.offer_status);
  const upload = useAction();
  // Loaded apart from the request, so a failed read leaves the form usable. It is read again when
  // the KYC documents change.
  const kyc = useLoaded(`kyc ${role}`, (signal) => fetchKycDocuments(role, signal), {
    events: ["zq:kyc-changed"],
  });

  const submit = () => {
    upload.clear();
    request.run(async () => {
      // Checked before readAgainAfter, so a fault such as a deposit of 100.5 neither reaches the
      // House nor makes the parent read the member's standing again.
      const fault = buyRequestFault(entry);
      if (fault) throw new Error(fault);
      // Given the altered price and not `entry.price`, which would also hold a proposal that the
      // buyer never touched.
      requireRead(changed.price);
      try {
        return await readAgainAfter(async () => {
          const receipt = await submitBuyRequest(base, ref, { ...entry, replaceLive });
          // Set before onSubmitted has finished, so the receipt is on screen while the request is
          // still busy. That is why the receipt's words are taken from submittedText until
          // told.done is there.
          setSent({ price: entry.price, receipt });
          clear();
          return submittedText(receipt);
        }, onSubmitted);
      } catch (failure) {
        // A failure that isn't a refusal by the House, such as a lost connection, has no status,
        // so it can't bring up the box for replacing an offer.
        const status = failure instanceof HouseRefusal ? failure.status : undefined;
        if (isBuyerPathsClosedError(status, failureText(failure, ""))) {
          setClosed(true);
          onPathsClosed();
        } else if (status === 409) setMayReplace(true);
        // Thrown on so that the action ends as failed and has an error to show; swallowed here, it
        // would pass for a success without words.
        throw failure;
      }
    }, "The request could not be sent.");
  };

  // The file goes to the vault as soon as it is chosen, not with the request, which carries the id
  // that the vault gave it. An empty choice arrives as undefined and leaves an earlier proof in
  // place.
  const fileProof = (file: File | undefined) => {
    if (!file) return;
    request.clear();
    upload.run(async () => {
      const filed = await fileInVault(file);
      change({ proof: filed.id, proofName: filed.name });
    }, `${file.name} could not be uploaded.`);
  };

  // Stands below all the hooks, since React needs them called in the same order on every render.
  // `sent` is never set back, so the form doesn't return while this drawer stays mounted.
  if (sent) {
    return (
      <BuyRequestReceiptView
        ref={receiptView}
        refId={ref}
        {...sent}
        told={request.busy ? submittedText(sent.receipt) : request.told.done}
        interest={interest}
        onClose={onClose}
      />
    );
  }
  // noValidate turns off the browser's own checks, which would stop a deposit of 100.5 or the like
  // before the form could answer in its own words. Below the fields, an error of the request goes
  // before the words of the upload.
  return (
    <form
      ref={form}
      tabIndex={-1}
      className={styles.drawer}
      data-testid="drawer-buy-property"
      noValidate
      onSubmit={whenReadable(submit)}
    >
      <header className={styles.head}>
        <h3 className={styles.caption}>BUY PROPERTY · PURCHASE REQUEST · ASK {formatAedAmount(price)}</h3>
        <WordButton quiet onClick={onClose}>
          Close
        </WordButton>
      </header>
      <p className={styles.note}>
        Send Zorv Qent a structured request to buy this property. The House reviews it and, once accepted, a contract is
        issued for e-signature. Submitting does not commit you to a purchase.
      </p>
      <KycReadinessLine kyc={kyc} />
      <div className={styles.fields}>
        <FigureField
          label="Agreed purchase price (AED)"
          aria-label="Purchase price in AED"
          fils
          price
          proposed={changed.price === undefined}
          {...field("price")}
        />
        <SelectField label="Buying as" aria-label="Buyer entity type" options={BUYER_ENTITIES} {...field("entity")} />
        <SelectField
          label="Financing"
          aria-label="Financing type"
          options={BUY_REQUEST_FINANCING_OPTIONS}
          {...field("financing")}
        />
        {/* The form has a sentence of its own for its limits. */}
        <NumberField label="Deposit %" aria-label="Deposit percentage" step="any" {...field("deposit")} />
        <TextField label="Target closing date" type="date" {...field("closing")} />
      </div>
      <TextField
        label="Conditions and notes"
        labelHidden
        placeholder="Conditions, settlement notes or questions for the House…"
        {...field("conditions")}
      />
      <FileBox
        label="Proof of funds (optional):"
        accept={KYC_ACCEPT_TYPES}
        disabled={upload.busy}
        onFiles={([file]) => fileProof(file)}
      >
        {upload.busy ? "Uploading…" : entry.proofName ? `✓ ${entry.proofName}` : undefined}
      </FileBox>
      {mayReplace ? (
        <CheckField
          label="Replace my live offer on this property with this request"
          checked={replaceLive}
          onChange={({ target }) => setReplaceLive(target.checked)}
        />
      ) : null}
      {closed ? <BuyerPathsClosedBanner /> : <Outcome told={request.told.error ? request.told : upload.told} />}
      <PortalButton primary type="submit" disabled={request.busy || upload.busy} data-testid="buy-request-submit">
        {request.busy ? "Submitting Request…" : "Submit Purchase Request"}
      </PortalButton>
    </form>
  );
}

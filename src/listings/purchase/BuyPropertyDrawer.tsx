import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { useKeptText } from "../../session/keptText/useKeptText";
import { useLoaded } from "../../session/loading/useLoaded";
import { HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { CheckField, NumberField, SelectField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { FileBox } from "../../ui/fields/FileBox";
import { whenReadable } from "../../ui/fields/isReadable";
import { useEntry } from "../../ui/fields/useEntry";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { useIntoView } from "../../ui/focus/useIntoView";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { KYC_ACCEPT_TYPES } from "../../vault/kyc/kycRecords";
import { fetchKycDocuments } from "../../vault/kyc/kycRequests";
import { fileInVault } from "../../vault/upload/sendToVault";
import type { ListingInterest } from "../actions/listingInterest";
import { proposedPrice, useFollowedPrice } from "../actions/proposedPrice";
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
} from "./buyRequest";
import { KycReadinessLine } from "./KycReadinessLine";

interface BuyPropertyDrawerProps {
  base: string;
  role: string;
  listing: ListingRecord;
  /** How the member stands towards the home until now. */
  interest: ListingInterest | null;
  onClose: () => void;
  onSubmitted: (receipt: BuyRequestReceipt) => void;
  onPathsClosed: () => void;
}

/** Asks the House to buy a home: a request that it accepts or not, and no purchase yet. */
export function BuyPropertyDrawer(props: BuyPropertyDrawerProps) {
  const form = useIntoView<HTMLFormElement>(true);
  const { base, role, listing, interest, onClose, onSubmitted, onPathsClosed } = props;
  const { ref, price } = listing;
  const proposed = proposedPrice(listing, interest);
  const { entry, field, change } = useEntry({
    price: proposed,
    entity: "individual",
    financing: "cash",
    deposit: "10",
    closing: "",
    proof: "",
    replaceLive: false,
  });
  const [conditions, setConditions] = useKeptText(`purchase request ${ref}`);
  const [proofName, setProofName] = useState("");
  const [mayReplace, setMayReplace] = useState(false);
  const [closed, setClosed] = useState(false);
  const [receipt, setReceipt] = useState<BuyRequestReceipt | null>(null);
  const receiptView = useFocusKept<HTMLElement>(receipt);
  useFollowedPrice(proposed, receipt ? null : entry.price, (now) => change({ price: now }));
  const request = useAction();
  const upload = useAction();
  const kyc = useLoaded(`kyc ${role}`, (signal) => fetchKycDocuments(role, signal), {
    events: ["zq:kyc-changed"],
  });

  const submit = () => {
    upload.clear();
    request.run(async () => {
      const fault = buyRequestFault(entry);
      if (fault) throw new Error(fault);
      try {
        const answered = await submitBuyRequest(base, ref, { ...entry, conditions });
        setReceipt(answered);
        setConditions("");
        onSubmitted(answered);
      } catch (failure) {
        const status = failure instanceof HouseRefusal ? failure.status : undefined;
        if (isBuyerPathsClosedError(status, failureText(failure, ""))) {
          setClosed(true);
          onPathsClosed();
        } else if (status === 409) setMayReplace(true);
        throw failure;
      }
    }, "The request could not be sent.");
  };

  const fileProof = (file: File | undefined) => {
    if (!file) return;
    request.clear();
    upload.run(async () => {
      const filed = await fileInVault(file);
      change({ proof: filed.id });
      setProofName(filed.name);
    }, `${file.name} could not be uploaded.`);
  };

  if (receipt) {
    const price = Number(entry.price);
    return <BuyRequestReceiptView ref={receiptView} refId={ref} price={price} receipt={receipt} onClose={onClose} />;
  }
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
        <FigureField label="Agreed purchase price (AED)" aria-label="Purchase price in AED" fils {...field("price")} />
        <SelectField label="Buying as" aria-label="Buyer entity type" options={BUYER_ENTITIES} {...field("entity")} />
        <SelectField
          label="Financing"
          aria-label="Financing type"
          options={BUY_REQUEST_FINANCING_OPTIONS}
          {...field("financing")}
        />
        <NumberField
          label="Deposit %"
          aria-label="Deposit percentage"
          min={0}
          max={100}
          step="any"
          {...field("deposit")}
        />
        <TextField label="Target closing date" type="date" {...field("closing")} />
      </div>
      <TextField
        label="Conditions and notes"
        labelHidden
        placeholder="Conditions, settlement notes or questions for the House…"
        value={conditions}
        onChange={(event) => setConditions(event.target.value)}
      />
      <FileBox
        label="Proof of funds (optional):"
        accept={KYC_ACCEPT_TYPES}
        disabled={upload.busy}
        onFiles={([file]) => fileProof(file)}
      >
        {upload.busy ? "Uploading…" : proofName ? `✓ ${proofName}` : undefined}
      </FileBox>
      {mayReplace ? (
        <CheckField label="Replace my live offer on this property with this request" {...field("replaceLive")} />
      ) : null}
      {closed ? <BuyerPathsClosedBanner /> : <ErrorStrip>{request.told.error || upload.told.error}</ErrorStrip>}
      <PortalButton primary type="submit" disabled={request.busy || upload.busy} data-testid="buy-request-submit">
        {request.busy ? "Submitting Request…" : "Submit Purchase Request"}
      </PortalButton>
    </form>
  );
}

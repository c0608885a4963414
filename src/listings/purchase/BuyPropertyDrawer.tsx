import { useState } from "react";
import { HouseRefusal } from "../../session/askHouse";
import { failureText } from "../../session/replyFailure";
import { useKeptText } from "../../session/useKeptText";
import { useLoaded } from "../../session/useLoaded";
import { ErrorStrip } from "../../ui/ErrorStrip";
import { CheckField, NumberField, SelectField, TextField } from "../../ui/Field";
import { FileBox } from "../../ui/FileBox";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { useIntoView } from "../../ui/focus/useIntoView";
import { isReadable } from "../../ui/isReadable";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/useSingleAction";
import { KYC_ACCEPT_TYPES } from "../../vault/kyc/kycRecords";
import { fetchKycDocuments } from "../../vault/kyc/kycRequests";
import { fileInVault } from "../../vault/upload/sendToVault";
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
  onClose: () => void;
  onSubmitted: (receipt: BuyRequestReceipt) => void;
  onPathsClosed: () => void;
}

/** Asks the House to buy a home: a request that it accepts or not, and no purchase yet. */
export function BuyPropertyDrawer(props: BuyPropertyDrawerProps) {
  const form = useIntoView<HTMLFormElement>(true);
  const { base, role, listing, onClose, onSubmitted, onPathsClosed } = props;
  const { ref, price } = listing;
  const [entry, setEntry] = useState({
    price: price ? String(price) : "",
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
  const [error, setError] = useState("");
  const [closed, setClosed] = useState(false);
  const [receipt, setReceipt] = useState<BuyRequestReceipt | null>(null);
  const receiptView = useFocusKept<HTMLElement>(receipt);
  const [send, sending] = useSingleAction();
  const [upload, uploading] = useSingleAction();
  const kyc = useLoaded(`kyc ${role}`, (signal) => fetchKycDocuments(role, signal), {
    events: ["zq:kyc-changed"],
  });
  const change = (changed: Partial<typeof entry>) => setEntry((now) => ({ ...now, ...changed }));

  const submit = () =>
    void send(async () => {
      const fault = buyRequestFault(entry);
      setError(fault);
      if (fault) return;
      try {
        const answered = await submitBuyRequest(base, ref, { ...entry, conditions });
        setReceipt(answered);
        setConditions("");
        onSubmitted(answered);
      } catch (failure) {
        const status = failure instanceof HouseRefusal ? failure.status : undefined;
        const text = failureText(failure, "The request could not be sent.");
        if (isBuyerPathsClosedError(status, text)) {
          setClosed(true);
          onPathsClosed();
          return;
        }
        if (status === 409) setMayReplace(true);
        setError(text);
      }
    });

  const fileProof = (file: File | undefined) =>
    void upload(async () => {
      if (!file) return;
      setError("");
      try {
        const filed = await fileInVault(file);
        change({ proof: filed.id });
        setProofName(filed.name);
      } catch (failure) {
        setError(failureText(failure, `${file.name} could not be uploaded.`));
      }
    });

  if (receipt) {
    const price = Number(entry.price);
    return <BuyRequestReceiptView ref={receiptView} refId={ref} price={price} receipt={receipt} onClose={onClose} />;
  }
  return (
    <form
      ref={form}
      className={styles.drawer}
      data-testid="drawer-buy-property"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        if (isReadable(event.currentTarget)) submit();
      }}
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
        <NumberField
          label="Agreed purchase price (AED)"
          aria-label="Purchase price in AED"
          min={0}
          step="any"
          value={entry.price}
          onChange={(event) => change({ price: event.target.value })}
        />
        <SelectField
          label="Buying as"
          aria-label="Buyer entity type"
          options={BUYER_ENTITIES}
          value={entry.entity}
          onChange={(event) => change({ entity: event.target.value })}
        />
        <SelectField
          label="Financing"
          aria-label="Financing type"
          options={BUY_REQUEST_FINANCING_OPTIONS}
          value={entry.financing}
          onChange={(event) => change({ financing: event.target.value })}
        />
        <NumberField
          label="Deposit %"
          aria-label="Deposit percentage"
          min={0}
          max={100}
          step="any"
          value={entry.deposit}
          onChange={(event) => change({ deposit: event.target.value })}
        />
        <TextField
          label="Target closing date"
          type="date"
          value={entry.closing}
          onChange={(event) => change({ closing: event.target.value })}
        />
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
        disabled={uploading}
        onFiles={([file]) => fileProof(file)}
      >
        {uploading ? "Uploading…" : proofName ? `✓ ${proofName}` : undefined}
      </FileBox>
      {mayReplace ? (
        <CheckField
          label="Replace my live offer on this property with this request"
          checked={entry.replaceLive}
          onChange={(event) => change({ replaceLive: event.target.checked })}
        />
      ) : null}
      {closed ? <BuyerPathsClosedBanner /> : <ErrorStrip>{error}</ErrorStrip>}
      <PortalButton primary type="submit" disabled={sending || uploading} data-testid="buy-request-submit">
        {sending ? "Submitting Request…" : "Submit Purchase Request"}
      </PortalButton>
    </form>
  );
}

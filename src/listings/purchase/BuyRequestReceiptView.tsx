import type { Ref } from "react";
import { exactAmountText } from "../../ui/formats/moneyText";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { kycReadinessLines } from "../../vault/kyc/kycRecords";
import { openDealRoom } from "../../workspace/openRequests";
import { terminalHasView } from "../../workspace/panels/pageViews";
import styles from "./BuyPropertyDrawer.module.css";
import type { BuyRequestReceipt } from "./buyRequest";

interface BuyRequestReceiptViewProps {
  ref: Ref<HTMLElement>;
  refId: string;
  /** What the buyer offers. */
  price: number;
  receipt: BuyRequestReceipt;
  onClose: () => void;
}

/** What the House has, and what comes next. */
export function BuyRequestReceiptView({ ref, refId, price, receipt, onClose }: BuyRequestReceiptViewProps) {
  const { room_id: room, room_status: status, existing_room, kyc_readiness: readiness } = receipt;
  const stands = status === "pending_house_acceptance" ? "Pending House Acceptance" : status.replaceAll("_", " ");
  return (
    <section
      ref={ref}
      tabIndex={-1}
      className={styles.drawer}
      data-testid="drawer-buy-property"
      aria-label="Purchase request"
    >
      <h3 className={styles.caption}>PURCHASE REQUEST · {refId}</h3>
      <p role="status" className={styles.submitted} data-testid="buy-request-confirmation">
        Purchase Request Submitted — {stands}
      </p>
      <p className={styles.note}>
        Zorv Qent has your request for {exactAmountText(price)}. This is not a completed purchase: the House reviews and
        accepts the request, then issues the contract for e-signature, then escrow instructions for your deposit. Track
        every stage in your Deal Room (reference {room}).
        {existing_room ? " Your request was added to your existing Deal Room for this property." : ""}
      </p>
      {readiness && !readiness.ready ? (
        <p className={styles.kyc} data-state="lacking">
          Action needed before contract signing: {kycReadinessLines(readiness).join(" · ") || "KYC documents"}.
        </p>
      ) : null}
      <div className={styles.head}>
        {terminalHasView("deals") ? (
          <PortalButton primary small data-testid="open-deal-room-btn" onClick={() => openDealRoom(room)}>
            Open Deal Room →
          </PortalButton>
        ) : null}
        <WordButton onClick={onClose}>Close</WordButton>
      </div>
    </section>
  );
}

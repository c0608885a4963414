/*
 * Shows what became of a purchase request, with two faces that depend on `told`. With it, the
 * buyer reads the confirmation, the sum, the room and any KYC papers still lacking; without it,
 * the current state of the interest takes their place. It holds no state, so a change in the
 * parent's props is enough to switch from one to the other.
 */
import type { Ref } from "react";
import { exactAmountText } from "../../ui/formats/moneyText";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { kycReadinessLines } from "../../vault/kyc/kycRecords";
import { openDealRoom } from "../../workspace/openRequests";
import { terminalHasView } from "../../workspace/panels/pageViews";
import { ListingInterestStatus } from "../actions/ListingInterestStatus";
import type { ListingInterest } from "../actions/listingInterest";
import styles from "./BuyPropertyDrawer.module.css";
import type { BuyRequestReceipt } from "./buyRequest";

interface BuyRequestReceiptViewProps {
  /**
   * Goes on the section, whose tabIndex of -1 lets a script focus it while the Tab key passes it
   * by.
   */
  ref: Ref<HTMLElement>;
  /**
   * The home's reference, under another name because `ref` is the React ref here.
   */
  refId: string;
  /** What the buyer offers. */
  price: string;
  receipt: BuyRequestReceipt;
  /** That it was submitted; none once something has become of it, and `interest` tells what. */
  told: string | undefined;
  interest: ListingInterest | null;
  onClose: () => void;
}

/** What the House has, and what comes next. */
export function BuyRequestReceiptView(props: BuyRequestReceiptViewProps) {
  const { ref, refId, price, receipt, told, interest, onClose } = props;
  // The room may be text or a number, "DR-1" or 8, and is shown and opened just as it came.
  const { room_id: room, existing_room, kyc_readiness: readiness } = receipt;
  // The price has to be plain digits for Number: "2000000" reads as AED 2,000,000, while
  // "2,000,000" would give NaN. The KYC paragraph needs a readiness that came with the receipt and
  // isn't ready, and says "KYC documents" when no line can be made of it. The button to the Deal
  // Room goes away together with `told`, or where the terminal has no deals view.
  return (
    <section
      ref={ref}
      tabIndex={-1}
      className={styles.drawer}
      data-testid="drawer-buy-property"
      aria-label="Purchase request"
    >
      <h3 className={styles.caption}>PURCHASE REQUEST · {refId}</h3>
      {told ? (
        <>
          <p role="status" className={styles.submitted} data-testid="buy-request-confirmation">
            {told}
          </p>
          <p className={styles.note}>
            Zorv Qent has your request for {exactAmountText(Number(price))}. This is not a completed purchase: the House
            reviews and accepts the request, then issues the contract for e-signature, then escrow instructions for your
            deposit. Track every stage in your Deal Room (reference {room}).
            {existing_room ? " Your request was added to your existing Deal Room for this property." : ""}
          </p>
          {readiness && !readiness.ready ? (
            <p className={styles.kyc} data-state="lacking">
              Action needed before contract signing: {kycReadinessLines(readiness).join(" · ") || "KYC documents"}.
            </p>
          ) : null}
        </>
      ) : (
        <ListingInterestStatus interest={interest} />
      )}
      <div className={styles.head}>
        {told && terminalHasView("deals") ? (
          <PortalButton primary small data-testid="open-deal-room-btn" onClick={() => openDealRoom(room)}>
            Open Deal Room →
          </PortalButton>
        ) : null}
        <WordButton onClick={onClose}>Close</WordButton>
      </div>
    </section>
  );
}

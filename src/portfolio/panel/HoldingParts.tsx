/*
 * Renders the status of a sale and the buttons for what the client can do with it: sign the
 * mandate or withdraw. What is offered follows from the flags on the sale's record, while the acts
 * passed in do the work and report whether a withdrawal is running. A withdrawal is first
 * confirmed in a question below the buttons.
 */
import { useState } from "react";
import { DISPOSAL_STATUS_TONES } from "../../mandates/records/mandateRecords";
import { mandateLabel, withdrawalQuestion } from "../../mandates/requirements/mandateRows";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import type { ClientDisposalRecord } from "./holdingRows";
import styles from "./panel.module.css";
import type { PortfolioActs } from "./portfolioActs";

/** How a sale stands. */
export const DisposalChip = ({ sale: { status } }: { sale: ClientDisposalRecord }) => (
  <StatusChip plain tone={DISPOSAL_STATUS_TONES[status] ?? "dim"}>
    {status.replaceAll("_", " ").toUpperCase()}
  </StatusChip>
);

interface DisposalWaysProps {
  sale: ClientDisposalRecord;
  acts: PortfolioActs;
  /** The sale itself is on screen, so that its own mandate opens. */
  isOpened?: boolean;
  /** Only what can be pressed. */
  isShort?: boolean;
}

/** What the client can do for a sale now. */
export function DisposalWays({ sale, acts, isOpened = false, isShort = false }: DisposalWaysProps) {
  // sign may be absent, and then no sign button is shown. busy comes from the shared acts, so one
  // running withdrawal disables the button of every sale.
  const { sign, withdrawDisposal, busy } = acts;
  const { id, signable, awaiting_signature, withdrawable, mandate_sign_request_id } = sale;
  // Each place that shows these buttons has its own question, so asking in one doesn't open it in
  // another.
  const [isAsking, setAsking] = useState(false);
  // An empty request id is passed on as undefined. The question also depends on withdrawable, so
  // it goes away if the sale can no longer be withdrawn while it is open.
  return (
    <>
      {signable && sign ? (
        <PortalButton primary small onClick={() => sign(isOpened ? mandate_sign_request_id || undefined : undefined)}>
          Sign the mandate
        </PortalButton>
      ) : null}
      {awaiting_signature && !signable && !isShort ? <span className={styles.note}>With House compliance</span> : null}
      {withdrawable ? (
        <PortalButton small danger disabled={busy} onClick={() => setAsking(true)}>
          Withdraw
        </PortalButton>
      ) : null}
      {withdrawable && isAsking ? (
        <div className={styles.question}>
          <ConfirmBox
            danger
            confirmLabel="Confirm"
            onCancel={() => setAsking(false)}
            onConfirm={() => {
              // Closed before the call, which returns nothing to wait for; how it went arrives
              // later through the acts.
              setAsking(false);
              withdrawDisposal(id);
            }}
          >
            {withdrawalQuestion(mandateLabel(sale.given))}
          </ConfirmBox>
        </div>
      ) : null}
    </>
  );
}

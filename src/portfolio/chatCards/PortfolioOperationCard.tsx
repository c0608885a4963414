/*
 * Shows a proposed change of the book and has it carried out once the client confirms. Confirming
 * sends the operation with its arguments, tells the rest of the app that the book may have
 * changed, and then turns the card green and takes its buttons away. A refusal is shown on the
 * card, which keeps its button so that the client can try again. isBookOperation lets a caller
 * find out beforehand whether a card belongs here.
 */
import { useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import { askInDetail } from "../../session/requests/askInDetail";
import { firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { Card } from "../../ui/panels/Card";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { tellBookChanged } from "../book/managedBook";
import { RUNTIME_API_BASE } from "../book/realEstateApi";
import type { BookCardProps } from "./cardValues";
import styles from "./chatCards.module.css";

/**
 * The operation's own id goes before the capability's. Both isBookOperation and the card read it
 * here, so the id that is tested is also the id that is sent.
 */
const operationOf = (card: ReplyRecord) => firstText(card, "operation_id", "capability_id");

/** Whether a card proposes a change of the client's book. */
export const isBookOperation = (card: ReplyRecord) =>
  card.card_type === "operation_confirmation" && operationOf(card).startsWith("client.re.");

interface PortfolioOperationCardProps extends BookCardProps {
  onConfirm?: () => void;
  onDismiss?: () => void;
}

/** A change of the client's book that the House proposes, and makes once they confirm it. */
export function PortfolioOperationCard({ card, onConfirm, onDismiss }: PortfolioOperationCardProps) {
  const { run, busy, told } = useAction();
  const [isDone, setIsDone] = useState(false);
  // Confirmed either by this card just now or already so when it came, as with a card whose status
  // says "confirmed".
  const isConfirmed = isDone || card.status === "confirmed";
  // Confirming removes the button that had the focus; the wrapper has tabIndex -1 so that it can
  // take the focus instead.
  const place = useFocusKept<HTMLDivElement>(isConfirmed);
  const operation = operationOf(card);

  const confirm = () =>
    run(async () => {
      // The arguments may stand under any of three names; the first that is a record is sent as it
      // is, and an empty record if none is.
      const args = [card.args, card.data, card.fields].find(isRecord) ?? {};
      // The id and the arguments each go out under two names, and the two must stay equal.
      const request = {
        body: { operation_id: operation, capability_id: operation, arguments: args, args, confirmed: true },
        apiBase: RUNTIME_API_BASE,
        mayBeEmpty: true,
        // Used where the answer gives no words of its own for the failure.
        otherwise: () => "Operation could not be confirmed.",
      };
      // The book is announced as changed after a refusal too, since a refusal can mean that the
      // book shown is out of date. A refusal is also thrown on, so the lines below run after a
      // success and isDone stays false otherwise.
      await readAgainAfter(() => askInDetail("/ai/capabilities/execute", request), tellBookChanged);
      setIsDone(true);
      onConfirm?.();
      return undefined;
    }, "Failed to confirm operation.");

  return (
    <div ref={place} tabIndex={-1} className={styles.place}>
      <Card
        as="article"
        title="CONCIERGE ACTION CONFIRMATION"
        subtitle={firstText(card, "title") || operation}
        edge={isConfirmed ? "green" : told.error ? "red" : "gold"}
        state={<span role="status">{isConfirmed ? "CONFIRMED" : ""}</span>}
        stateTone="green"
      >
        <p className={styles.text} dir="auto">
          {firstText(card, "subtitle", "summary") || "Confirm to apply this operation to your real estate portfolio."}
        </p>
        <Outcome told={told} />
        {isConfirmed ? (
          <p className={styles.done}>✓ Operation executed and live portfolio state updated.</p>
        ) : (
          <footer className={styles.actions}>
            <PortalButton small primary disabled={busy} onClick={confirm}>
              {busy ? "Executing..." : firstText(card, "primary_label") || "Confirm Operation"}
            </PortalButton>
            {onDismiss ? (
              <WordButton quiet disabled={busy} onClick={onDismiss}>
                Cancel
              </WordButton>
            ) : null}
          </footer>
        )}
      </Card>
    </div>
  );
}

/*
 * Loads the receipts recorded for one conversation and lists them as buttons, each with its
 * summary, its status in words and, once there is one, the id of its record. A click hands the
 * receipt to the caller through `onOpen`, and the text that comes back is shown above the list. A
 * failure to load the list is reported through `useLoaded`, apart from that text.
 */
import { useState } from "react";
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { PanelHead } from "../../ui/panels/PanelHead";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import styles from "./ActionHistory.module.css";
import { listCapabilityProposals, type OperationReceipt } from "./operationReceipts";

interface ActionHistoryProps {
  conversationId: string;
  /** Opens one as it stands by now; answers why that can't be, "" when it can. */
  onOpen: (receipt: OperationReceipt) => Promise<string>;
}

/** What was proposed in a conversation, and how it ended. */
export function ActionHistory({ conversationId, onOpen }: ActionHistoryProps) {
  // An empty id becomes null here, so an empty string never serves as the key under which a
  // history is loaded.
  const history = useLoaded(conversationId || null, (signal) => listCapabilityProposals(conversationId, { signal }), {
    otherwise: "The action history could not be verified. Please retry.",
  });
  // Each answer of `onOpen` replaces the one before, so the "" of a successful opening also clears
  // an older refusal.
  const [error, setError] = useState("");
  return (
    <section aria-label="Chat action history" className={styles.history}>
      <PanelHead title="Actions in this conversation" />
      <ErrorStrip>{error}</ErrorStrip>
      <LoadedView loaded={history} loadingText="Loading actions…" empty="No actions recorded in this conversation.">
        {(receipts) => (
          <ul className={styles.actions}>
            {receipts.map((receipt) => (
              <li key={receipt.id}>
                <button type="button" className={styles.action} onClick={async () => setError(await onOpen(receipt))}>
                  {receipt.summary} — {receipt.status.replaceAll("_", " ")}
                  {receipt.record ? ` · ${receipt.record.id}` : null}
                </button>
              </li>
            ))}
          </ul>
        )}
      </LoadedView>
    </section>
  );
}

import { TextAreaField } from "../../ui/fields/Field";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./terms.module.css";
import type { TermsAnswer } from "./useTermsAnswer";

/** Where a partner tells the Deal Desk which wording they need. */
export function AmendmentPanel({ answer }: { answer: TermsAnswer }) {
  return (
    <div className={styles.panelFields} data-testid="zq-terms-amendment-panel">
      <p>
        If these terms are not satisfactory and require commercial or clause amendments, submit your requested changes
        to the Zorv Qent Deal Desk. Workspace access remains gated until electronic acceptance is completed.
      </p>
      <TextAreaField
        data-testid="zq-terms-amendment-input"
        label="Requested changes"
        labelHidden
        focusOnOpen
        rows={4}
        placeholder="Specify the clause(s) and proposed amendment for the Deal Desk…"
        value={answer.amendment}
        disabled={answer.amending || answer.busy}
        onChange={(event) => answer.enter({ amendment: event.target.value })}
      />
      <ErrorStrip>{answer.amendmentError}</ErrorStrip>
      <div className={styles.panelWays}>
        <PortalButton disabled={answer.amending} onClick={answer.closePanel}>
          Cancel
        </PortalButton>
        <PortalButton disabled={answer.amending || answer.busy} onClick={() => void answer.requestAmendment()}>
          {answer.amending ? "Submitting…" : "Submit Amendment Request"}
        </PortalButton>
      </div>
    </div>
  );
}

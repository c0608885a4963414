import type { FormEvent } from "react";
import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./terms.module.css";
import type { TermsAnswer } from "./useTermsAnswer";

/** Asks once more before the session ends, and takes a word on why. */
export function DeclinePanel({ answer }: { answer: TermsAnswer }) {
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void answer.decline();
  };
  return (
    <form className={styles.panelFields} onSubmit={submit}>
      <p>
        Declining will sign out your current session without granting portal access. Your account will remain active so
        you may sign in again later if you wish to accept.
      </p>
      <TextField
        label="Reason for declining"
        labelHidden
        focusOnOpen
        placeholder="Optional note or reason for declining"
        value={answer.declineNote}
        disabled={answer.busy}
        onChange={(event) => answer.enter({ declineNote: event.target.value })}
      />
      <div className={styles.panelWays}>
        <PortalButton disabled={answer.busy} onClick={answer.closePanel}>
          Cancel — Return to Agreement
        </PortalButton>
        <PortalButton danger type="submit" disabled={answer.busy}>
          {answer.busy ? "Signing Out…" : "Confirm Decline & Sign Out"}
        </PortalButton>
      </div>
    </form>
  );
}

import { useState } from "react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { isStandaloneApp } from "../../shell/displayMode";
import { ErrorStrip } from "../../ui/ErrorStrip";
import { TextField } from "../../ui/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { TextLink } from "../../ui/TextLink";
import { AccountRecoveryForm } from "./AccountRecoveryForm";
import styles from "./access.module.css";
import { EntryHeading } from "./EntryHeading";
import type { AdoptSignIn } from "./signInReply";
import { useAccessCode } from "./useAccessCode";

interface ClientAccessCodeScreenProps {
  onSuccess: AdoptSignIn;
  onExit?: () => void;
}

/** The entry of an installed app or a phone, which doesn't travel through the gate. The install banner stays in reach. */
export function ClientAccessCodeScreen({ onSuccess, onExit }: ClientAccessCodeScreenProps) {
  const [recovering, setRecovering] = useState(false);
  const { code, setCode, error, busy, canSubmit, submit } = useAccessCode(onSuccess);

  return (
    <main className={`client-viewport-shell ${styles.screen}`}>
      <div className={styles.card}>
        <EntryHeading part={recovering ? "ACCESS RECOVERY" : "CLIENT ENTRY"} />
        {recovering ? (
          <AccountRecoveryForm apiBase={API_BASE_URL} onBack={() => setRecovering(false)} />
        ) : (
          <form className={styles.form} onSubmit={submit}>
            <p className={styles.text}>
              Enter your private access code to authenticate directly into your Client Terminal workspace.
            </p>
            <TextField
              label="Access code"
              labelHidden
              code
              focusOnOpen
              type="password"
              placeholder="ACCESS CODE"
              autoComplete="current-password"
              autoCapitalize="none"
              autoCorrect="off"
              spellCheck={false}
              value={code}
              disabled={busy}
              onChange={(event) => setCode(event.target.value)}
            />
            <ErrorStrip>{error}</ErrorStrip>
            <PortalButton type="submit" primary full disabled={!canSubmit}>
              {busy ? "AUTHENTICATING…" : "ENTER TERMINAL"}
            </PortalButton>
            {onExit && !isStandaloneApp() ? (
              <PortalButton full disabled={busy} onClick={() => onExit()}>
                OPEN GATE APP
              </PortalButton>
            ) : null}
            <TextLink className={styles.lost} onClick={() => setRecovering(true)}>
              Lost your access code?
            </TextLink>
          </form>
        )}
      </div>
    </main>
  );
}

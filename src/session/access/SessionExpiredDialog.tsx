import { useState } from "react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { isFramedStandalone, isStandaloneApp } from "../../shell/displayMode";
import { classNames } from "../../ui/classNames";
import { Dialog } from "../../ui/Dialog";
import { ErrorStrip } from "../../ui/ErrorStrip";
import { TextField } from "../../ui/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { TextLink } from "../../ui/TextLink";
import { returnToFramingGate } from "../gateMessages";
import type { SignInResult } from "../identity/identityRecords";
import { clearStoredSession } from "../sessionStore";
import { UniversalAuthControls } from "../signIn/UniversalAuthControls";
import { AccountRecoveryForm } from "./AccountRecoveryForm";
import styles from "./access.module.css";
import { EntryHeading } from "./EntryHeading";
import { type AdoptSignIn, handleSignInReply } from "./signInReply";
import { useAccessCode } from "./useAccessCode";

interface SessionExpiredDialogProps {
  onSuccess: AdoptSignIn;
  onExit: () => void;
  onSwitchCode?: () => void;
}

/** Asks for a sign-in over the kept workspace, so that an expired session costs the member nothing they had open. */
export function SessionExpiredDialog({ onSuccess, onExit, onSwitchCode }: SessionExpiredDialogProps) {
  const [recovering, setRecovering] = useState(false);
  const { code, setCode, error, setError, busy, canSubmit, submit } = useAccessCode(onSuccess);
  const installed = isStandaloneApp();

  const leave = () => {
    if (isFramedStandalone()) {
      clearStoredSession();
      returnToFramingGate();
    } else if (installed && onSwitchCode) onSwitchCode();
    else onExit();
  };
  const onAuthenticated = async (reply: SignInResult) => setError(await handleSignInReply(reply, onSuccess));

  return (
    <Dialog label="Session expired" width={420}>
      <div className={classNames(styles.card, styles.inDialog)}>
        <EntryHeading part={recovering ? "ACCESS RECOVERY" : "SESSION EXPIRED"} />
        {recovering ? (
          <AccountRecoveryForm apiBase={API_BASE_URL} onBack={() => setRecovering(false)} />
        ) : (
          <>
            <form className={styles.form} onSubmit={submit}>
              <p className={styles.text}>
                Your terminal session has expired. Enter your access code to continue without losing your current
                workspace.
              </p>
              <TextField
                label="Access code"
                labelHidden
                code
                focusOnOpen
                placeholder="ACCESS CODE"
                autoComplete="off"
                autoCapitalize="none"
                autoCorrect="off"
                spellCheck={false}
                value={code}
                disabled={busy}
                onChange={(event) => setCode(event.target.value)}
              />
              <ErrorStrip>{error}</ErrorStrip>
              <PortalButton type="submit" primary full disabled={!canSubmit}>
                {busy ? "VERIFYING…" : "CONTINUE WORKSPACE"}
              </PortalButton>
              <PortalButton full disabled={busy} onClick={leave}>
                {installed ? "SIGN OUT / SWITCH CODE" : "EXIT TO GATE"}
              </PortalButton>
              <TextLink className={styles.lost} onClick={() => setRecovering(true)}>
                Lost your access code?
              </TextLink>
            </form>
            <UniversalAuthControls
              compact
              apiBase={API_BASE_URL}
              portalHint="client"
              onAuthenticated={onAuthenticated}
            />
          </>
        )}
      </div>
    </Dialog>
  );
}

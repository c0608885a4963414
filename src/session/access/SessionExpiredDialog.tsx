import { useState } from "react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { isFramedStandalone, isStandaloneApp } from "../../shell/displayMode";
import { isPageHeld, WHAT_EXIT_LOSES } from "../../shell/leaveReasons";
import type { PortalName } from "../../shell/portalNames";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { Dialog } from "../../ui/dialogs/Dialog";
import { returnToFramingGate } from "../gateMessages";
import type { SignInResult } from "../identity/identityRecords";
import { clearStoredSession } from "../sessionStore";
import { UniversalAuthControls } from "../signIn/UniversalAuthControls";
import { AccessCodeCard } from "./AccessCodeCard";
import styles from "./access.module.css";
import { type AdoptSignIn, handleSignInReply } from "./signInReply";
import { useAccessCode } from "./useAccessCode";

interface SessionExpiredDialogProps {
  portal: PortalName;
  /** The roles that may go on here. */
  admits: readonly string[];
  onSuccess: AdoptSignIn;
  onExit: () => void;
  onSwitchCode?: () => void;
}

/** Asks for a sign-in over the kept workspace, so that an expired session costs the member nothing they had open. */
export function SessionExpiredDialog({ portal, admits, onSuccess, onExit, onSwitchCode }: SessionExpiredDialogProps) {
  const entry = useAccessCode(onSuccess, admits);
  const [isAsking, setIsAsking] = useState(false);
  const installed = isStandaloneApp();

  const leave = () => {
    if (isFramedStandalone()) {
      clearStoredSession();
      returnToFramingGate();
    } else if (installed && onSwitchCode) onSwitchCode();
    else onExit();
  };
  const onAuthenticated = async (reply: SignInResult) =>
    entry.setError(await handleSignInReply(reply, onSuccess, admits));

  return (
    <Dialog above label="Session expired" title={null} width={420} className={styles.expired}>
      {isAsking ? (
        <div className={styles.question}>
          <ConfirmBox
            danger
            cancelLabel="Stay"
            confirmLabel="Exit and lose it"
            onConfirm={leave}
            onCancel={() => setIsAsking(false)}
          >
            {WHAT_EXIT_LOSES}
          </ConfirmBox>
        </div>
      ) : null}
      <AccessCodeCard
        part="SESSION EXPIRED"
        text="Your terminal session has expired. Enter your access code to continue without losing your current workspace."
        entry={entry}
        submitLabel="CONTINUE WORKSPACE"
        busyLabel="VERIFYING…"
        exit={{
          label: installed ? "SIGN OUT / SWITCH CODE" : "EXIT TO GATE",
          onClick: () => (isPageHeld() ? setIsAsking(true) : leave()),
        }}
      >
        <UniversalAuthControls compact apiBase={API_BASE_URL} portalHint={portal} onAuthenticated={onAuthenticated} />
      </AccessCodeCard>
    </Dialog>
  );
}

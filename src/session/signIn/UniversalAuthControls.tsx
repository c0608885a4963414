import { useEffect, useRef } from "react";
import { CheckField } from "../../ui/fields/Field";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { classNames } from "../../ui/styles/classNames";
import { detectPlatformAuthenticatorLabel, isPasskeySupported } from "../identity/passkeys";
import { DeskPicker } from "./DeskPicker";
import { EmailSignInPanel } from "./EmailSignInPanel";
import { PasswordSignInPanel } from "./PasswordSignInPanel";
import { RecoveryPanel } from "./RecoveryPanel";
import styles from "./signIn.module.css";
import { TwoFactorForm } from "./TwoFactorForm";
import { type SignInFlow, type SignInInputs, useSignInFlow } from "./useSignInFlow";

/** The ways in: a passkey, and the panels of the others. */
function SignInWays({ flow, compact }: { flow: SignInFlow; compact: boolean }) {
  const { panel, busy } = flow;
  const passkeys = isPasskeySupported();
  return (
    <>
      <SpacedLabel>Universal Identity · Passkey · Email · Password</SpacedLabel>
      {passkeys ? (
        <PortalButton full className={styles.passkey} disabled={busy} onClick={flow.signInWithPasskey}>
          <span>
            <SignGlyph sign="house" /> {busy ? "Verifying…" : `Sign In with ${detectPlatformAuthenticatorLabel()}`}
          </span>
        </PortalButton>
      ) : null}
      <div className={styles.ways}>
        <PortalButton small aria-pressed={panel === "email"} onClick={() => flow.togglePanel("email")}>
          Email Code / Link
        </PortalButton>
        <PortalButton
          small
          aria-pressed={panel === "password" || panel === "recovery"}
          onClick={() => flow.togglePanel("password")}
        >
          Password
        </PortalButton>
      </div>
      {panel === "email" ? <EmailSignInPanel flow={flow} /> : null}
      {panel === "password" ? <PasswordSignInPanel flow={flow} /> : null}
      {panel === "recovery" ? <RecoveryPanel flow={flow} /> : null}
      {!compact && (panel || passkeys) ? (
        <CheckField
          label="Recognise this device for 30 days"
          checked={flow.trustDevice}
          onChange={(event) => flow.update({ trustDevice: event.target.checked })}
        />
      ) : null}
    </>
  );
}

interface UniversalAuthControlsProps extends SignInInputs {
  /** Closer together and without the device's box, for use inside a dialog. */
  compact?: boolean;
}

/** Signs a member in without an access code, and hands the session to its host. */
export function UniversalAuthControls({ compact = false, ...inputs }: UniversalAuthControlsProps) {
  const flow = useSignInFlow(inputs);
  const { status, error } = flow;
  const lines = useRef<HTMLDivElement>(null);
  // On a phone they stand below the window's edge, or under its keyboard.
  useEffect(() => {
    if (status || error) lines.current?.scrollIntoView({ block: "nearest" });
  }, [status, error]);
  return (
    <section aria-label="Other ways to sign in" className={classNames(styles.controls, compact && styles.compact)}>
      {flow.challengeId ? (
        <TwoFactorForm flow={flow} />
      ) : flow.seats ? (
        <DeskPicker seats={flow.seats} busy={flow.busy} onChoose={flow.chooseDesk} />
      ) : (
        <SignInWays flow={flow} compact={compact} />
      )}
      <div ref={lines} className={styles.lines}>
        <NoticeStrip>{status}</NoticeStrip>
        <ErrorStrip>{error}</ErrorStrip>
      </div>
    </section>
  );
}

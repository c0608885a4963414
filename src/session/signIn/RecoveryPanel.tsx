import { TextField } from "../../ui/fields/Field";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { TextLink } from "../../ui/primitives/TextLink";
import { SeatEmailField, SignInForm } from "./SignInForm";
import styles from "./signIn.module.css";
import type { SignInFlow } from "./useSignInFlow";

function StartForm({ flow }: { flow: SignInFlow }) {
  return (
    <SignInForm
      onSubmit={flow.startRecovery}
      submitLabel="Send Recovery Code"
      busyLabel="Sending…"
      busy={flow.busy}
      canSubmit={flow.canSendCode}
    >
      <SeatEmailField flow={flow} />
    </SignInForm>
  );
}

function CompletionForm({ flow }: { flow: SignInFlow }) {
  return (
    <SignInForm
      onSubmit={flow.completeRecovery}
      submitLabel="Complete Recovery & Revoke Old Sessions"
      busyLabel="Restoring…"
      busy={flow.busy}
      canSubmit={!flow.busy}
    >
      {flow.resetToken ? null : (
        <>
          <SeatEmailField flow={flow} />
          <TextField
            label="6-digit recovery code"
            labelHidden
            focusOnOpen
            inputMode="numeric"
            autoComplete="one-time-code"
            placeholder="6-digit recovery code"
            value={flow.recoveryCode}
            onChange={(event) => flow.update({ recoveryCode: event.target.value })}
          />
        </>
      )}
      <TextField
        label="New password (min 12 chars, optional if enrolling passkey)"
        labelHidden
        wordy
        focusOnOpen={flow.resetToken !== ""}
        type="password"
        autoComplete="new-password"
        placeholder="New password (min 12 chars, optional if enrolling passkey)"
        value={flow.newPassword}
        onChange={(event) => flow.update({ newPassword: event.target.value })}
      />
    </SignInForm>
  );
}

/** Gives a member who lost their credentials new ones, by a mailed code or link. */
export function RecoveryPanel({ flow }: { flow: SignInFlow }) {
  const backToPassword = () =>
    flow.update({ panel: "password", recoveryStarted: false, recoveryCode: "", resetToken: "", error: "" });
  return (
    <>
      {flow.recoveryStarted ? <CompletionForm flow={flow} /> : <StartForm flow={flow} />}
      <TextLink className={styles.link} onClick={backToPassword}>
        <SignGlyph sign="arrowLeft" size={10} /> Back to password sign-in
      </TextLink>
    </>
  );
}

import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignInForm } from "./SignInForm";
import styles from "./signIn.module.css";
import type { SignInFlow } from "./useSignInFlow";

export function TwoFactorForm({ flow }: { flow: SignInFlow }) {
  return (
    <>
      <h2 className={styles.heading}>Two-Factor Verification Required</h2>
      <SignInForm
        onSubmit={flow.verifyTwoFactor}
        submitLabel="Verify Two-Factor"
        busyLabel="Verifying…"
        busy={flow.busy}
        canSubmit={flow.canVerifyTwoFactor}
        beside={
          <PortalButton onClick={() => flow.update({ challengeId: "", error: "", status: "" })}>Cancel</PortalButton>
        }
      >
        <TextField
          label="6-digit code or XXXX-XXXX backup code"
          labelHidden
          focusOnOpen
          inputMode="numeric"
          autoComplete="one-time-code"
          placeholder="6-digit code or XXXX-XXXX backup code"
          value={flow.twoFactorCode}
          onChange={(event) => flow.update({ twoFactorCode: event.target.value })}
        />
      </SignInForm>
    </>
  );
}

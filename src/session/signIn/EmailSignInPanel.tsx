import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SeatEmailField, SignInForm } from "./SignInForm";
import type { SignInFlow } from "./useSignInFlow";

/** Mails a code and a link, then takes the code. */
export function EmailSignInPanel({ flow }: { flow: SignInFlow }) {
  if (!flow.codeSent) {
    return (
      <SignInForm
        onSubmit={flow.sendEmailCode}
        submitLabel="Send Sign-In Code & Link"
        busyLabel="Dispatching…"
        busy={flow.busy}
        canSubmit={flow.canSendCode}
      >
        <SeatEmailField flow={flow} />
      </SignInForm>
    );
  }
  return (
    <SignInForm
      onSubmit={flow.verifyEmailCode}
      submitLabel="Verify Code"
      busyLabel="Verifying…"
      busy={flow.busy}
      canSubmit={flow.canVerifyCode}
      beside={
        <PortalButton onClick={() => flow.update({ codeSent: false, emailCode: "", status: "" })}>Resend</PortalButton>
      }
    >
      <TextField
        label="6-digit email verification code"
        labelHidden
        focusOnOpen
        inputMode="numeric"
        autoComplete="one-time-code"
        placeholder="6-digit email verification code"
        value={flow.emailCode}
        onChange={(event) => flow.update({ emailCode: event.target.value })}
      />
    </SignInForm>
  );
}

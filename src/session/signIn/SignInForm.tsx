import type { ReactNode } from "react";
import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./signIn.module.css";
import type { SignInFlow } from "./useSignInFlow";

interface SignInFormProps {
  onSubmit: () => void;
  submitLabel: string;
  busyLabel: string;
  busy: boolean;
  canSubmit: boolean;
  /** A quieter button at the side of the submit button. */
  beside?: ReactNode;
  children: ReactNode;
}

/** One step of a sign-in: its fields, and the button that sends them. */
export function SignInForm({ onSubmit, submitLabel, busyLabel, busy, canSubmit, beside, children }: SignInFormProps) {
  return (
    <form
      noValidate
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      {children}
      <div className={styles.buttons}>
        <PortalButton type="submit" disabled={!canSubmit}>
          {busy ? busyLabel : submitLabel}
        </PortalButton>
        {beside}
      </div>
    </form>
  );
}

/** The address that every panel shares. */
export function SeatEmailField({ flow, autoComplete = "email" }: { flow: SignInFlow; autoComplete?: string }) {
  return (
    <TextField
      label="Registered seat email"
      labelHidden
      focusOnOpen
      type="email"
      placeholder="Registered seat email"
      autoComplete={autoComplete}
      autoCapitalize="none"
      spellCheck={false}
      value={flow.email}
      onChange={(event) => flow.update({ email: event.target.value })}
    />
  );
}

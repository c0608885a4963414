import { TextField } from "../../ui/fields/Field";
import { TextLink } from "../../ui/primitives/TextLink";
import { SeatEmailField, SignInForm } from "./SignInForm";
import styles from "./signIn.module.css";
import type { SignInFlow } from "./useSignInFlow";

export function PasswordSignInPanel({ flow }: { flow: SignInFlow }) {
  return (
    <>
      <SignInForm
        onSubmit={flow.signInWithPassword}
        submitLabel="Sign In with Password"
        busyLabel="Signing In…"
        busy={flow.busy}
        canSubmit={flow.canSignIn}
      >
        <SeatEmailField flow={flow} autoComplete="username" />
        <TextField
          label="Seat password"
          labelHidden
          type="password"
          placeholder="Seat password"
          autoComplete="current-password"
          value={flow.password}
          onChange={(event) => flow.update({ password: event.target.value })}
        />
      </SignInForm>
      <TextLink className={styles.link} onClick={() => flow.update({ panel: "recovery", error: "", status: "" })}>
        Reset credentials
      </TextLink>
    </>
  );
}

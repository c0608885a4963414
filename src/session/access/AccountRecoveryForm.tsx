import { type FormEvent, useState } from "react";
import { TextField } from "../../ui/fields/Field";
import { useFocusWhen } from "../../ui/focus/useFocusWhen";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { useAction } from "../actions/useAction";
import { requestRecoveryLink } from "../identity/recoveryLink";
import { replyFailureText } from "../requests/replyFailure";
import { firstText } from "../requests/replyFields";
import { isAuthTimeout } from "../requests/timedRequest";
import styles from "./access.module.css";

interface AccountRecoveryFormProps {
  /** Returns to the access-code form. */
  onBack?: () => void;
}

/** Answers what the member reads of it, also where it fails. */
async function recover(email: string): Promise<string> {
  const { ok, status, body } = await requestRecoveryLink(email).catch((failure) => {
    throw new Error(
      isAuthTimeout(failure)
        ? "Recovery request timed out — please try again."
        : "Unable to reach the authentication service. Please try again.",
    );
  });
  if (ok) {
    return (
      firstText(body, "message") ||
      "If an active account is registered to that email address, a one-time recovery link has been sent."
    );
  }
  const otherwise =
    status === 429
      ? "Too many recovery requests. Please wait before trying again."
      : "Please enter a valid email address.";
  throw new Error(replyFailureText(body, otherwise));
}

/** What was sent. It takes the focus of the form it replaces, so that it is read out. */
function Confirmation({ children }: { children: string }) {
  return (
    <p ref={useFocusWhen<HTMLParagraphElement>(true)} tabIndex={-1} className={styles.text}>
      {children}
    </p>
  );
}

/** Mails a member who lost their access code a link to a new one. */
export function AccountRecoveryForm({ onBack }: AccountRecoveryFormProps) {
  const [email, setEmail] = useState("");
  const { run, busy, told } = useAction();
  const trimmed = email.trim();

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (trimmed) run(() => recover(trimmed), "The recovery link could not be requested.");
  };

  if (told.done) {
    return (
      <div className={styles.form}>
        <Confirmation>{told.done}</Confirmation>
        {onBack ? (
          <PortalButton full onClick={() => onBack()}>
            Back to Access Code
          </PortalButton>
        ) : null}
      </div>
    );
  }
  return (
    <form noValidate className={styles.form} onSubmit={submit}>
      <p className={styles.text}>
        Enter the email address registered with the House. If an active seat matches, a single-use recovery link (valid
        for 24 hours) will be queued to that inbox.
      </p>
      <TextField
        label="Registered email address"
        labelHidden
        focusOnOpen
        required
        type="email"
        placeholder="name@company.example"
        autoComplete="email"
        autoCapitalize="none"
        spellCheck={false}
        value={email}
        disabled={busy}
        onChange={(event) => setEmail(event.target.value)}
      />
      <ErrorStrip>{told.error}</ErrorStrip>
      <div className={styles.buttons}>
        {onBack ? (
          <PortalButton disabled={busy} onClick={() => onBack()}>
            Back
          </PortalButton>
        ) : null}
        <PortalButton type="submit" primary disabled={busy || !trimmed}>
          {busy ? "Requesting…" : "Send Recovery Link"}
        </PortalButton>
      </div>
    </form>
  );
}

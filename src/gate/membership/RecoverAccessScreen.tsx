/*
 * Asks the House to mail a recovery link and shows the outcome. One submit leads to one of three
 * ends: the sent text replaces the form, an alert appears above the button, or onUnreachable hands
 * the failure to the caller. The sent text doubles as the flag that picks between the form and the
 * outcome, so it must never be set to an empty string on success.
 */
import { type FormEvent, useState } from "react";
import { requestRecoveryLink } from "../../session/identity/recoveryLink";
import { replyFailureText } from "../../session/requests/replyFailure";
import { firstText } from "../../session/requests/replyFields";
import { isAuthTimeout } from "../../session/requests/timedRequest";
import { useLatestReply } from "../../ui/timing/useLatestReply";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import type { GateScreen } from "../gateAddress";
import { GateAlert, GateButton, GateEmblem, GateFoot, GateInput, GateSection, GateWordmark } from "../gateViewKit";
import { OutcomeText } from "./OutcomeText";

interface RecoverAccessScreenProps {
  go: (screen: GateScreen) => void;
  onUnreachable: () => void;
}

/**
 * Picks the words that go to replyFailureText along with the reply's body: 429 gives the waiting
 * text, any other status the one about the address.
 */
const refusalText = (status: number) =>
  status === 429
    ? "Too many recovery requests — please wait before trying again."
    : "Please provide a valid email address.";

/** Mails a link to a new access code. */
export function RecoverAccessScreen({ go, onUnreachable }: RecoverAccessScreenProps) {
  const [email, setEmail] = useState("");
  const [alert, setAlert] = useState("");
  const [sent, setSent] = useState("");
  const [run, busy] = useSingleAction();
  const startReply = useLatestReply();
  const trimmed = email.trim();

  const send = async () => {
    // Taken before the request goes out, so that the failure branch can tell whether this reply
    // still matters when it comes.
    const isAwaited = startReply();
    // Drops the alert of an earlier try, which would otherwise stand beside the new request while
    // it runs.
    setAlert("");
    let reply: Awaited<ReturnType<typeof requestRecoveryLink>>;
    try {
      reply = await requestRecoveryLink(trimmed);
    } catch (failure) {
      // A timeout keeps the form and the typed address for another try. Other failures go to
      // onUnreachable, which acts outside this screen and so is called only while the reply is
      // still awaited.
      if (isAuthTimeout(failure)) setAlert("Recovery request timed out — please try again.");
      else if (isAwaited()) onUnreachable();
      // No reply was assigned on this path, so nothing below may run.
      return;
    }
    const { ok, status, body } = reply;
    if (!ok) setAlert(replyFailureText(body, refusalText(status)));
    else {
      // The fallback keeps the text from being empty when the reply has no message; with "" the
      // form would stay as if nothing had been sent.
      setSent(
        firstText(body, "message") ||
          "If an active account is registered to that email address, a one-time recovery link has been sent.",
      );
    }
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (trimmed) void run(send);
  };

  return (
    <>
      <GateWordmark />
      <GateSection label="Access Recovery">
        {sent ? (
          <>
            <OutcomeText>
              <p>{sent}</p>
              <p>Recovery links remain valid for 24 hours and issue a fresh code when claimed.</p>
            </OutcomeText>
            <GateButton primary onClick={() => go("enter")}>
              Return to Sign In
            </GateButton>
          </>
        ) : (
          <>
            <p>
              Enter the email address registered with the Desk. If an active account matches, a single-use recovery link
              will be sent to that inbox.
            </p>
            <form noValidate onSubmit={submit}>
              <GateInput
                label="Registered Email Address"
                focusOnOpen
                type="email"
                value={email}
                onChange={(event) => setEmail(event.target.value)}
                placeholder="name@company.example"
                autoComplete="email"
                autoCapitalize="none"
                spellCheck={false}
              />
              <GateAlert>{alert}</GateAlert>
              <GateButton primary type="submit" disabled={busy || !trimmed}>
                {busy ? "Requesting…" : "Send Recovery Link"}
              </GateButton>
            </form>
          </>
        )}
      </GateSection>
      {sent ? null : (
        <GateFoot>
          <GateButton small onClick={() => go("enter")}>
            Back to Access Code
          </GateButton>
        </GateFoot>
      )}
      <GateEmblem />
    </>
  );
}

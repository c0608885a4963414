import { type FormEvent, useState } from "react";
import { readSignInResult, type SignInResult } from "../session/identity/identityRecords";
import { readReply } from "../session/requests/replyFields";
import { jsonPost } from "../session/requests/requestHeaders";
import { fetchWithTimeout, isAuthTimeout } from "../session/requests/timedRequest";
import { UniversalAuthControls } from "../session/signIn/UniversalAuthControls";
import { API_BASE_URL } from "../shell/apiAddresses";
import { SpacedLabel } from "../ui/primitives/SpacedLabel";
import { TextLink } from "../ui/primitives/TextLink";
import { useLatestReply } from "../ui/timing/useLatestReply";
import { useSingleAction } from "../ui/timing/useSingleAction";
import styles from "./AccessCodeScreen.module.css";
import type { GateScreen } from "./gateAddress";
import { ADMITTED_SEATS } from "./gateLabels";
import { GateAlert, GateButton, GateEmblem, GateFoot, GateInput, GateSection, GateWordmark } from "./gateViewKit";

interface AccessCodeScreenProps {
  go: (screen: GateScreen) => void;
  onUnreachable: () => void;
  onAdmitted: (member: SignInResult) => void;
  /** A code that was just claimed; the member still enters with it. */
  initialCode: string;
  declinedBanner: boolean;
  portalHint: string;
  /** Tokens of a mailed sign-in link and of a reset link. */
  magicToken: string;
  resetToken: string;
}

function refusalText(status: number): string {
  if (status === 401) return "That code is not recognised.";
  if (status === 503 || status === 504) {
    return "Authentication service is temporarily busy — please try again in a moment.";
  }
  return "The desk could not complete that request.";
}

function AdmittedSeats() {
  return (
    <section className={styles.seats}>
      <SpacedLabel>Admitted seats</SpacedLabel>
      <dl>
        {ADMITTED_SEATS.map(({ label, who }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{who}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

export function AccessCodeScreen({
  go,
  onUnreachable,
  onAdmitted,
  initialCode,
  declinedBanner,
  portalHint,
  magicToken,
  resetToken,
}: AccessCodeScreenProps) {
  const [code, setCode] = useState(initialCode);
  const [alert, setAlert] = useState("");
  const [run, busy] = useSingleAction();
  const startReply = useLatestReply();
  const trimmed = code.trim();

  const signIn = async () => {
    setAlert("");
    const isAwaited = startReply();
    let reply: Response;
    try {
      reply = await fetchWithTimeout(`${API_BASE_URL}/auth/login`, jsonPost({ code: trimmed }));
    } catch (failure) {
      if (isAuthTimeout(failure)) setAlert("Verification timed out — please try again.");
      else if (isAwaited()) onUnreachable();
      return;
    }
    const result = readSignInResult(await readReply(reply));
    // A success that carries no session, as from a network's own sign-in page, admits nobody.
    if (reply.ok && (result.token || result.gate === "disabled")) onAdmitted(result);
    else setAlert(refusalText(reply.status));
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (trimmed) void run(signIn);
  };

  return (
    <>
      <GateWordmark />
      <GateSection label="Private Entry">
        {declinedBanner ? (
          <p role="status" className={styles.declined}>
            Platform terms were declined and your prior session was signed out. Your seat remains active — sign in
            whenever you are ready to review and accept the agreement.
          </p>
        ) : null}
        <p>
          Enter the access code extended to you by the Desk. The code identifies your seat and opens the right portal.
        </p>
        <form onSubmit={submit}>
          <GateInput
            label="Access Code"
            code
            focusOnOpen
            value={code}
            onChange={(event) => setCode(event.target.value)}
            placeholder="ACCESS CODE"
            autoComplete="off"
            autoCapitalize="off"
            autoCorrect="off"
            spellCheck={false}
          />
          <GateAlert>{alert}</GateAlert>
          <GateButton primary type="submit" disabled={busy || !trimmed}>
            {busy ? "Verifying…" : "Enter"}
          </GateButton>
          <TextLink className={styles.lost} onClick={() => go("recover")}>
            Lost your access code?
          </TextLink>
        </form>
        <UniversalAuthControls
          apiBase={API_BASE_URL}
          portalHint={portalHint}
          initialMagicToken={magicToken}
          initialResetToken={resetToken}
          onAuthenticated={onAdmitted}
        />
        <AdmittedSeats />
      </GateSection>
      <GateFoot>
        <GateButton small onClick={() => go("entry")}>
          Back
        </GateButton>
        <GateButton small onClick={() => go("request")}>
          Request Access
        </GateButton>
      </GateFoot>
      <GateEmblem />
    </>
  );
}

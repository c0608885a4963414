/*
 * Turns a mailed token into an access code in two steps. Opening the screen only reads what the
 * link is for; the code is claimed when the button is pressed, and is then shown through
 * OneTimeCode. A link found to be used up at either step ends in the same notice, because a claim
 * without an answer calls retire. Other failures of the claim leave the button in place with an
 * error, so that it can be pressed again.
 */
import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { formatUtcMinute } from "../../ui/formats/houseTime";
import type { GateScreen } from "../gateAddress";
import { gateRoleLabel } from "../gateLabels";
import { GateAlert, GateButton, GateSection, GateWordmark } from "../gateViewKit";
import styles from "./membership.module.css";
import { type ClaimedCode, claimAccessCode, type RevealLink, readRevealLink } from "./membershipRequests";
import { OneTimeCode } from "./OneTimeCode";
import { OutcomeText } from "./OutcomeText";
import { useMailedLink } from "./useMailedLink";

interface RevealAccessCodeScreenProps {
  token: string;
  go: (screen: GateScreen) => void;
  onCodeClaimed: (code: string) => void;
}

interface CodeRevealProps extends Pick<RevealAccessCodeScreenProps, "token" | "onCodeClaimed"> {
  link: RevealLink;
  /**
   * Called when the claim finds the link used up, never after a successful one: the screen tests
   * gone first and would take the fresh code away.
   */
  onGone: () => void;
}

function Addressed({ name }: { name: string }) {
  if (!name) return null;
  return (
    <>
      <strong>{name}</strong> —{" "}
    </>
  );
}

/** Asks before the code is revealed: mail programs open links too, and this one works once. */
function CodeReveal({ token, link, onGone, onCodeClaimed }: CodeRevealProps) {
  // The code is held only in this view while it is shown, and the link is spent by then.
  // Unmounting the view or resetting this state would lose the code for good.
  const [claimed, setClaimed] = useState<ClaimedCode>();
  const { run, busy, told } = useAction();

  const claim = () =>
    run(
      async () => {
        const answer = await claimAccessCode(token);
        // Null means that the House refused with a status from 400 to 499 that ASK_AGAIN doesn't
        // list. A busy or unreachable House makes claimAccessCode throw instead, so run reports
        // the error and the link isn't declared gone.
        if (answer) setClaimed(answer);
        else onGone();
      },
      () => "The desk could not complete that request. Please try again.",
    );

  if (claimed) {
    return (
      <OneTimeCode code={claimed.code} onCodeClaimed={onCodeClaimed}>
        <Addressed name={claimed.name} />
        your access code is shown once. Copy and store it before continuing to your portal.
      </OneTimeCode>
    );
  }
  // Details that the link lacks are bridged: an empty role reads "Member Seat", an empty expiry
  // drops its line, and an empty name drops the greeting.
  return (
    <>
      <OutcomeText>
        <p>
          <Addressed name={link.name} />
          {link.recovery
            ? "confirm below to issue and reveal your replacement access code."
            : "your position is ready. Reveal your access code below and record it securely."}
        </p>
        <ul className={styles.details}>
          <li>
            <strong>{link.role ? gateRoleLabel(link.role) : "Member Seat"}</strong>
          </li>
          {link.expires ? <li>Valid until {formatUtcMinute(link.expires)}</li> : null}
        </ul>
        <p>
          For your security, the code is revealed once when you press the button below, and this link immediately
          retires.
        </p>
      </OutcomeText>
      <GateAlert>{told.error}</GateAlert>
      <GateButton primary disabled={busy} onClick={claim}>
        {busy ? "Revealing…" : "Reveal My Access Code"}
      </GateButton>
    </>
  );
}

/**
 * Serves both a link that was spent before it was opened and one that turned out to be spent on
 * claiming, so its words name no single cause.
 */
function RetiredLink({ go }: Pick<RevealAccessCodeScreenProps, "go">) {
  return (
    <>
      <OutcomeText>
        <p>This link has already been claimed, superseded, or has expired.</p>
        <p>
          One-time links retire immediately after your code is revealed. If you need a fresh link, request account
          recovery below or contact the Desk.
        </p>
      </OutcomeText>
      <GateButton primary onClick={() => go("recover")}>
        Recover Access Code
      </GateButton>
      <GateButton onClick={() => go("enter")}>Sign In</GateButton>
    </>
  );
}

/** Reveals an access code once, from a mailed membership or recovery link. */
export function RevealAccessCodeScreen({ token, go, onCodeClaimed }: RevealAccessCodeScreenProps) {
  // Until the link is read there is no recovery flag, so the heading starts as "Your Access Code"
  // and changes only if the link proves to be for recovery.
  const { link, gone, retire } = useMailedLink(token, readRevealLink);
  return (
    <>
      <GateWordmark />
      <GateSection label={link?.recovery ? "Account Recovery" : "Your Access Code"}>
        {gone ? (
          <RetiredLink go={go} />
        ) : link ? (
          <CodeReveal token={token} link={link} onGone={retire} onCodeClaimed={onCodeClaimed} />
        ) : (
          <p role="status">One moment…</p>
        )}
      </GateSection>
    </>
  );
}

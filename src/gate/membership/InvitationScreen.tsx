/*
 * Takes a mailed invitation token to either an access code or a pending application. The screen
 * reads the invitation through useMailedLink and shows a form filled from it, then swaps the form
 * for the accepted result or for a notice that the link is used up. The form passes its result up
 * through onAccepted. When accepting fails, it also asks whether the invitation is spent, and if
 * so onSpent retires the link, so that the notice replaces the form. An accepted result with a
 * code goes to OneTimeCode; one without a code gets a thank-you text.
 */
import { type FormEvent, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import type { GateScreen } from "../gateAddress";
import { GateAlert, GateButton, GateFoot, GateInput, GateSection, GateWordmark } from "../gateViewKit";
import {
  type Accepted,
  acceptInvitation,
  filled,
  type Invitation,
  isInvitationSpent,
  readInvitation,
} from "./membershipRequests";
import { OneTimeCode } from "./OneTimeCode";
import { OutcomeText } from "./OutcomeText";
import { useMailedLink } from "./useMailedLink";

interface InvitationScreenProps {
  token: string;
  go: (screen: GateScreen) => void;
  /**
   * Called with the code when the person presses the button to go on, not when the code arrives.
   */
  onCodeClaimed: (code: string) => void;
}

function InvitationText({ invitation }: { invitation: Invitation }) {
  const { referral, invitedBy, invitedByOrg, org } = invitation;
  if (referral) {
    return (
      <p>
        <strong>{invitedBy || "A member"}</strong>
        {invitedByOrg ? ` of ${invitedByOrg}` : ""} has invited you to apply to the House
        {org ? ` and join ${org}` : ""}. The desk reviews every application before a position is extended.
      </p>
    );
  }
  return (
    <p>The desk has extended a position to you{org ? ` with ${org}` : ""}. Confirm your details to take your seat.</p>
  );
}

interface InvitationFormProps extends Pick<InvitationScreenProps, "token"> {
  invitation: Invitation;
  onAccepted: (accepted: Accepted) => void;
  /**
   * Called only after a failed acceptance, once the House confirms that the link no longer counts.
   */
  onSpent: () => void;
}

function InvitationForm({ token, invitation, onAccepted, onSpent }: InvitationFormProps) {
  const { referral } = invitation;
  // The invitation gives just the starting value; later edits live in this state, and the
  // invitation isn't consulted for the name again.
  const [name, setName] = useState(invitation.name);
  const [phone, setPhone] = useState("");
  const [company, setCompany] = useState("");
  const { run, busy, told } = useAction();
  const trimmed = name.trim();

  const accept = async () => {
    // Blank optional fields become undefined: a phone of "  " is left out, and " 050 " goes as
    // "050". The company field is drawn only for a referral, so otherwise its state stays "" and
    // it is left out too.
    const details = { name: trimmed, phone: filled(phone), company_name: filled(company) };
    try {
      onAccepted(await acceptInvitation(token, details));
      return undefined;
    } catch (failure) {
      // The House may have taken it all the same, and its answer, with the access code, is lost.
      void isInvitationSpent(token).then((isSpent) => isSpent && onSpent());
      // Rethrown at once, without waiting for the check above, so that run learns of the failure.
      // That check needs no handler of its own: isInvitationSpent turns a failed request into
      // false, and the form then stays for another try.
      throw failure;
    }
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Repeats the button's own condition, so that a submit event with a blank name sends nothing.
    if (trimmed) run(accept, "The invitation could not be completed.");
  };

  return (
    <>
      <InvitationText invitation={invitation} />
      <form noValidate onSubmit={submit}>
        <GateInput
          label="Full Name"
          placeholder="As it appears on your passport"
          focusOnOpen
          autoComplete="name"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <GateInput
          label="Phone · Optional"
          placeholder="+971…"
          type="tel"
          autoComplete="tel"
          value={phone}
          onChange={(event) => setPhone(event.target.value)}
        />
        {referral ? (
          <GateInput
            label="Company · Optional"
            placeholder="Your firm, if any"
            autoComplete="organization"
            value={company}
            onChange={(event) => setCompany(event.target.value)}
          />
        ) : null}
        <GateAlert>{told.error}</GateAlert>
        <GateButton primary type="submit" disabled={busy || !trimmed}>
          {busy ? "Confirming…" : referral ? "Submit my Application" : "Accept the Invitation"}
        </GateButton>
      </form>
    </>
  );
}

function AcceptedText({ accepted, onCodeClaimed }: { accepted: Accepted; onCodeClaimed: (code: string) => void }) {
  const { name, code } = accepted;
  // acceptInvitation gives "" for a pending application, so an empty code means that the desk has
  // yet to decide, not that something failed.
  if (code) {
    return (
      <OneTimeCode code={code} onCodeClaimed={onCodeClaimed}>
        Welcome, <strong>{name}</strong>. Your access code is shown once — record it now.
      </OneTimeCode>
    );
  }
  return (
    <OutcomeText>
      <p>
        Thank you, <strong>{name}</strong>. Your application is with the desk. If a position is extended, your access
        will follow to this address.
      </p>
    </OutcomeText>
  );
}

/** Lets an invited person take their seat, or one whom a member introduced apply for one. */
export function InvitationScreen({ token, go, onCodeClaimed }: InvitationScreenProps) {
  const { link, gone, retire } = useMailedLink(token, readInvitation);
  // Held here and not in the form, because setting it takes the form off the screen.
  const [accepted, setAccepted] = useState<Accepted>();
  // The way back is offered only where nothing is left to do. A result with code "" counts as
  // ended; one with a code doesn't, so no Return button stands beside a code that is shown once.
  const ended = gone || (accepted && !accepted.code);
  return (
    <>
      <GateWordmark />
      <GateSection label="Invitation">
        {gone ? (
          <>
            <OutcomeText>
              <p>
                This invitation has already been used or has expired. Contact the desk if you believe a position remains
                open to you.
              </p>
            </OutcomeText>
            <GateButton primary onClick={() => go("recover")}>
              Recover Access Code
            </GateButton>
          </>
        ) : accepted ? (
          <AcceptedText accepted={accepted} onCodeClaimed={onCodeClaimed} />
        ) : link ? (
          <InvitationForm token={token} invitation={link} onAccepted={setAccepted} onSpent={retire} />
        ) : (
          <p role="status">One moment…</p>
        )}
      </GateSection>
      {ended ? (
        <GateFoot>
          <GateButton small onClick={() => go("entry")}>
            Return
          </GateButton>
        </GateFoot>
      ) : null}
    </>
  );
}

import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { formatUtcMinute } from "../../ui/formats/houseTime";
import type { GateScreen } from "../gateAddress";
import { gateRoleLabel } from "../gateLabels";
import { GateAlert, GateButton, GateFoot, GateSection, GateWordmark } from "../gateViewKit";
import { REQUEST_RECEIVED_TEXT } from "./applicationChoices";
import styles from "./membership.module.css";
import { type ApplicationSummary, confirmApplication, readApplication } from "./membershipRequests";
import { OutcomeText } from "./OutcomeText";
import { useMailedLink } from "./useMailedLink";

function ApplicationDetails({ application }: { application: ApplicationSummary }) {
  const { role, company, interests, submittedAt } = application;
  const lines = [
    ["Seat requested: ", role && gateRoleLabel(role)],
    ["Company: ", company],
    ["Interests: ", interests.join(", ")],
    ["Submitted: ", submittedAt && formatUtcMinute(submittedAt)],
  ].filter(([, value]) => value);
  if (lines.length === 0) return null;
  return (
    <ul className={styles.details}>
      {lines.map(([label, value]) => (
        <li key={label}>
          {label}
          <strong>{value}</strong>
        </li>
      ))}
    </ul>
  );
}

function Confirmation({
  token,
  application,
  onGone,
}: {
  token: string;
  application: ApplicationSummary;
  onGone: () => void;
}) {
  const [confirmed, setConfirmed] = useState(false);
  const { run, busy, told } = useAction();

  const confirm = () =>
    run(
      async () => {
        if (await confirmApplication(token)) setConfirmed(true);
        else onGone();
      },
      () => "The desk could not complete that request. Please try again.",
    );

  if (confirmed) {
    return (
      // Not the text before with new words: it takes the focus again.
      <OutcomeText key="confirmed">
        <p>{REQUEST_RECEIVED_TEXT}</p>
      </OutcomeText>
    );
  }
  return (
    <>
      <OutcomeText>
        <p>
          Confirm that you made the request sent to the Desk from this address. If you did not, close this page: nothing
          will change.
        </p>
        <ApplicationDetails application={application} />
      </OutcomeText>
      <GateAlert>{told.error}</GateAlert>
      <GateButton primary disabled={busy} onClick={confirm}>
        {busy ? "Confirming…" : "Confirm My Request"}
      </GateButton>
    </>
  );
}

/** Lets an applicant confirm, from the mailed link, that the request is theirs. */
export function ConfirmRequestScreen({ token, go }: { token: string; go: (screen: GateScreen) => void }) {
  const { link, gone, retire } = useMailedLink(token, readApplication);
  return (
    <>
      <GateWordmark />
      <GateSection label="Confirm Your Request">
        {gone ? (
          <OutcomeText>
            <p>This link has already been used or has expired.</p>
          </OutcomeText>
        ) : link ? (
          <Confirmation token={token} application={link} onGone={retire} />
        ) : (
          <p role="status">One moment…</p>
        )}
      </GateSection>
      <GateFoot>
        <GateButton small onClick={() => go("entry")}>
          Return
        </GateButton>
      </GateFoot>
    </>
  );
}

import { type FormEvent, useEffect, useState } from "react";
import type { SignInResult } from "../session/identity/identityRecords";
import { gateRoleLabel, OPEN_GATE_PORTALS } from "./gateLabels";
import { GateButton, GateSection, GateSelect, GateWordmark } from "./gateViewKit";
import { handOverToPortal } from "./handover/handOverToPortal";

/** Long enough to read whom the House has recognised. */
const GREETING_MS = 1100;

interface AdmittedScreenProps {
  admitted: SignInResult;
  /** A mailed link led here. */
  isMailed: boolean;
}

function Greeting({ admitted, isMailed }: AdmittedScreenProps) {
  const { name, ref, role, portal = "", token = "" } = admitted;
  useEffect(() => {
    const timer = setTimeout(() => handOverToPortal(portal, token, isMailed), GREETING_MS);
    return () => clearTimeout(timer);
  }, [portal, token, isMailed]);

  return (
    <GateSection label="Access Granted">
      <div role="status">
        <p>
          Entering as <strong>{name || ref || "member"}</strong>
          {role ? ` — ${gateRoleLabel(role)}` : null}
        </p>
        <p>Handing over to your portal…</p>
      </div>
    </GateSection>
  );
}

/** Where the House admits everyone, only the choice of the portal is left. */
function PortalChoice() {
  const [portal, setPortal] = useState<string>(OPEN_GATE_PORTALS[0].value);
  const proceed = (event: FormEvent) => {
    event.preventDefault();
    handOverToPortal(portal, "");
  };
  return (
    <GateSection label="Local Gate · Disabled">
      <p>The access gate is disabled in this environment. Choose a portal to proceed without a token.</p>
      <form onSubmit={proceed}>
        <GateSelect
          label="Portal"
          options={OPEN_GATE_PORTALS}
          value={portal}
          onChange={(event) => setPortal(event.target.value)}
        />
        <GateButton primary type="submit">
          Proceed
        </GateButton>
      </form>
    </GateSection>
  );
}

/** The House has let the member in; what is left is the way to the portal. */
export function AdmittedScreen({ admitted, isMailed }: AdmittedScreenProps) {
  return (
    <>
      <GateWordmark />
      {admitted.gate === "disabled" ? <PortalChoice /> : <Greeting admitted={admitted} isMailed={isMailed} />}
    </>
  );
}

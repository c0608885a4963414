import { Activity, type ReactNode, useEffect, useRef, useState } from "react";
import { isFramedStandalone, isStandaloneApp } from "../../shell/displayMode";
import { raise } from "../../shell/houseEvents";
import type { PortalName } from "../../shell/portalNames";
import { lazyView } from "../../ui/lazy/lazyView";
import { ModuleErrorBoundary } from "../../ui/lazy/ModuleErrorBoundary";
import { getStoredToken, readStoredMember } from "../sessionStore";
import { ClientAccessCodeScreen } from "./ClientAccessCodeScreen";
import { DeskUnreachableScreen } from "./DeskUnreachableScreen";
import { leaveToGate } from "./leaveToGate";
import { SeatOfferDialog } from "./SeatOfferDialog";
import { SessionExpiredDialog } from "./SessionExpiredDialog";
import { CLIENTS } from "./signInReply";
import { useSessionCheck } from "./useSessionCheck";

const PlatformTermsGate = lazyView(async () => (await import("../terms/PlatformTermsGate")).PlatformTermsGate);

/** Nothing of a closed workspace runs or shows, but what the member was writing there is kept. */
function Workspace({ closed, children }: { closed: boolean; children: ReactNode }) {
  const [begun, setBegun] = useState(!closed);
  if (!closed && !begun) setBegun(true);
  const wasClosed = useRef(false);
  useEffect(() => {
    // What the House refused it before is asked for again.
    if (!closed && wasClosed.current) {
      raise("zq:session-restored", { token: getStoredToken(), me: readStoredMember() });
    }
    wasClosed.current = closed && begun;
  }, [closed, begun]);
  return begun ? <Activity mode={closed ? "hidden" : "visible"}>{children}</Activity> : null;
}

interface PortalSessionGateProps {
  portal?: PortalName;
  /** The roles that may come in. */
  admits?: readonly string[];
  children: ReactNode;
}

/** Stands around a portal and shows it only to a member whose session the House confirms. */
export function PortalSessionGate({ portal = "client", admits = CLIENTS, children }: PortalSessionGateProps) {
  const { state, expired, termsRequired, me, offer, check, adoptSignIn, switchToAccessCode, confirmTerms } =
    useSessionCheck(portal, admits);

  const afterDecline = () => {
    if (isStandaloneApp() && !isFramedStandalone()) switchToAccessCode();
    else leaveToGate({ declined: true });
  };
  const expiredDialog = expired ? (
    <SessionExpiredDialog
      portal={portal}
      admits={admits}
      onSuccess={adoptSignIn}
      onExit={leaveToGate}
      onSwitchCode={switchToAccessCode}
    />
  ) : null;

  if (state === "leaving") return null;
  if (offer) return <SeatOfferDialog offer={offer} />;
  if (state === "checking") return expiredDialog;
  if (state === "unreachable") return <DeskUnreachableScreen retry={check} />;
  if (state === "access_code") return <ClientAccessCodeScreen onSuccess={adoptSignIn} onExit={leaveToGate} />;
  return (
    <>
      <Workspace closed={termsRequired}>{children}</Workspace>
      {/* Without a session nobody can accept them. */}
      {expiredDialog ??
        (termsRequired ? (
          <ModuleErrorBoundary>
            <PlatformTermsGate me={me} onAccepted={confirmTerms} onDeclined={afterDecline} />
          </ModuleErrorBoundary>
        ) : null)}
    </>
  );
}

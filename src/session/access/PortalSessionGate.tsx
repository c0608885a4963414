import type { ReactNode } from "react";
import { isFramedStandalone, isStandaloneApp } from "../../shell/displayMode";
import type { PortalName } from "../../shell/portalNames";
import { lazyView } from "../../ui/lazy/lazyView";
import { ModuleErrorBoundary } from "../../ui/lazy/ModuleErrorBoundary";
import { ClientAccessCodeScreen } from "./ClientAccessCodeScreen";
import { DeskUnreachableScreen } from "./DeskUnreachableScreen";
import { leaveToGate } from "./leaveToGate";
import { SeatOfferDialog } from "./SeatOfferDialog";
import { SessionExpiredDialog } from "./SessionExpiredDialog";
import { CLIENTS } from "./signInReply";
import { useSessionCheck } from "./useSessionCheck";

const PlatformTermsGate = lazyView(async () => (await import("../terms/PlatformTermsGate")).PlatformTermsGate);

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
  if (termsRequired) {
    return (
      <ModuleErrorBoundary>
        <PlatformTermsGate me={me} onAccepted={confirmTerms} onDeclined={afterDecline} />
      </ModuleErrorBoundary>
    );
  }
  return (
    <>
      {children}
      {expiredDialog}
    </>
  );
}

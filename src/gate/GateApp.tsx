import { useEffect, useLayoutEffect, useReducer, useState } from "react";
import { flushSync } from "react-dom";
import { stripAuthParamsFromCurrentUrl } from "../session/identity/signInAddress";
import { isDesktopShell } from "../shell/desktopShell";
import { isStartedFromHomeScreen } from "../shell/displayMode";
import { askToInstall } from "../shell/installPrompt";
import { installViewportCalibration } from "../shell/viewport/viewportCalibration";
import { InstallAppBanner } from "../ui/install/InstallAppBanner";
import { AccessCodeScreen } from "./AccessCodeScreen";
import { AdmittedScreen } from "./AdmittedScreen";
import { DeskUnreachableScreen } from "./DeskUnreachableScreen";
import { EntryScreen } from "./EntryScreen";
import type { GateAddress, GateScreen } from "./gateAddress";
import { nextGateState, openGate } from "./gateState";
import { GateButton, GatePage, GateSection } from "./gateViewKit";
import { hearPortalFrame } from "./handover/gateFrameMessages";
import { offerPortalFrame } from "./handover/handOverToPortal";
import { PortalFrame } from "./handover/PortalFrame";
import {
  isGateStandaloneDisplay,
  type PortalHandover,
  restoreStandalonePortalSession,
} from "./handover/standalonePortalSession";
import { ConfirmRequestScreen } from "./membership/ConfirmRequestScreen";
import { InvitationScreen } from "./membership/InvitationScreen";
import { RecoverAccessScreen } from "./membership/RecoverAccessScreen";
import { RequestAccessScreen } from "./membership/RequestAccessScreen";
import { RevealAccessCodeScreen } from "./membership/RevealAccessCodeScreen";
import { useScreenHistory } from "./useScreenHistory";

export const isGateInstalledContext = () => isStartedFromHomeScreen() || isDesktopShell() || isGateStandaloneDisplay();

/** Whether the gate runs as an app, or has just been installed as one. */
function useInstalled(): boolean {
  const [installed, setInstalled] = useState(isGateInstalledContext);
  useEffect(() => {
    const onInstalled = () => setInstalled(true);
    window.addEventListener("appinstalled", onInstalled);
    return () => window.removeEventListener("appinstalled", onInstalled);
  }, []);
  return installed;
}

/** The House's private entry: its own screens, or the member's portal in their place. */
export function GateApp({ address }: { address: GateAddress }) {
  const [state, dispatch] = useReducer(nextGateState, null, () => openGate(address, restoreStandalonePortalSession()));
  const { screen, admitted, portal } = state;
  const installed = useInstalled();
  const [offersInstall, setOffersInstall] = useState(!address.portalHint);

  useEffect(() => {
    const onPortal = (handover: PortalHandover) => {
      // The link that led here is spent; with it a reload would show the gate instead of the portal.
      stripAuthParamsFromCurrentUrl(window, ["reveal", "invite", "declined"]);
      dispatch({ type: "portalOpened", handover });
    };
    const onLeave = (declined: boolean) => dispatch({ type: "portalLeft", declined });
    const onShow = ({ persisted }: PageTransitionEvent) => {
      if (persisted) dispatch({ type: "shownAgain" });
    };
    window.addEventListener("pageshow", onShow);
    const withdrawFrame = offerPortalFrame(onPortal);
    const stopHearing = hearPortalFrame({ onPortal, onLeave });
    // Forms taller than the window scroll with the page.
    installViewportCalibration({ lockWindowScroll: false });
    stripAuthParamsFromCurrentUrl(window, ["magic", "reset"]);
    return () => {
      window.removeEventListener("pageshow", onShow);
      withdrawFrame();
      stopHearing();
    };
  }, []);

  const go = (next: GateScreen) => dispatch({ type: "go", screen: next });
  useScreenHistory(screen, go);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each screen begins at its top
  useLayoutEffect(() => {
    window.scrollTo(0, 0);
  }, [screen]);

  if (portal) return <PortalFrame key={`${portal.portal}:${portal.nonce}`} session={portal} />;

  const onUnreachable = () => dispatch({ type: "unreachable" });
  const onCodeClaimed = (code: string) => dispatch({ type: "codeClaimed", code });
  const install = () => {
    // The banner does the installing, and a visitor sent by a portal has none until now.
    flushSync(() => setOffersInstall(true));
    askToInstall();
  };

  return (
    <>
      <GatePage wide={screen === "request"}>
        {address.install && !installed ? (
          <div data-testid="gate-direct-install-card">
            <GateSection label="Install to Home Screen">
              <p>
                Place the unified Zorv Qent terminal on your Home Screen for instant full-screen entry with zero browser
                address bar.
              </p>
              <GateButton onClick={install} data-testid="gate-direct-install-btn">
                Install Zorv Qent to Phone
              </GateButton>
            </GateSection>
          </div>
        ) : null}
        {screen === "entry" ? <EntryScreen go={go} /> : null}
        {admitted ? (
          <AdmittedScreen admitted={admitted} isMailed={Boolean(state.magic || state.reset || state.code)} />
        ) : null}
        {screen === "enter" && !admitted ? (
          <AccessCodeScreen
            go={go}
            onUnreachable={onUnreachable}
            onAdmitted={(member) => dispatch({ type: "admitted", member })}
            initialCode={state.code}
            declinedBanner={state.declined}
            portalHint={address.portalHint}
            magicToken={state.magic}
            resetToken={state.reset}
          />
        ) : null}
        {screen === "recover" ? <RecoverAccessScreen go={go} onUnreachable={onUnreachable} /> : null}
        {screen === "request" ? <RequestAccessScreen go={go} initialNature={address.nature} /> : null}
        {screen === "confirm_request" ? <ConfirmRequestScreen token={address.confirmRequest} go={go} /> : null}
        {screen === "reveal" ? (
          <RevealAccessCodeScreen token={address.reveal} go={go} onCodeClaimed={onCodeClaimed} />
        ) : null}
        {screen === "invite" ? <InvitationScreen token={address.invite} go={go} onCodeClaimed={onCodeClaimed} /> : null}
        {screen === "unreachable" ? <DeskUnreachableScreen retry={() => go(state.retry)} /> : null}
      </GatePage>
      {offersInstall ? <InstallAppBanner portalName="ZORV QENT · PRIVATE ENTRY" /> : null}
    </>
  );
}

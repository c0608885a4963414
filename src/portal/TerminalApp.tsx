import { useEffect, useState } from "react";
import { houseLogout } from "../session/houseLogout";
import { readStoredMember } from "../session/sessionStore";
import { hear } from "../shell/houseEvents";
import { useHouseEvent } from "../shell/useHouseEvent";
import "../vault/kyc/kycRequests";
import { Dialog } from "../ui/Dialog";
import { LazyPart } from "../ui/LazyPart";
import { lazyView } from "../ui/lazyView";
import { CLIENT_VIEWS } from "./clientViews";
import { followHouseMode } from "./followHouseMode";
import { TerminalHeader } from "./header/TerminalHeader";
import { LinkedDocument } from "./LinkedDocument";
import { loadStanding } from "./state/clientStanding";
import { adoptStoredThreads } from "./state/conciergeThreads";
import { openTerminal } from "./state/openTerminal";
import type { PortalSeat } from "./state/terminalStore";
import { TerminalProvider, useTerminal } from "./state/useTerminal";
import styles from "./TerminalApp.module.css";

const loadSecurity = () => import("../session/security/SecurityDevicesModal");
const loadAgreements = () => import("../session/agreements/AgreementsArchive");
const SecurityDevicesModal = lazyView(async () => (await loadSecurity()).SecurityDevicesModal);
const AgreementsArchive = lazyView(async () => (await loadAgreements()).AgreementsArchive);

const KycDocumentsPanel = lazyView(async () => (await import("../vault/kyc/KycDocumentsPanel")).KycDocumentsPanel);

declare module "../shell/houseEvents" {
  interface HouseEvents {
    /** Opens the account-security dialog from anywhere. */
    "zq:open-security-devices": undefined;
  }
}

/** The view that the member is in. */
function ActiveView() {
  const view = useTerminal(({ view }) => view);
  return CLIENT_VIEWS[view]?.();
}

/** The Client Terminal's root. */
export function TerminalApp({ seat }: { seat?: PortalSeat }) {
  const [store] = useState(() => openTerminal(seat));
  const [open, setOpen] = useState<"security" | "agreements" | "kyc" | null>(null);
  const [member, setMember] = useState(readStoredMember);
  useHouseEvent("zq:session-restored", () => setMember(readStoredMember()));
  useHouseEvent("zq:open-security-devices", () => setOpen("security"));
  useHouseEvent("zq:open-account-kyc", () => setOpen("kyc"));
  const close = () => setOpen(null);

  useEffect(() => {
    void adoptStoredThreads(store);
    void loadStanding(store);
    return hear("zq:session-restored", () => {
      store.change(() => ({ member: readStoredMember() }));
      void loadStanding(store);
    });
  }, [store]);
  useEffect(() => followHouseMode(store), [store]);
  useEffect(() => {
    // Fetched ahead, for the menu's dialogs must open without a connection too.
    Promise.all([loadSecurity(), loadAgreements()]).catch(() => {});
  }, []);

  return (
    <TerminalProvider value={store}>
      <div className={`client-viewport-shell ${styles.terminal}`}>
        <TerminalHeader
          member={member?.name ?? ""}
          seat={`Private Client${member?.ref ? ` · ${member.ref}` : ""}`}
          menu={[
            { label: "Security & Active Devices", onChoose: () => setOpen("security") },
            { label: "Account KYC", onChoose: () => setOpen("kyc") },
            { label: "Agreements", onChoose: () => setOpen("agreements") },
            { label: "Sign out", onChoose: houseLogout },
          ]}
        />
        <ActiveView />
        <LinkedDocument />
        {open === "security" ? (
          <LazyPart dialog={{ label: "Security & Active Devices", onClose: close }}>
            <SecurityDevicesModal open onClose={close} currentPortal="client" />
          </LazyPart>
        ) : null}
        {open === "kyc" ? (
          <LazyPart dialog={{ label: "Account KYC", onClose: close }}>
            <Dialog label="Account KYC" width={640} onClose={close}>
              <KycDocumentsPanel />
            </Dialog>
          </LazyPart>
        ) : null}
        {open === "agreements" ? (
          <LazyPart dialog={{ label: "Agreements", onClose: close }}>
            <AgreementsArchive onClose={close} />
          </LazyPart>
        ) : null}
      </div>
    </TerminalProvider>
  );
}

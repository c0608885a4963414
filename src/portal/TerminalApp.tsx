import { useEffect, useState } from "react";
import { houseLogout } from "../session/houseLogout";
import { readStoredMember } from "../session/sessionStore";
import { useHouseEvent } from "../shell/useHouseEvent";
import "../vault/kyc/kycRequests";
import { Dialog } from "../ui/Dialog";
import { LazyPart } from "../ui/LazyPart";
import { lazyView } from "../ui/lazyView";
import { ConciergeView } from "./concierge/ConciergeView";
import { TerminalHeader } from "./header/TerminalHeader";
import { LinkedDocument } from "./LinkedDocument";
import styles from "./TerminalApp.module.css";

const loadSecurity = () => import("../session/security/SecurityDevicesModal");
const loadAgreements = () => import("../session/agreements/AgreementsArchive");
const SecurityDevicesModal = lazyView(async () => (await loadSecurity()).SecurityDevicesModal);
const AgreementsArchive = lazyView(async () => (await loadAgreements()).AgreementsArchive);

const KycDocumentsPanel = lazyView(async () => (await import("../vault/kyc/KycDocumentsPanel")).KycDocumentsPanel);

/** From this width on, the conversation has room enough beside its history. */
const ROOM_FOR_HISTORY = 1024;

declare module "../shell/houseEvents" {
  interface HouseEvents {
    /** Opens the account-security dialog from anywhere. */
    "zq:open-security-devices": undefined;
  }
}

/** The Client Terminal's root. */
export function TerminalApp() {
  const [open, setOpen] = useState<"security" | "agreements" | "kyc" | null>(null);
  const [member, setMember] = useState(readStoredMember);
  const [historyOpen, setHistoryOpen] = useState(() => window.innerWidth >= ROOM_FOR_HISTORY);
  useHouseEvent("zq:session-restored", () => setMember(readStoredMember()));
  useHouseEvent("zq:open-security-devices", () => setOpen("security"));
  useHouseEvent("zq:open-account-kyc", () => setOpen("kyc"));
  const close = () => setOpen(null);

  useEffect(() => {
    // Fetched ahead, for the menu's dialogs must open without a connection too.
    Promise.all([loadSecurity(), loadAgreements()]).catch(() => {});
  }, []);

  return (
    <div className={`client-viewport-shell ${styles.terminal}`}>
      <TerminalHeader
        member={member?.name ?? ""}
        seat={`Private Client${member?.ref ? ` · ${member.ref}` : ""}`}
        onHistory={() => setHistoryOpen((shown) => !shown)}
        menu={[
          { label: "Security & Active Devices", onChoose: () => setOpen("security") },
          { label: "Account KYC", onChoose: () => setOpen("kyc") },
          { label: "Agreements", onChoose: () => setOpen("agreements") },
          { label: "Sign out", onChoose: houseLogout },
        ]}
      />
      <ConciergeView clientName={member?.name ?? ""} historyOpen={historyOpen} onHistoryChange={setHistoryOpen} />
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
  );
}

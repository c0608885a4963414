import { lazy, Suspense, useState } from "react";
import { houseLogout } from "../session/houseLogout";
import { getStoredToken, readStoredMember } from "../session/sessionStore";
import { API_BASE_URL } from "../shell/apiAddresses";
import { useHouseEvent } from "../shell/useHouseEvent";
import { Dialog } from "../ui/Dialog";
import { BrandWordmark } from "../ui/primitives/BrandWordmark";
import { PortalButton } from "../ui/primitives/PortalButton";
import { SpacedLabel } from "../ui/primitives/SpacedLabel";
import styles from "./TerminalApp.module.css";

const SecurityDevicesModal = lazy(async () => {
  const { SecurityDevicesModal: view } = await import("../session/security/SecurityDevicesModal");
  return { default: view };
});
const AgreementsArchive = lazy(async () => {
  const { AgreementsArchive: view } = await import("../session/agreements/AgreementsArchive");
  return { default: view };
});

declare module "../shell/houseEvents" {
  interface HouseEvents {
    /** Opens the account-security dialog from anywhere. */
    "zq:open-security-devices": undefined;
  }
}

/** The Client Terminal's root. */
export function TerminalApp() {
  const [open, setOpen] = useState<"security" | "agreements" | null>(null);
  const [member, setMember] = useState(readStoredMember);
  useHouseEvent("zq:session-restored", () => setMember(readStoredMember()));
  useHouseEvent("zq:open-security-devices", () => setOpen("security"));
  const close = () => setOpen(null);

  return (
    <main className={`client-viewport-shell ${styles.terminal}`}>
      <div className={styles.welcome}>
        <BrandWordmark size={26} sub="Client Terminal" />
        <div className={styles.member}>
          <h1 className={styles.name}>{member?.name || "Welcome to the House"}</h1>
          {member?.ref ? <SpacedLabel reading>Private Client · {member.ref}</SpacedLabel> : null}
        </div>
        <div className={styles.ways}>
          <PortalButton onClick={() => setOpen("security")}>Account security</PortalButton>
          <PortalButton onClick={() => setOpen("agreements")}>Agreements</PortalButton>
          <PortalButton onClick={houseLogout}>Sign out</PortalButton>
        </div>
      </div>
      <Suspense fallback={null}>
        {open === "security" ? (
          <SecurityDevicesModal
            open
            onClose={close}
            apiBase={API_BASE_URL}
            getToken={getStoredToken}
            currentPortal="client"
          />
        ) : null}
        {open === "agreements" ? (
          <Dialog label="Agreements" width={760} onClose={close}>
            <div className={styles.archive}>
              <AgreementsArchive apiBase={API_BASE_URL} />
              <PortalButton onClick={close}>Close</PortalButton>
            </div>
          </Dialog>
        ) : null}
      </Suspense>
    </main>
  );
}

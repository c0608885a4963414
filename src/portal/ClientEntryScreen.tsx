import { readStoredMember } from "../session/sessionStore";
import { BrandWordmark } from "../ui/primitives/BrandWordmark";
import { PortalButton } from "../ui/primitives/PortalButton";
import { SpacedLabel } from "../ui/primitives/SpacedLabel";
import { useNarrowWindow } from "../ui/window/useNarrowWindow";
import styles from "./ClientEntryScreen.module.css";
import type { PortalSeat } from "./state/terminalStore";

/** Stands before the terminal where the House admits members without saying who they are. */
export function ClientEntryScreen({ onEnter }: { onEnter: (seat: PortalSeat) => void }) {
  const enter = () => onEnter({ role: "client", clientId: readStoredMember()?.ref || "CL-001" });
  // The name takes one line on a phone, too.
  const size = useNarrowWindow(520) ? 28 : 44;
  return (
    <main className={`client-viewport-shell ${styles.screen}`}>
      <BrandWordmark size={size} sub="Private Acquisition House · Est. Dubai" />
      <div className={styles.ways}>
        <PortalButton primary full onClick={enter}>
          Enter the House · Client
        </PortalButton>
        <SpacedLabel style={{ letterSpacing: "0.28em", textAlign: "center" }}>By invitation only</SpacedLabel>
      </div>
    </main>
  );
}

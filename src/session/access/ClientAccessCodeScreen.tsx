import { isStandaloneApp } from "../../shell/displayMode";
import { AccessCodeCard } from "./AccessCodeCard";
import styles from "./access.module.css";
import type { AdoptSignIn } from "./signInReply";
import { useAccessCode } from "./useAccessCode";

interface ClientAccessCodeScreenProps {
  onSuccess: AdoptSignIn;
  onExit?: () => void;
}

/** The entry of an installed app or a phone, which doesn't travel through the gate. The install banner stays in reach. */
export function ClientAccessCodeScreen({ onSuccess, onExit }: ClientAccessCodeScreenProps) {
  return (
    <main className={`client-viewport-shell ${styles.screen}`}>
      <AccessCodeCard
        part="CLIENT ENTRY"
        text="Enter your private access code to authenticate directly into your Client Terminal workspace."
        entry={useAccessCode(onSuccess)}
        masked
        submitLabel="ENTER TERMINAL"
        busyLabel="AUTHENTICATING…"
        exit={onExit && !isStandaloneApp() ? { label: "OPEN GATE APP", onClick: () => onExit() } : undefined}
      />
    </main>
  );
}

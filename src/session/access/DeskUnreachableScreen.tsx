import { PortalButton } from "../../ui/primitives/PortalButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { AccessHeading } from "./AccessHeading";
import styles from "./access.module.css";

/** In the terminal's place while the House can't say whose session it is. */
export function DeskUnreachableScreen({ retry }: { retry: () => Promise<void> }) {
  const [run, busy] = useSingleAction();
  return (
    <main className={`client-viewport-shell ${styles.screen}`}>
      <div className={styles.card}>
        <AccessHeading part="DESK UNREACHABLE" />
        <p role="alert" className={styles.text}>
          The desk is unreachable right now.
        </p>
        <PortalButton primary full disabled={busy} onClick={() => void run(retry)}>
          Retry
        </PortalButton>
      </div>
    </main>
  );
}

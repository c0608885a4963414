import { useSyncExternalStore } from "react";
import { ownName } from "../../session/sessionStore";
import { raise } from "../../shell/houseEvents";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./launchers.module.css";
import { MeetingLauncher } from "./MeetingLauncher";
import { hasCallHost } from "./openCall";

/** Begins a meeting with anyone. Where the header has the member's video line, that begins it. */
export function HomeMeetingCard() {
  // The header's line may come later than this card; only there the member's name stays private.
  const hasHost = useSyncExternalStore(hasCallHost.subscribe, hasCallHost.get);
  const start = () => raise("zq:start-video-call", { instantRoom: true, title: "Meeting" });
  return (
    <section aria-label="Start a meeting" className={styles.card}>
      <div>
        <h2>START A MEETING</h2>
        <p>Start a video call — you'll join instantly, then share the link with anyone, inside or outside Zorv Qent.</p>
      </div>
      {hasHost ? (
        <PortalButton small data-testid="home-meeting-start-btn" onClick={start}>
          ◉ START
        </PortalButton>
      ) : (
        <MeetingLauncher label="◉ START" hostName={ownName()} />
      )}
    </section>
  );
}

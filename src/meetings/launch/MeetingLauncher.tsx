import { useSyncExternalStore } from "react";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./launchers.module.css";
import { callStart, startVideoCall } from "./startVideoCall";

interface MeetingLauncherProps {
  /** By what name the others know the member. */
  hostName?: string;
  label?: string;
}

/** Opens a room of the member's own, and says so where it can't. */
export function MeetingLauncher({ hostName = "", label = "START A MEETING" }: MeetingLauncherProps) {
  const { starting, error } = useSyncExternalStore(callStart.subscribe, callStart.get);
  const userName = hostName || "Host";
  return (
    <span className={styles.launcher}>
      <PortalButton
        small
        disabled={starting}
        onClick={() => void startVideoCall({ instantRoom: true }, { title: "Meeting", userName })}
      >
        {starting ? "…" : label}
      </PortalButton>
      {error && (
        <span role="alert" className={styles.error}>
          {error}
        </span>
      )}
    </span>
  );
}

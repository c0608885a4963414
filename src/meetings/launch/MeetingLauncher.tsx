import { useSyncExternalStore } from "react";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./launchers.module.css";
import { callStart, startVideoCall } from "./startVideoCall";

interface MeetingLauncherProps {
  /** By what name the others know the member. */
  hostName?: string;
  label?: string;
  /** A word with a sign, for the end of a row; in a narrow place the sign alone. */
  quiet?: boolean;
}

/** Opens a room of the member's own, and says so where it can't. */
export function MeetingLauncher({ hostName = "", label = "START A MEETING", quiet = false }: MeetingLauncherProps) {
  const { starting, error } = useSyncExternalStore(callStart.subscribe, callStart.get);
  const start = () => void startVideoCall({ instantRoom: true }, { title: "Meeting", userName: hostName || "Host" });
  return (
    <span className={styles.launcher}>
      {quiet ? (
        <WordButton quiet sign="camera" title={label} aria-label={label} disabled={starting} onClick={start}>
          <span className={styles.words}>{starting ? "…" : label}</span>
        </WordButton>
      ) : (
        <PortalButton small disabled={starting} onClick={start}>
          {starting ? "…" : label}
        </PortalButton>
      )}
      {error && (
        <span role="alert" className={styles.error}>
          {error}
        </span>
      )}
    </span>
  );
}

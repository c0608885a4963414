import { getStoredToken, ownName } from "../../session/sessionStore";
import styles from "./launchers.module.css";
import { MeetingLauncher } from "./MeetingLauncher";

/** For a portal without a header of its own; only for who is signed in. */
export function FloatingMeetingButton() {
  if (!getStoredToken()) return null;
  return (
    <div className={styles.floating}>
      <MeetingLauncher label="◉ START A MEETING" hostName={ownName()} />
    </div>
  );
}

import { getStoredToken, ownName } from "../../session/sessionStore";
import { LIBRARY_FONTS, LIBRARY_THEME } from "../../ui/styles/libraryTheme";
import { lookProperties } from "../../ui/styles/themeColours";
import styles from "./launchers.module.css";
import { MeetingLauncher } from "./MeetingLauncher";

/** For a portal without a header of its own; only for who is signed in. */
export function FloatingMeetingButton() {
  if (!getStoredToken()) return null;
  return (
    <div className={styles.floating} style={lookProperties({ ...LIBRARY_THEME, ...LIBRARY_FONTS })}>
      <MeetingLauncher label="◉ START A MEETING" hostName={ownName()} />
    </div>
  );
}

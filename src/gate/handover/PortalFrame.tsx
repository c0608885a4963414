import { useRef, useState } from "react";
import { originOf } from "../../shell/apiAddresses";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { getViewportCalibrationMetrics } from "../../shell/viewport/viewportCalibration";
import styles from "./PortalFrame.module.css";
import { buildStandalonePortalFrameUrl, type StandalonePortalSession } from "./standalonePortalSession";

/** Passkeys, without a "*", are for the portal at the frame's own address alone. */
const PERMISSIONS =
  "camera *; microphone *; clipboard-read *; clipboard-write *; fullscreen *; display-capture *; autoplay *; web-share *; publickey-credentials-create; publickey-credentials-get";

/** A portal over the whole window of the installed gate. Another hand-over is another frame: give it a key of its own. */
export function PortalFrame({ session }: { session: StandalonePortalSession }) {
  const frame = useRef<HTMLIFrameElement>(null);
  // Computed once: another address would load the portal anew, with a token that may be old by now.
  const [address] = useState(() => buildStandalonePortalFrameUrl(session));

  const sendSafeArea = () => {
    const { safeTop: top, safeRight: right, safeBottom: bottom, safeLeft: left } = getViewportCalibrationMetrics();
    try {
      frame.current?.contentWindow?.postMessage(
        { type: "zq:standalone-safe-area", top, right, bottom, left },
        originOf(address),
      );
    } catch {
      // An address that can't be read has no page that could listen.
    }
  };

  useHouseEvent("zq:viewport-calibrated", sendSafeArea);

  return (
    <iframe
      ref={frame}
      className={styles.frame}
      src={address}
      title="Zorv Qent Terminal"
      allow={PERMISSIONS}
      onLoad={sendSafeArea}
      data-testid="gate-standalone-portal-frame"
    />
  );
}

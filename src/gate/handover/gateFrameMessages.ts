import { isPortalOrigin } from "../../session/identity/portalOrigins";
import { asRecord, asText } from "../../session/requests/replyFields";
import { openExternalUrl, ZORV_OPEN_EXTERNAL_URL } from "../../shell/links/openExternalUrl";
import { isHandoverPortal, TRUSTED_FRAME_ORIGINS } from "./portalAddresses";
import {
  forgetStandaloneSession,
  type PortalHandover,
  readStoredSession,
  storeStandaloneSession,
} from "./standalonePortalSession";

interface FrameListeners {
  /** The member has left the portal, perhaps by declining the platform terms. */
  onLeave: (declined: boolean) => void;
  /** A code of another portal was entered: that portal takes the frame. */
  onPortal: (handover: PortalHandover) => void;
}

/** Acts on what the portal in the frame tells the gate. Returns what stops it. */
export function hearPortalFrame({ onLeave, onPortal }: FrameListeners): () => void {
  const onMessage = ({ origin, data }: MessageEvent<unknown>) => {
    if (!TRUSTED_FRAME_ORIGINS.has(origin)) return;
    const { type, portal, token: given, declined, url } = asRecord(data);
    const token = asText(given);
    if (type === "zq:standalone-logout") {
      forgetStandaloneSession();
      onLeave(Boolean(declined));
    } else if (type === ZORV_OPEN_EXTERNAL_URL) {
      openExternalUrl(url);
    } else if (!isPortalOrigin(origin) || !isHandoverPortal(portal)) {
      // The public site may ask for the rest, but hands over no session.
      return;
    } else if (type === "zq:standalone-auth") {
      const handover = { portal, token, searchPart: "" };
      storeStandaloneSession(handover);
      onPortal(handover);
    } else if (type === "zq:standalone-token-refresh") {
      // The framed portal goes on as it is; the next start of the app needs the new token.
      storeStandaloneSession({ portal, token, searchPart: readStoredSession().searchPart });
    }
  };
  window.addEventListener("message", onMessage);
  return () => window.removeEventListener("message", onMessage);
}

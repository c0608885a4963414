import { MAILED_PARAMETER } from "../../session/tokenHandover";
import { handoverPortal, portalAddress } from "./portalAddresses";
import {
  GATE_PARAMETERS,
  isGateStandaloneDisplay,
  type PortalHandover,
  sanitizeHandoverQuery,
  storeStandaloneSession,
  withoutParameters,
} from "./standalonePortalSession";

declare global {
  interface Window {
    /** Opens a portal in the gate's own window; there while the gate is on screen. */
    __zqOpenStandalonePortal?: (opening: { portal: string; token: string; searchPart: string }) => void;
  }
}

/** Where a browser takes a member's session; the rest of the gate's query travels along. */
export function handoverAddress(portal: string, token: string, gateQuery: string): string {
  return portalAddress(handoverPortal(portal), withoutParameters(gateQuery, GATE_PARAMETERS), token);
}

/**
 * Leaves for a portal with the member's session, or opens it in the installed gate's own window. The portal asks before
 * one that a mailed link led to takes another person's place.
 */
export function handOverToPortal(portal: string, token: string, isMailed = false): void {
  const query = new URLSearchParams(window.location.search);
  if (isMailed) query.set(MAILED_PARAMETER, "1");
  const search = query.toString();
  const openInFrame = isGateStandaloneDisplay() ? window.__zqOpenStandalonePortal : undefined;
  if (openInFrame) openInFrame({ portal, token, searchPart: search });
  else window.location.assign(handoverAddress(portal, token, search));
}

/** Lets portals open in the gate's own window, where the gate is an installed app. Returns what ends it. */
export function offerPortalFrame(onPortal: (handover: PortalHandover) => void): () => void {
  window.__zqOpenStandalonePortal = ({ portal, token, searchPart }) => {
    const handover = { portal: handoverPortal(portal), token, searchPart: sanitizeHandoverQuery(searchPart) };
    storeStandaloneSession(handover);
    onPortal(handover);
  };
  return () => {
    delete window.__zqOpenStandalonePortal;
  };
}

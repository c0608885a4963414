import { asText, parsedRecord } from "../../session/requests/replyFields";
import { KEPT_SINCE, MAILED_PARAMETER } from "../../session/tokenHandover";
import { lastingStorage } from "../../shell/browserStorage";
import { isDesktopShell } from "../../shell/desktopShell";
import { isOpenedByAndroidApp, isStartedFromHomeScreen, matchesDisplayMode } from "../../shell/displayMode";
import { getViewportCalibrationMetrics } from "../../shell/viewport/viewportCalibration";
import { readGateAddress } from "../gateAddress";
import { type HandoverPortal, isHandoverPortal, portalAddress } from "./portalAddresses";

/** Kept so that the installed gate opens the member's portal at its next start. */
export const STANDALONE_SESSION_KEY = "zq_gate_standalone_session";

/** What a portal in the gate's own window is opened with. */
export interface PortalHandover {
  portal: HandoverPortal;
  /** "" when there is none to hand over. */
  token: string;
  /** The query to pass on, without a leading "?". */
  searchPart: string;
}

/** The portal that the installed gate shows in its own window. */
export interface StandalonePortalSession extends PortalHandover {
  /** Rises with each hand-over, so that the same portal is loaded afresh. */
  nonce: number;
}

/** What the gate's own address says to the gate alone: its hints, its offers, and links that are spent by now. */
export const GATE_PARAMETERS = ["seat", "portal", "view", "nature", "declined", "reveal", "invite"];
const FRAME_PARAMETERS = [...GATE_PARAMETERS, "install", "sat", "sab", "sal", "sar"];

export function withoutParameters(query: string, names: readonly string[]): string {
  const parameters = new URLSearchParams(query);
  for (const name of names) parameters.delete(name);
  return parameters.toString();
}

/** The part of a query that a framed portal may see. */
export function sanitizeHandoverQuery(query: string): string {
  return withoutParameters(query.replace(/^[?&]/, ""), FRAME_PARAMETERS);
}

/** Whether the gate runs as an installed app that can show a portal in its own window. */
export function isGateStandaloneDisplay(): boolean {
  // Home-screen apps on iOS and the desktop shell follow the portal's address by themselves.
  if (isStartedFromHomeScreen() || isDesktopShell()) return false;
  return matchesDisplayMode("standalone") || matchesDisplayMode("fullscreen") || isOpenedByAndroidApp();
}

export function storeStandaloneSession({ portal, token, searchPart }: PortalHandover): void {
  lastingStorage.write(STANDALONE_SESSION_KEY, JSON.stringify({ portal, token, searchPart }));
}

export function forgetStandaloneSession(): void {
  lastingStorage.remove(STANDALONE_SESSION_KEY);
}

export function readStoredSession(): { portal: unknown; token: string; searchPart: string } {
  const { portal, token, searchPart } = parsedRecord(lastingStorage.read(STANDALONE_SESSION_KEY));
  return { portal, token: asText(token), searchPart: asText(searchPart) };
}

/** The portal to show as soon as the installed gate starts, unless a link asks for one of the gate's own screens. */
export function restoreStandalonePortalSession(): StandalonePortalSession | null {
  const { reveal, invite, magic, reset, declined } = readGateAddress();
  if (!isGateStandaloneDisplay() || reveal || invite || magic || reset || declined) return null;
  const { portal, token, searchPart } = readStoredSession();
  if (!isHandoverPortal(portal)) return null;
  return { portal, token, searchPart: sanitizeHandoverQuery(searchPart), nonce: 0 };
}

/** The address that shows a portal in the gate's frame, clear of whatever the device covers. */
export function buildStandalonePortalFrameUrl({ portal, token, searchPart, nonce }: StandalonePortalSession): string {
  const query = new URLSearchParams(searchPart);
  if (nonce === 0) query.set(MAILED_PARAMETER, KEPT_SINCE);
  query.set("standalone", "1");
  const { safeTop, safeBottom, safeLeft, safeRight } = getViewportCalibrationMetrics();
  for (const [name, inset] of Object.entries({ sat: safeTop, sab: safeBottom, sal: safeLeft, sar: safeRight })) {
    if (inset > 0) query.set(name, String(inset));
  }
  return portalAddress(portal, query.toString(), token);
}

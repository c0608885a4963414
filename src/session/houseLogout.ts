import type { SyntheticEvent } from "react";
import { API_BASE_URL, GATE_URL } from "../shell/apiAddresses";
import { checkIsMobile } from "../shell/deviceTests";
import { isEmbeddedStandalone, isStandaloneApp } from "../shell/displayMode";
import { returnToFramingGate } from "./gateMessages";
import { asRecord } from "./requests/replyFields";
import { bearerHeader } from "./requests/requestHeaders";
import { clearAllClientSessionCaches } from "./sessionCaches";
import { getStoredToken } from "./sessionStore";
import { startSignOutTasks } from "./signOutTasks";

export interface HouseLogoutOptions {
  token?: string;
  apiBase?: string;
  /** Leaves for the gate also where the app would start again by itself. */
  forceGate?: boolean;
}

/** Ends the session at the back end. The request outlives the page, and nobody waits for its answer. */
function endSession(apiBase: string, token: string): void {
  if (!apiBase && !token) return;
  fetch(`${apiBase.replace(/\/+$/, "")}/auth/logout`, {
    method: "POST",
    credentials: "include",
    keepalive: true,
    headers: bearerHeader(token),
  }).catch(() => {});
}

/** Signs the member out and leaves the page. It can stand as a click handler: an event counts as no options. */
export function houseLogout(options?: HouseLogoutOptions | Event | SyntheticEvent): void {
  const given = asRecord(options);
  const token = typeof given.token === "string" ? given.token : getStoredToken();
  const apiBase = typeof given.apiBase === "string" ? given.apiBase : API_BASE_URL;
  const forceGate = given.forceGate === true;
  const framedByGate = isEmbeddedStandalone();

  startSignOutTasks({ apiBase, token });
  endSession(apiBase, token);
  clearAllClientSessionCaches({ apiBase });

  if (forceGate) window.location.replace(GATE_URL);
  else if (framedByGate) returnToFramingGate();
  else if (isStandaloneApp() || checkIsMobile()) {
    window.location.replace(window.location.origin + window.location.pathname);
  } else window.location.replace(GATE_URL);
}

import { startingThread } from "../../src/chat/memory/chatThreads";
import { surfaceOf } from "../../src/portal/state/terminalStore";
import { askForMe } from "../../src/session/access/askForMe";
import { readHouseMode } from "../../src/session/houseMode";
import { installPortalFetch } from "../../src/session/requests/portalFetch";
import { getStoredToken } from "../../src/session/sessionStore";

/** A call's page needs neither the member's session nor the terminal. */
export const isMeetingPage = () => window.location.pathname.startsWith("/meet/");

/** Asks the House for what the terminal shows first, while its code is still on its way. */
export function askAhead(): void {
  const token = getStoredToken();
  if (!token || isMeetingPage()) return;
  installPortalFetch();
  askForMe.begin(token);
  startingThread.begin(token, surfaceOf({ houseMode: readHouseMode() }));
}

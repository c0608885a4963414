import { GATE_URL } from "../../shell/apiAddresses";
import { isFramedStandalone } from "../../shell/displayMode";
import { reloadPage } from "../../shell/startup/reloadPage";
import { returnToFramingGate } from "../gateMessages";
import { clearStoredSession } from "../sessionStore";

/** The gate's address with the page's own query, so that a link's other parameters survive the way through the gate. */
export function gateAddressFor(pageQuery: string, declined: boolean): string {
  const query = new URLSearchParams(pageQuery);
  // A mark from an earlier visit says nothing about this one.
  query.delete("declined");
  if (!query.has("seat")) query.set("seat", "client");
  if (declined) query.set("declined", "1");
  return `${GATE_URL}${GATE_URL.includes("?") ? "&" : "?"}${query}`;
}

/** The browser may bring a page back as it was left: empty, or signed in as somebody who no longer is. */
function startAgainOnReturn({ persisted }: PageTransitionEvent): void {
  if (persisted) reloadPage();
}

/** Ends the session on this device and leaves for the gate. */
export function leaveToGate({ declined = false }: { declined?: boolean } = {}): void {
  clearStoredSession();
  if (isFramedStandalone()) {
    returnToFramingGate(declined);
    return;
  }
  window.addEventListener("pageshow", startAgainOnReturn);
  window.location.assign(gateAddressFor(window.location.search, declined));
}

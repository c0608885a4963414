import { resolveGateOrigin } from "../shell/apiAddresses";
import { isTrustedZorvOrigin } from "../shell/viewport/parentSafeArea";
import { normalizeOriginUrl } from "./identity/portalOrigins";
import { tokenPerson } from "./seatIdentity";
import { forgetStoredMember, getStoredToken, storeToken } from "./sessionStore";

/** Whether the gate or another of the House's pages opened this one, or shows it in a frame. */
function isSentByPortal(): boolean {
  const { referrer } = document;
  return normalizeOriginUrl(referrer) === resolveGateOrigin() || isTrustedZorvOrigin(referrer);
}

/** Anybody can write a link with a token in it: a stranger's link doesn't take the signed-in member's place. */
function mayTakeOver(token: string): boolean {
  const stored = getStoredToken();
  const person = tokenPerson(token);
  return !stored || (person !== "" && person === tokenPerson(stored)) || isSentByPortal();
}

/** Takes over the session that the gate hands on in the address fragment, and removes it from the address. */
export function adoptTokenFromUrlFragment(): void {
  const handedOver = /[#&]token=([^&\s]+)/.exec(window.location.hash)?.[1];
  if (!handedOver) return;
  try {
    const token = decodeURIComponent(handedOver);
    if (mayTakeOver(token)) {
      storeToken(token);
      // The stored member describes whoever was here before.
      forgetStoredMember();
    }
  } catch {
    // A token that was cut or garbled on its way leaves the session as it was.
  }
  const address = new URL(window.location.href);
  address.hash = "";
  window.history.replaceState(null, "", address);
}

/** Lets a page that starts afresh take along a session that the browser's storage doesn't keep. */
export function handTokenToNextStart(token: string): void {
  window.history.replaceState(null, "", `#token=${encodeURIComponent(token)}`);
}

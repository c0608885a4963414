import { resolveGateOrigin } from "../shell/apiAddresses";
import { isTrustedZorvOrigin } from "../shell/viewport/parentSafeArea";
import { normalizeOriginUrl } from "./identity/portalOrigins";
import { stripAuthParamsFromCurrentUrl } from "./identity/signInAddress";
import { tokenPerson } from "./seatIdentity";
import { forgetStoredMember, getStoredToken, storeToken } from "./sessionStore";

/** The gate's word in a portal's address that a mailed link led to the session: anybody may have sent that link. */
export const MAILED_PARAMETER = "mailed";

/** Whether the gate or another of the House's pages opened this one, or shows it in a frame. */
function isSentByPortal(): boolean {
  const { referrer } = document;
  return normalizeOriginUrl(referrer) === resolveGateOrigin() || isTrustedZorvOrigin(referrer);
}

/** Anybody can write a link that signs in: a stranger's doesn't take the signed-in member's place by itself. */
function mayTakeOver(token: string, isMailed: boolean): boolean {
  const stored = getStoredToken();
  const person = tokenPerson(token);
  return !stored || (person !== "" && person === tokenPerson(stored)) || (!isMailed && isSentByPortal());
}

function takeSeat(token: string): void {
  storeToken(token);
  // The stored member describes whoever was here before.
  forgetStoredMember();
}

let offered = "";

/** Another person's session that a link brought, until somebody has said whether it is wanted; "" for none. */
export const offeredToken = () => offered;

export function settleOffer(accepted: boolean): void {
  if (accepted) takeSeat(offered);
  offered = "";
}

/** Signs in with a session that the address brought, or keeps it until the member has been asked. */
export function receiveToken(token: string, isMailed = false): void {
  if (mayTakeOver(token, isMailed)) takeSeat(token);
  else offered = token;
}

/** Takes over the session that the gate hands on in the address fragment, and removes it from the address. */
export function adoptTokenFromUrlFragment(): void {
  const { hash, search } = window.location;
  const handedOver = /[#&]token=([^&\s]+)/.exec(hash)?.[1];
  if (!handedOver) return;
  try {
    receiveToken(decodeURIComponent(handedOver), new URLSearchParams(search).has(MAILED_PARAMETER));
  } catch {
    // A token that was cut or garbled on its way leaves the session as it was.
  }
  const address = new URL(window.location.href);
  address.hash = "";
  window.history.replaceState(null, "", address);
  stripAuthParamsFromCurrentUrl(window, [MAILED_PARAMETER]);
}

/** Lets a page that starts afresh take along a session that the browser's storage doesn't keep. */
export function handTokenToNextStart(token: string): void {
  window.history.replaceState(null, "", `#token=${encodeURIComponent(token)}`);
}

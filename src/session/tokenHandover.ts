import { isGateUpToDate } from "./gateMessages";
import { isPortalOrigin, normalizeOriginUrl } from "./identity/portalOrigins";
import { stripAuthParamsFromCurrentUrl } from "./identity/signInAddress";
import { forgetStoredMember, getStoredToken, storeToken } from "./sessionStore";

/** The gate's word in a portal's address that a mailed link led to the session: anybody may have sent that link. */
export const MAILED_PARAMETER = "mailed";
/** Its value where the installed gate opens with the session of its last time: somebody else may have signed in since. */
export const KEPT_SINCE = "before";

/**
 * Whether the gate or another of the House's portals has just opened this page, or shows it in a frame. The page itself
 * is none of them, for its links may be anybody's, and a reload still names whoever opened the page before.
 */
export function isSentByPortal(): boolean {
  const [arrival] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  const sender = normalizeOriginUrl(document.referrer);
  return arrival?.type === "navigate" && sender !== window.location.origin && isPortalOrigin(sender);
}

function takeSeat(token: string): void {
  storeToken(token);
  // The stored member describes whoever was here before.
  forgetStoredMember();
}

let offered = "";

/** A session that a link brought, until the House and the member have said whether it counts; "" for none. */
export const offeredToken = () => offered;

export function settleOffer(accepted: boolean): void {
  if (accepted) takeSeat(offered);
  offered = "";
}

/**
 * Signs in with a session that the address brought. Anybody can write such a link, so while somebody is signed in, a
 * session that no portal vouches for is only kept for the check.
 */
export function receiveToken(token: string, isVouchedFor: boolean): void {
  const present = getStoredToken();
  if (token === present) return;
  if (isVouchedFor || !present) takeSeat(token);
  else offered = token;
}

/** Takes the session out of the address fragment, where the next reload would find it again. */
function takeTokenFromFragment(): string {
  const address = new URL(window.location.href);
  const [, token = ""] = /[#&]token=([^&\s]+)/.exec(address.hash) ?? [];
  if (token) {
    address.hash = "";
    window.history.replaceState(window.history.state, "", address);
  }
  return token;
}

/**
 * Takes over the session that the gate hands on in the address fragment, and removes it from the address. Whatever is
 * put there once the page is open only goes.
 */
export function adoptTokenFromUrlFragment(): void {
  window.addEventListener("hashchange", takeTokenFromFragment);
  const token = takeTokenFromFragment();
  if (!token) return;
  const mailed = new URLSearchParams(window.location.search).get(MAILED_PARAMETER);
  try {
    const isOver = mailed === KEPT_SINCE && !isGateUpToDate();
    if (!isOver) receiveToken(decodeURIComponent(token), mailed === null && isSentByPortal());
  } catch {
    // A token that was cut or garbled on its way leaves the session as it was.
  }
  stripAuthParamsFromCurrentUrl(window, [MAILED_PARAMETER]);
}

/** Lets a page that starts afresh take along a session that the browser's storage doesn't keep. */
export function handTokenToNextStart(token: string): void {
  window.history.replaceState(null, "", `#token=${encodeURIComponent(token)}`);
}

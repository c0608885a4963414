import { forgetStoredMember, storeToken } from "./sessionStore";

/** Takes over the session that the gate hands on in the address fragment, and removes it from the address. */
export function adoptTokenFromUrlFragment(): void {
  const handedOver = /[#&]token=([^&\s]+)/.exec(window.location.hash)?.[1];
  if (!handedOver) return;
  try {
    // The stored member describes whoever was here before.
    if (storeToken(decodeURIComponent(handedOver))) forgetStoredMember();
  } catch {
    // A token that was cut or garbled on its way leaves the session as it was.
  }
  const address = new URL(window.location.href);
  address.hash = "";
  window.history.replaceState(null, "", address);
}

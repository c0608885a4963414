import { bearerHeader, jsonPost } from "../../session/requestHeaders";
import { getStoredToken } from "../../session/sessionStore";
import type { EndingSession } from "../../session/signOutTasks";
import { getNativeBridge } from "../../shell/nativeBridge";
import { clearMessageCache } from "../cache/messageCache";
import { syncAppBadge } from "./appBadge";
import { localNotificationEndpoint, readNativePushEndpoint, takeRememberedPushEndpoint } from "./pushEndpoints";

const UNSUBSCRIBE_TIMEOUT_MS = 1_500;

async function unsubscribe({ apiBase, token }: EndingSession, endpoint: string): Promise<void> {
  await fetch(`${apiBase.replace(/\/+$/, "")}/notifications/push-unsubscribe`, {
    ...jsonPost({ endpoint }, bearerHeader(token)),
    keepalive: true,
    signal: AbortSignal.timeout(UNSUBSCRIBE_TIMEOUT_MS),
  });
}

/** Cancels the browser's own subscription, which may be known to the back end under another endpoint. */
async function cancelBrowserSubscription(session: EndingSession, toldEndpoint: string): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration("/");
  const subscription = await registration?.pushManager?.getSubscription();
  if (!subscription) return;
  const told = subscription.endpoint === toldEndpoint ? undefined : unsubscribe(session, subscription.endpoint);
  await Promise.allSettled([told, subscription.unsubscribe()]);
}

async function clearNativeVaultToken(): Promise<void> {
  await getNativeBridge()?.clearVaultToken?.();
}

/** Stops push messages to this device when its member signs out. Never fails; settles when every step has. */
export async function disableDesktopNotificationsOnLogout({
  apiBase = "",
  token = "",
}: Partial<EndingSession> = {}): Promise<void> {
  syncAppBadge(0);
  // The store is cleared and the page left right after this call: read the token now, and wait only inside the app.
  const session = { apiBase, token: token || getStoredToken() };
  let endpoint = takeRememberedPushEndpoint();
  if (!endpoint && getNativeBridge()?.getNativePushRegistration) endpoint = await readNativePushEndpoint();
  endpoint ||= localNotificationEndpoint();
  await Promise.allSettled([
    unsubscribe(session, endpoint),
    cancelBrowserSubscription(session, endpoint),
    clearNativeVaultToken(),
    clearMessageCache(),
  ]);
}

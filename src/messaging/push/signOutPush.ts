import { jsonPost } from "../../session/requests/requestHeaders";
import { personOf, seatIdentity } from "../../session/seatIdentity";
import { isSeatBlocked } from "../../session/seatSwitchGuard";
import { getStoredToken, readStoredMember } from "../../session/sessionStore";
import type { EndingSession } from "../../session/signOutTasks";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { lastingStorage } from "../../shell/browserStorage";
import { getNativeBridge } from "../../shell/nativeBridge";
import { clearMessageCache, finishClearing } from "../cache/messageCache";
import { syncAppBadge } from "./appBadge";
import {
  localNotificationEndpoint,
  readDevice,
  readNativePushEndpoint,
  storeDevice,
  takeRememberedPushEndpoint,
} from "./pushEndpoints";

const UNSUBSCRIBE_TIMEOUT_MS = 1_500;

/** Stands until this browser takes and shows no more push messages: a page that leaves before that leaves it to the next one. */
const ENDING_KEY = "zq_push_ending";

async function unsubscribe({ apiBase, token }: EndingSession, endpoint: string): Promise<void> {
  const reply = await fetch(`${apiBase.replace(/\/+$/, "")}/notifications/push-unsubscribe`, {
    // Without that header it would go out as whoever is signed in by now, whose the endpoint isn't.
    ...jsonPost({ endpoint }, { Authorization: token && `Bearer ${token}` }),
    keepalive: true,
    signal: AbortSignal.timeout(UNSUBSCRIBE_TIMEOUT_MS),
  });
  if (reply.status >= 500) throw new Error("The House may still send messages to this device");
}

/** What the device has shown for the member goes, with their words. */
async function closeNotifications(worker: ServiceWorkerRegistration | undefined): Promise<void> {
  for (const notification of (await worker?.getNotifications?.()) ?? []) notification.close();
}

/** Cancels the browser's own subscription, which may be known to the back end under another endpoint. */
async function cancelBrowserSubscription(
  worker: ServiceWorkerRegistration | undefined,
  session: EndingSession,
  toldEndpoint: string,
): Promise<void> {
  const subscription = await worker?.pushManager?.getSubscription();
  if (!subscription) return;
  const isTold = subscription.endpoint === toldEndpoint;
  const told = isTold ? undefined : unsubscribe(session, subscription.endpoint).catch(() => {});
  await subscription.unsubscribe();
  await told;
}

async function endPushes(session: EndingSession, toldEndpoint: string): Promise<void> {
  lastingStorage.write(ENDING_KEY, "1");
  const worker = await navigator.serviceWorker?.getRegistration("/");
  await Promise.all([closeNotifications(worker), cancelBrowserSubscription(worker, session, toldEndpoint)]);
  lastingStorage.remove(ENDING_KEY);
}

let finishing: Promise<unknown> = Promise.resolve();

/** Does what a page that was left at sign-out couldn't finish. Never fails. */
export function finishSignOut(): void {
  const isLeft = lastingStorage.read(ENDING_KEY) !== null;
  if (isLeft) syncAppBadge(0);
  const session = { apiBase: API_BASE_URL, token: "" };
  finishing = Promise.allSettled([finishClearing(), isLeft ? endPushes(session, "") : undefined]);
}

/** Done once nothing is left of the last member's sign-out. */
export const signOutFinished = (): Promise<unknown> => finishing;

async function clearNativeVaultToken(): Promise<void> {
  await getNativeBridge()?.clearVaultToken?.();
}

/** Ends what this device does for a member. `account` is whose queued texts go with it. */
const endDevice = (session: EndingSession, endpoint: string, account = "") =>
  Promise.allSettled([
    endpoint && unsubscribe(session, endpoint),
    endPushes(session, endpoint),
    clearNativeVaultToken(),
    clearMessageCache(account),
  ]);

async function takeOver(): Promise<void> {
  // Another tab has signed in somebody else: the device is theirs.
  if (isSeatBlocked()) return;
  const person = personOf(getStoredToken(), readStoredMember());
  const former = readDevice();
  if (former.person === person) return;
  syncAppBadge(0);
  const endpoint = former.endpoint || (await readNativePushEndpoint());
  const [told] = await endDevice({ apiBase: API_BASE_URL, token: "" }, endpoint);
  if (told.status === "fulfilled") storeDevice({ person, endpoint: "" });
}

let takingOver: Promise<void> = Promise.resolve();

/**
 * Makes the device that of who is signed in, or nobody's: ends what it does for anybody else. If the House can't be told,
 * the next start tries again.
 */
export function takeOverDevice(): Promise<void> {
  takingOver = takingOver.then(takeOver);
  return takingOver;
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
  await endDevice(session, endpoint, seatIdentity(session.token));
}

import { base64UrlToUint8Array, uint8ArrayToBase64Url } from "../../session/base64Url";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord, asText, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { isSeatBlocked } from "../../session/seatSwitchGuard";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL, absoluteApiBase } from "../../shell/apiAddresses";
import { isDesktopShell } from "../../shell/desktopShell";
import { getNativeBridge } from "../../shell/nativeBridge";
import { inferPortalFromLocation } from "../../shell/portalNames";
import { SITE_WORKER_URL } from "../../shell/services/siteWorkerRegistration";
import { syncAppBadge } from "./appBadge";
import { localNotificationEndpoint, nativePushEndpoint, pushEndpoint, rememberPushEndpoint } from "./pushEndpoints";
import { signOutFinished, takeOverDevice } from "./signOutPush";

export type PushPermission = NotificationPermission | "unsupported";

interface PushRegistration {
  ok: boolean;
  permission: PushPermission;
  endpoint?: string;
}

const PERMISSIONS: readonly unknown[] = ["granted", "denied", "default"];
const isPermission = (value: unknown): value is NotificationPermission => PERMISSIONS.includes(value);

const showsNotifications = () => typeof Notification !== "undefined";

/** Whether the member lets this device show notifications. */
export function getNotificationPermission(): PushPermission {
  try {
    const inApp = getNativeBridge()?.getNotificationPermission?.();
    if (isPermission(inApp)) return inApp;
  } catch {
    // The browser knows, too.
  }
  return showsNotifications() ? Notification.permission : "unsupported";
}

/** The site's worker, which shows push messages; none where there can't be one, such as on the House's own desk. */
export async function registerPushServiceWorker(): Promise<ServiceWorkerRegistration | undefined> {
  const workers: ServiceWorkerContainer | undefined = navigator.serviceWorker;
  if (!workers || isDesktopShell() || inferPortalFromLocation() === "desk") return undefined;
  try {
    return (await workers.getRegistration("/")) ?? (await workers.register(SITE_WORKER_URL, { scope: "/" }));
  } catch {
    return undefined;
  }
}

/** Tells the House of this device and answers its reply. Nothing depends on it: the next start tells again. */
async function subscribe(endpoint: string, device: ReplyRecord): Promise<ReplyRecord> {
  rememberPushEndpoint(endpoint);
  if (!getStoredToken()) return {};
  const user_agent = navigator.userAgent;
  const portal = inferPortalFromLocation();
  try {
    const body = { endpoint, ...device, portal, user_agent };
    const reply = asRecord(await askHouse("/notifications/push-subscribe", { body }));
    showBadgeOf(reply);
    if (untold) void sendPushHeartbeat(untold);
    return reply;
  } catch {
    return {};
  }
}

function showBadgeOf({ badge_count: unread }: ReplyRecord): void {
  if (typeof unread === "number") syncAppBadge(unread);
}

/** Lets the app answer a conversation from its notification. */
async function configureQuickReply({ quick_reply_token }: ReplyRecord): Promise<void> {
  const quickReplyToken = asText(quick_reply_token);
  const portal = inferPortalFromLocation();
  if (!quickReplyToken) return;
  await getNativeBridge()?.configureQuickReply?.({ apiBase: absoluteApiBase(API_BASE_URL), quickReplyToken, portal });
}

const hasRefused = (answer: unknown) =>
  answer === false || asRecord(answer).granted === false || asRecord(answer).permission === "denied";

/** Registers the packaged mobile app; nothing where the page's browser has to do. */
async function registerApp(asks: boolean): Promise<PushRegistration | undefined> {
  const bridge = getNativeBridge();
  if (!bridge?.getNativePushRegistration && !bridge?.requestNativePushPermission) return undefined;
  const told = bridge.getNotificationPermission?.() ?? "default";
  const permission = isPermission(told) ? told : "default";
  const denied = { ok: false, permission: "denied" } as const;
  if (permission === "denied") return denied;
  const answer = asks ? await bridge.requestNativePushPermission?.() : undefined;
  if (hasRefused(answer)) return denied;
  const registration = asRecord(bridge.getNativePushRegistration ? await bridge.getNativePushRegistration() : answer);
  const endpoint = nativePushEndpoint(registration);
  if (!endpoint) return asks ? undefined : { ok: false, permission };
  const [transport] = endpoint.split(":");
  const reply = await subscribe(endpoint, {
    transport,
    device_token: firstText(registration, "token", "device_token").trim(),
    platform: asText(registration.platform).toLowerCase() || "ios",
    mint_quick_reply_token: true,
  });
  await configureQuickReply(reply).catch(() => {});
  return { ok: true, permission: "granted", endpoint };
}

/** The key that the House signs its push messages with; "" when it sends none. */
async function readServerKey(): Promise<string> {
  try {
    return firstText(asRecord(await askHouse("/notifications/vapid-public-key")), "public_key", "publicKey").trim();
  } catch {
    return "";
  }
}

/** Two ways of writing the same key compare as equal. */
const normalizeBase64Url = (text: string) => text.trim().replaceAll("+", "-").replaceAll("/", "_").replace(/=+$/, "");

/** The browser's own subscription under the House's present key; none where it can't have one. */
async function subscribeBrowser(worker: ServiceWorkerRegistration): Promise<PushSubscription | null> {
  const serverKey = await readServerKey();
  const known = await worker.pushManager.getSubscription();
  const knownKey = known?.options?.applicationServerKey;
  const isOutdated = serverKey && knownKey && uint8ArrayToBase64Url(knownKey) !== normalizeBase64Url(serverKey);
  if (known && !isOutdated) return known;
  await known?.unsubscribe().catch(() => {});
  if (!serverKey) return null;
  return worker.pushManager.subscribe({
    userVisibleOnly: true,
    applicationServerKey: base64UrlToUint8Array(serverKey),
  });
}

/** Stand for the keys of a browser that shows notifications but can't subscribe. */
const PLACEHOLDERS = { p256dh: "local-browser-p256dh", auth: "local-browser-auth" };

async function registerBrowser(asks: boolean): Promise<PushRegistration> {
  if (!showsNotifications() || !navigator.serviceWorker) return { ok: false, permission: "unsupported" };
  let { permission } = Notification;
  if (permission === "default" && asks) permission = await Notification.requestPermission().catch(() => "denied");
  if (permission !== "granted") return { ok: false, permission };
  const worker = await registerPushServiceWorker();
  const subscription = worker?.pushManager ? await subscribeBrowser(worker).catch(() => null) : null;
  const endpoint = subscription?.endpoint ?? localNotificationEndpoint();
  const keys = { ...PLACEHOLDERS, ...subscription?.toJSON().keys };
  await subscribe(endpoint, { keys, transport: "webpush", platform: "pwa" });
  return { ok: true, permission, endpoint };
}

/**
 * Registers this device for push messages, and for nobody else any more. The member is asked for their permission only
 * where `promptIfDefault` says so. It never fails.
 */
export async function enableDesktopNotifications({ promptIfDefault = true } = {}): Promise<PushRegistration> {
  await signOutFinished();
  await takeOverDevice();
  if (isSeatBlocked()) return { ok: false, permission: getNotificationPermission() };
  try {
    const app = await registerApp(promptIfDefault);
    if (app) return app;
  } catch {
    // What the app can't do the browser in it may.
  }
  return registerBrowser(promptIfDefault);
}

/** The conversation on screen while the House doesn't know this device yet. */
let untold = "";

/** The conversation that is on screen. */
let shown = "";
/** Whether a record tells of a message that the member sees anyway. */
export const isOnScreen = ({ entity_type, entity_id }: ReplyRecord) =>
  entity_type === "conversation" && shown !== "" && entity_id === shown;

/** Tells the House which conversation is on screen: no message about it need ring elsewhere. */
export async function sendPushHeartbeat(conversationId = ""): Promise<void> {
  shown = conversationId;
  const endpoint = pushEndpoint();
  untold = endpoint ? "" : conversationId;
  if (!endpoint || !getStoredToken()) return;
  try {
    const body = { endpoint, active_conversation_id: conversationId || null };
    showBadgeOf(asRecord(await askHouse("/notifications/push-heartbeat", { body })));
  } catch {
    // The next one tells again.
  }
}

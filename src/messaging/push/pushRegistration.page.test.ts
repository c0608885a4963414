import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clearStoredSession, storeToken } from "../../session/sessionStore";
import { refused, type SentRequest, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { readCachedConversations, writeCachedConversations } from "../cache/messageCache";
import { listOutboxMessages, ownCacheKey, putOutboxMessage } from "../cache/messageOutbox";
import { takeRememberedPushEndpoint } from "./pushEndpoints";
import { enableDesktopNotifications, sendPushHeartbeat } from "./pushRegistration";
import { clearPushStateOnSessionEnd } from "./sessionEndCleanup";

const marker = `browser://${location.origin}/local-notification`;
const KEY = "GET /notifications/vapid-public-key";
const SUBSCRIBE = "POST /notifications/push-subscribe";
let sent: SentRequest[] = [];
const told = (route = SUBSCRIBE) => sent.filter((each) => each.route === route).map(({ body }) => body);

beforeEach(() => {
  sent = standInHouse();
  storeToken("stored");
});
afterEach(() => {
  takeRememberedPushEndpoint();
  clearStoredSession();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** A browser that answers so when it asks its member, with a worker that may have subscribed under some key. */
function browser(permission: NotificationPermission, answer = permission, knownKey?: number[]) {
  const requestPermission = vi.fn(async () => answer);
  vi.stubGlobal("Notification", { permission, requestPermission });
  const subscription = (name: string, key?: number[]) => ({
    endpoint: `https://push.example/${name}`,
    options: { applicationServerKey: key && new Uint8Array(key).buffer },
    toJSON: () => ({ keys: { p256dh: `${name}-key`, auth: `${name}-auth` } }),
    unsubscribe: vi.fn(async () => true),
  });
  const known = knownKey ? subscription("known", knownKey) : null;
  const subscribe = vi.fn(async () => subscription("new"));
  const pushManager = { getSubscription: async () => known, subscribe };
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue({ pushManager } as never);
  return { requestPermission, subscribe, known };
}

test("nobody is asked unless they want it, and a refusal registers nothing", async () => {
  const { requestPermission } = browser("default", "denied");
  expect(await enableDesktopNotifications({ promptIfDefault: false })).toEqual({ ok: false, permission: "default" });
  expect(requestPermission).not.toHaveBeenCalled();
  expect(await enableDesktopNotifications()).toEqual({ ok: false, permission: "denied" });
  await sendPushHeartbeat("c-1");
  expect(sent).toEqual([]);
});

test("a browser without a key to subscribe with is known by its marker, also where the House refuses it", async () => {
  sent = standInHouse({ [SUBSCRIBE]: refused(500, "") });
  browser("granted");
  expect(await enableDesktopNotifications()).toEqual({ ok: true, permission: "granted", endpoint: marker });
  expect(told()).toMatchObject([{ endpoint: marker, transport: "webpush", platform: "pwa", portal: "client" }]);
  await sendPushHeartbeat("c-1");
  expect(told("POST /notifications/push-heartbeat")).toEqual([{ endpoint: marker, active_conversation_id: "c-1" }]);
});

test("the conversation on screen is told as soon as the House knows the device", async () => {
  browser("granted");
  await sendPushHeartbeat("c-2");
  expect(sent).toEqual([]);
  await enableDesktopNotifications({ promptIfDefault: false });
  await vi.waitFor(() =>
    expect(told("POST /notifications/push-heartbeat")).toEqual([{ endpoint: marker, active_conversation_id: "c-2" }]),
  );
});

test.each([
  ["-_8=", "known"],
  ["AAAA", "new"],
])("with the House's key %s, the %s subscription counts", async (public_key, name) => {
  sent = standInHouse({ [KEY]: { public_key } });
  const { known } = browser("granted", "granted", [251, 255]);
  await enableDesktopNotifications({ promptIfDefault: false });
  expect(told()).toMatchObject([{ endpoint: `https://push.example/${name}`, keys: { p256dh: `${name}-key` } }]);
  expect(known?.unsubscribe).toHaveBeenCalledTimes(name === "new" ? 1 : 0);
});

const UNSUBSCRIBE = "POST /notifications/push-unsubscribe";
const sessionOf = (sub: string, signature = "s") => `h.${btoa(JSON.stringify({ sub, role: "client" }))}.${signature}`;

/** A phone's endpoint stays the same whoever is signed in. */
function app() {
  const getNativePushRegistration = async () => ({ token: "t1", platform: "ios" });
  vi.stubGlobal("__ZORV_QENT_NATIVE__", { getNativePushRegistration });
  return null;
}

test.each([
  ["a browser", () => browser("granted", "granted", [251, 255]).known, "https://push.example/known"],
  ["a browser without a subscription", () => browser("granted").known, marker],
  ["a phone", app, expect.stringMatching(/^apns:.+\/t1$/)],
])("%s rings for its present member alone, however the session before them ended", async (_what, open, endpoint) => {
  const known = open();
  storeToken(sessionOf("layla"));
  await enableDesktopNotifications({ promptIfDefault: false });
  const layla = ownCacheKey();
  await writeCachedConversations(layla, [{ id: "C-1" }]);
  await putOutboxMessage(layla, { cid: "C-1", clientTempId: "t", body: "I bring the keys" });
  known?.unsubscribe.mockClear();
  sent = standInHouse();

  storeToken(sessionOf("layla", "renewed"));
  await enableDesktopNotifications({ promptIfDefault: false });
  expect([told(UNSUBSCRIBE), await readCachedConversations(layla)]).toEqual([[], [{ id: "C-1" }]]);

  // The House hears of it as soon as it can.
  storeToken(sessionOf("daniel"));
  for (const unheard of [() => Promise.reject(new TypeError("Failed to fetch")), refused(504, "No answer.")]) {
    sent = standInHouse({ [UNSUBSCRIBE]: unheard });
    await enableDesktopNotifications({ promptIfDefault: false });
  }
  sent = standInHouse();
  const request = vi.spyOn(window, "fetch");
  await enableDesktopNotifications({ promptIfDefault: false });
  expect(sent.find(({ route }) => route === UNSUBSCRIBE)?.body).toEqual({ endpoint });
  // In the new member's name the House would leave the record as it is.
  const [, options] = request.mock.calls.find(([address]) => String(address).endsWith("push-unsubscribe")) ?? [];
  expect(new Headers(options?.headers).get("Authorization")).toBe("");
  expect(sent.at(-1)).toMatchObject({ route: SUBSCRIBE, body: { endpoint } });
  if (known) expect(known.unsubscribe).toHaveBeenCalled();
  expect(await readCachedConversations(layla)).toEqual([]);
  expect((await listOutboxMessages(layla)).map(({ body }) => body)).toEqual(["I bring the keys"]);
});

test("the mobile app registers its own device, and forgets with the session", async () => {
  sent = standInHouse({ [SUBSCRIBE]: { badge_count: 4, quick_reply_token: "quick" } });
  const bridge = {
    getNativePushRegistration: async () => ({ device_token: " t1 ", platform: "Android" }),
    configureQuickReply: vi.fn(),
    setBadgeCount: vi.fn(),
    clearVaultToken: vi.fn(() => {
      throw new Error("locked");
    }),
  };
  vi.stubGlobal("__ZORV_QENT_NATIVE__", bridge);
  const { endpoint } = await enableDesktopNotifications({ promptIfDefault: false });
  expect(endpoint).toMatch(/^fcm:\/\/.+\/t1$/);
  expect(told()).toMatchObject([
    { endpoint, transport: "fcm", device_token: "t1", platform: "android", mint_quick_reply_token: true },
  ]);
  expect(bridge.configureQuickReply).toHaveBeenCalledWith(expect.objectContaining({ quickReplyToken: "quick" }));
  expect(bridge.setBadgeCount).toHaveBeenLastCalledWith(4);

  const stop = clearPushStateOnSessionEnd();
  raise("zq:session-expired");
  expect(bridge.clearVaultToken).toHaveBeenCalledOnce();
  expect(bridge.setBadgeCount).toHaveBeenLastCalledWith(0);
  stop();
});

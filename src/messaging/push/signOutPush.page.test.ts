import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clearStoredSession, storeToken } from "../../session/sessionStore";
import { writeCachedConversations } from "../cache/messageCache";
import { syncAppBadge } from "./appBadge";
import { rememberPushEndpoint, storeDevice } from "./pushEndpoints";
import { disableDesktopNotificationsOnLogout, finishSignOut, signOutFinished, takeOverDevice } from "./signOutPush";

const told: unknown[] = [];
const marker = `browser://${location.origin}/local-notification`;

beforeEach(() => {
  told.length = 0;
  vi.stubGlobal("fetch", async (address: string, options: RequestInit) => {
    const headers = new Headers(options.headers);
    told.push([address, headers.get("Authorization"), JSON.parse(String(options.body)).endpoint, options.keepalive]);
    throw new TypeError("Failed to fetch");
  });
  storeToken("stored");
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  clearStoredSession();
});

const route = "https://house.example/notifications/push-unsubscribe";

test("the House hears of the endpoint at once, while the token is still known", async () => {
  rememberPushEndpoint("https://push.example/1");
  const done = disableDesktopNotificationsOnLogout({ apiBase: "https://house.example/" });
  clearStoredSession();
  expect(told).toEqual([[route, "Bearer stored", "https://push.example/1", true]]);
  await done;

  await disableDesktopNotificationsOnLogout({ apiBase: "https://house.example" });
  expect(told[1]).toEqual([route, "", marker, true]);
});

test("whatever the device has shown for its member goes with them, also without a sign-out", async () => {
  const shown = { close: vi.fn() };
  const registration = { getNotifications: async () => [shown] };
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(registration as never);
  await disableDesktopNotificationsOnLogout({ apiBase: "https://house.example" });
  expect(shown.close).toHaveBeenCalledOnce();

  storeDevice({ person: "somebody else", endpoint: "" });
  await takeOverDevice();
  expect(shown.close).toHaveBeenCalledTimes(2);
});

test("the browser's own subscription is cancelled, and told when the House may know it by another endpoint", async () => {
  const subscription = { endpoint: "https://push.example/2", unsubscribe: vi.fn(async () => true) };
  const registration = { pushManager: { getSubscription: async () => subscription } };
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(registration as never);

  await disableDesktopNotificationsOnLogout({ apiBase: "https://house.example", token: "given" });
  expect(told).toEqual([
    [route, "Bearer given", marker, true],
    [route, "Bearer given", "https://push.example/2", true],
  ]);
  rememberPushEndpoint("https://push.example/2");
  await disableDesktopNotificationsOnLogout({ apiBase: "https://house.example" });
  expect(told).toHaveLength(3);
  expect(subscription.unsubscribe).toHaveBeenCalledTimes(2);
});

/** How many conversations lie on the device, as it stands. */
const cached = () =>
  new Promise<number>((resolve) => {
    const opening = indexedDB.open("zq_mobile_msg_v4");
    opening.onsuccess = () => {
      const database = opening.result;
      const counting = database.transaction("conversations").objectStore("conversations").count();
      counting.onsuccess = () => resolve(counting.result);
      database.close();
    };
  });

test("what a page that was left couldn't finish the next one does, once", async () => {
  await writeCachedConversations("layla", [{ id: "c-1" }]);
  const unsubscribe = vi.fn((): Promise<boolean> => new Promise(() => {}));
  const subscription = { endpoint: "https://push.example/3", unsubscribe };
  const registration = { pushManager: { getSubscription: async () => subscription } };
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(registration as never);
  const opening = vi.spyOn(indexedDB, "open").mockReturnValue({} as never);
  void disableDesktopNotificationsOnLogout({ apiBase: "https://house.example" });
  await vi.waitFor(() => expect(unsubscribe).toHaveBeenCalledOnce());
  opening.mockRestore();
  expect(await cached()).toBe(1);

  unsubscribe.mockResolvedValue(true);
  for (const _start of ["next", "the one after"]) {
    finishSignOut();
    await signOutFinished();
    expect(unsubscribe).toHaveBeenCalledTimes(2);
  }
  expect(await cached()).toBe(0);
});

test.each([
  [{ token: " t1 ", platform: "iOS" }, "apns://example.zorvqent.app/t1"],
  [{ device_token: "t2", platform: "android" }, "fcm://example.zorvqent.app/t2"],
  [{ token: "t3", platform: "android", transport: "APNS" }, "apns://example.zorvqent.app/t3"],
  [{}, marker],
])("the mobile app's registration %j is known as %s", async (registration, endpoint) => {
  const bridge = {
    getNativePushRegistration: async () => registration,
    setBadgeCount: vi.fn(),
    clearVaultToken: vi.fn(() => {
      throw new Error("locked");
    }),
  };
  vi.stubGlobal("__ZORV_QENT_NATIVE__", bridge);
  await disableDesktopNotificationsOnLogout({ apiBase: "https://house.example" });
  expect(told).toEqual([[route, "Bearer stored", endpoint, true]]);
  expect(bridge.setBadgeCount).toHaveBeenCalledWith(0);
  expect(bridge.clearVaultToken).toHaveBeenCalledOnce();
});

test("the badge takes whole numbers, and is cleared by none", async () => {
  const set = vi.spyOn(navigator, "setAppBadge").mockRejectedValue(new Error("not installed"));
  const clear = vi.spyOn(navigator, "clearAppBadge").mockResolvedValue();
  expect([3.7, -2, "many", undefined].map(syncAppBadge)).toEqual([3, 0, 0, 0]);
  expect(set.mock.calls).toEqual([[3]]);
  expect(clear).toHaveBeenCalledTimes(3);
});

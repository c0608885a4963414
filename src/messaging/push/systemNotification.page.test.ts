import { afterEach, expect, test, vi } from "vitest";
import { showSeatSwitchGuard } from "../../session/seatSwitchGuard";
import { clearStoredSession } from "../../session/sessionStore";
import { readCachedConversations, writeCachedConversations } from "../cache/messageCache";
import { displayPushes } from "../worker/pushDisplay";
import { enableDesktopNotifications } from "./pushRegistration";
import { showDesktopNotification } from "./systemNotification";

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("what a page without a worker has shown for its member goes with them", async () => {
  const close = vi.fn();
  vi.stubGlobal(
    "Notification",
    class {
      static permission = "granted";
      close = close;
    },
  );
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(undefined);
  expect(await showDesktopNotification({ title: "Layla's offer" })).toBe(true);
  expect(close).not.toHaveBeenCalled();
  clearStoredSession();
  expect(close).toHaveBeenCalledOnce();
});

test("a press on a message's notification opens its conversation, in a window that is there or in a new one", async () => {
  vi.stubGlobal("Notification", { permission: "granted" });
  const showNotification = vi.fn(async (_title: string, _options: NotificationOptions) => {});
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue({ showNotification } as never);
  await showDesktopNotification({ target_panel_id: "messages", target_panel_filters: { conversation_id: "C-1" } });

  const terminal = { url: location.href, focus: async () => {}, postMessage: vi.fn() };
  const clients = { matchAll: vi.fn(async () => [terminal]), openWindow: vi.fn() };
  const worker = Object.assign(new EventTarget(), { location, clients });
  displayPushes(worker as never);
  const notification = { ...showNotification.mock.lastCall?.[1], close: () => {} };
  const press = () =>
    worker.dispatchEvent(Object.assign(new Event("notificationclick"), { notification, action: "", waitUntil() {} }));
  press();
  const opens = expect.objectContaining({ type: "zq:push-notification-click", conversation_id: "C-1" });
  await vi.waitFor(() => expect(terminal.postMessage).toHaveBeenCalledExactlyOnceWith(opens));
  clients.matchAll.mockResolvedValue([]);
  press();
  const address = `${location.origin}/?panel=messages&cid=C-1`;
  await vi.waitFor(() => expect(clients.openWindow).toHaveBeenCalledExactlyOnceWith(address));
});

test("a tab whose member is no longer the one who is signed in notifies of nothing, and keeps none of their conversations", async () => {
  vi.stubGlobal("Notification", { permission: "granted" });
  const showNotification = vi.fn(async () => {});
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue({ showNotification } as never);
  expect(await showDesktopNotification({ title: "Layla's offer" })).toBe(true);
  showSeatSwitchGuard(undefined, "switched", "client", () => {}, window);
  expect(await showDesktopNotification({ title: "Layla's terms" })).toBe(false);
  expect(showNotification).toHaveBeenCalledOnce();
  expect(await enableDesktopNotifications()).toEqual({ ok: false, permission: "granted" });
  await writeCachedConversations("layla", [{ id: "C-1" }]);
  expect(await readCachedConversations("layla")).toEqual([]);
});

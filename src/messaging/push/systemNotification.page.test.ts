import { afterEach, expect, test, vi } from "vitest";
import { showSeatSwitchGuard } from "../../session/seatSwitchGuard";
import { clearStoredSession } from "../../session/sessionStore";
import { readCachedConversations, writeCachedConversations } from "../cache/messageCache";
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

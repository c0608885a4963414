/*
 * Plays the site's worker by sending its messages to the page, and checks what the terminal, the
 * House and the app's badge make of them. The helper hears opens a terminal in the account, starts
 * the bridge and delivers one message; what it delivers and which further views exist are up to
 * the test. The bridge listens on the page's one service worker container, so stop has to run
 * before the next terminal is opened. The page's address is put back after each test, since
 * opening a conversation rewrites it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isCallSmall } from "../../meetings/launch/openCall";
import { standInHouse } from "../../session/standInHouse";
import { setPageViews } from "../../workspace/panels/pageViews";
import { createTerminalStore } from "../state/terminalStore";
import { bridgePushMessages } from "./pushBridge";
import { followViewHistory } from "./viewHistory";
import { goto } from "./viewRouting";

const address = window.location.href;
const setBadgeCount = vi.fn();
let stop = () => {};

beforeEach(() => {
  window.__ZORV_QENT_NATIVE__ = { setBadgeCount };
});
afterEach(() => {
  stop();
  delete window.__ZORV_QENT_NATIVE__;
  window.history.replaceState(null, "", address);
  vi.clearAllMocks();
  vi.unstubAllGlobals();
});

/** A terminal in its account, whose worker says this. */
function hears(data: unknown, ...views: string[]) {
  setPageViews([], ["concierge", "account", ...views]);
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" }, view: "account" });
  stop = bridgePushMessages(store);
  navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data }));
  return store;
}

const COUNT = "GET /notifications/badge-count";

// A count is rounded down and never shown below zero: 3.7 becomes 3, and -2 becomes 0. A count
// that is text or absent is no number, and the badge is then left as it was instead of being set
// to 0.
test.each([
  [3.7, 3],
  [-2, 0],
  [0, 0],
  ["3", undefined],
  [undefined, undefined],
])("a conversation read in its notification leaves %j unread: the badge says %j", async (badge_count, badge) => {
  const sent = standInHouse({ [COUNT]: { badge_count } });
  hears({ type: "zq:push-mark-read", conversation_id: "c/1" });
  // The order matters: the count is asked for after the House has taken the conversation as read,
  // or it would still include it.
  await vi.waitFor(() =>
    expect(sent.map(({ route }) => route)).toEqual(["POST /messaging/conversations/c%2F1/read", COUNT]),
  );
  if (badge === undefined) {
    // Nothing marks the end of a call that doesn't come, so the test allows it a short while.
    await new Promise((resolve) => setTimeout(resolve, 30));
    expect(setBadgeCount).not.toHaveBeenCalled();
  } else await vi.waitFor(() => expect(setBadgeCount).toHaveBeenCalledExactlyOnceWith(badge));
});

test("a pressed notification opens its conversation, where the terminal has any, and in sight of whoever is in a call", () => {
  isCallSmall.set(false);
  const click = { type: "zq:push-notification-click", conversation_id: "c/1" };
  expect(hears(click).get().view).toBe("account");
  stop();
  // The messages view exists here, so it is the missing conversation alone that keeps the terminal
  // in its account.
  expect(hears({ ...click, conversation_id: null }, "messages").get().view).toBe("account");
  stop();
  const { view, viewRequest } = hears({ ...click, action: "reply" }, "messages").get();
  expect([view, viewRequest?.record, viewRequest?.tab]).toEqual(["messages", "c/1", "reply"]);
  expect(isCallSmall.get()).toBe(true);
});

test("a conversation's address is that of its own view: neither the way back nor the concierge leads to it again", async () => {
  // A message of null names no conversation: the bridge starts, and nothing opens yet.
  const store = hears(null, "messages");
  const stopHistory = followViewHistory(store);
  const click = { type: "zq:push-notification-click", conversation_id: "c/1" };
  const press = async () => {
    navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data: click }));
    await vi.waitFor(() => expect(window.location.search).toBe("?panel=messages&cid=c%2F1"));
  };
  await press();
  window.history.back();
  await vi.waitFor(() => expect(store.get().view).toBe("account"));
  expect(window.location.search).not.toContain("cid");

  await press();
  goto(store, "concierge");
  // Looked at without waiting: the address must have lost both parts by the time goto returns.
  expect(window.location.search).not.toMatch(/cid|panel/);
  stopHistory();
});

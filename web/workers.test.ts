import { beforeEach, expect, test, vi } from "vitest";
import { DesktopPushServiceWorker } from "./client/workers/desktopPushWorker";
import { PwaServiceWorker } from "./client/workers/siteWorker";
import { GatePwaServiceWorker } from "./gate/workers/gateWorker";

// Each worker starts itself in the scope it is loaded in; the tests start them again in scopes of their own.
vi.hoisted(() => vi.stubGlobal("self", new EventTarget()));

const site = "https://client.zorvqent.example";
const badge = { setAppBadge: vi.fn(async () => {}), clearAppBadge: vi.fn(async () => {}) };

beforeEach(() => {
  vi.stubGlobal("navigator", badge);
  vi.clearAllMocks();
});

const openPage = (path = "/") => ({ url: site + path, focus: vi.fn(async () => {}), postMessage: vi.fn() });

function startWorker(worker: (scope: never) => void, pages: ReturnType<typeof openPage>[] = []) {
  const scope = Object.assign(new EventTarget(), {
    location: { origin: site },
    registration: { showNotification: vi.fn(async () => {}), getNotifications: vi.fn(async () => []) },
    clients: { matchAll: async () => pages, openWindow: vi.fn(async () => {}) },
  });
  worker(scope as never);
  const fire = async (name: string, about: object) => {
    const works: Promise<unknown>[] = [];
    scope.dispatchEvent(
      Object.assign(new Event(name), { waitUntil: (work: Promise<unknown>) => works.push(work) }, about),
    );
    await Promise.all(works);
  };
  return {
    push: async (text?: string) => {
      await fire("push", { data: text === undefined ? null : { text: () => text, json: () => JSON.parse(text) } });
      return scope.registration.showNotification.mock.lastCall as [string, NotificationOptions] | undefined;
    },
    click: async (data: object, action = "") => {
      const notification = { data, close: vi.fn() };
      await fire("notificationclick", { action, notification });
      expect(notification.close).toHaveBeenCalledOnce();
      return scope.clients.openWindow.mock.calls.flat();
    },
    asks: (request: { method?: string; url: string }) => {
      const respondWith = vi.fn((reply: Promise<unknown>) => reply.catch(() => {}));
      scope.dispatchEvent(
        Object.assign(new Event("fetch"), { respondWith, request: { method: "GET", mode: "no-cors", ...request } }),
      );
      return respondWith.mock.calls.length > 0;
    },
    getNotifications: scope.registration.getNotifications,
  };
}

test.each([
  [{ conversation_id: "a/b" }, { tag: "conv:a/b", renotify: true, url: "/?panel=messages&cid=a%2Fb" }],
  [
    { conversation_id: "7", tag: "offer", renotify: false },
    { tag: "offer", renotify: false },
  ],
  [
    { dedup_key: "k", id: "n", renotify: null },
    { tag: "k", renotify: true, url: "/", actions: [] },
  ],
  [
    { id: "n", url: "/listings" },
    { tag: "n", url: "/listings" },
  ],
  [{ id: 12 }, { tag: "12" }],
  [{ title: "", body: 7, target_panel_filters: "none" }, { tag: "zq-push" }],
])("the terminal shows the push %j as %j", async (payload, { url, ...expected }: Record<string, unknown>) => {
  const [title, shown] = (await startWorker(PwaServiceWorker).push(JSON.stringify(payload))) ?? [];
  expect(title).toBe("Zorv Qent Alert");
  expect(shown).toMatchObject({ body: "New activity in your Zorv Qent workspace.", ...expected });
  if (url) expect(shown?.data.url).toBe(url);
  expect(shown?.data.target_panel_filters).toEqual({});
});

test("a push's own fields travel with its notification, with an answer at hand in a conversation", async () => {
  const payload = { title: "Offer", body: "AED 40M", conversation_id: "7", amount: 40 };
  expect(await startWorker(DesktopPushServiceWorker).push(JSON.stringify(payload))).toEqual([
    "Offer",
    {
      body: "AED 40M",
      tag: "conv:7",
      renotify: true,
      actions: [
        { action: "reply", title: "Reply" },
        { action: "mark_read", title: "Mark Read" },
      ],
      data: { ...payload, id: null, target_panel_id: null, target_panel_filters: {}, url: "/?panel=messages&cid=7" },
    },
  ]);
});

test.each([
  [undefined, "Zorv Qent Alert", "New activity in your Zorv Qent workspace."],
  ["Plain words", "Zorv Qent", "Plain words"],
  ["null", "Zorv Qent Alert", "New activity in your Zorv Qent workspace."],
])("a push that holds %j is shown all the same", async (text, title, body) => {
  for (const worker of [PwaServiceWorker, GatePwaServiceWorker]) {
    expect(await startWorker(worker).push(text)).toEqual([title, expect.objectContaining({ body, tag: "zq-push" })]);
  }
});

test("messages read elsewhere take their notifications away and leave the badge right", async () => {
  const { push, getNotifications } = startWorker(PwaServiceWorker);
  badge.setAppBadge.mockRejectedValueOnce(new Error("not installed"));
  expect(await push('{"type":"badge_sync","badge_count":2,"conversation_id":"7"}')).toBeUndefined();
  expect(await push('{"type":"badge_sync","badge_count":-1}')).toBeUndefined();
  expect(getNotifications.mock.calls).toEqual([[{ tag: "conv:7" }], [{}]]);
  expect(badge.setAppBadge.mock.calls).toEqual([[2]]);
  expect(badge.clearAppBadge).toHaveBeenCalledOnce();
});

test("the gate shows every push, and only by its own tag", async () => {
  const push = { type: "badge_sync", badge_count: 2, tag: "offer", conversation_id: "7", id: "n", url: "/?view=x" };
  expect(await startWorker(GatePwaServiceWorker).push(JSON.stringify(push))).toEqual([
    "Zorv Qent Alert",
    {
      body: "New activity in your Zorv Qent workspace.",
      tag: "n",
      data: { id: "n", target_panel_id: null, target_panel_filters: {}, url: "/?view=x" },
    },
  ]);
  expect(badge.setAppBadge).not.toHaveBeenCalled();
});

test.each([
  [{ url: "/vault?x=1" }, `${site}/vault?x=1`, `${site}/vault?x=1`],
  [{}, `${site}/`, `${site}/`],
  [{ conversation_id: "a b" }, `${site}/?panel=messages&cid=a%20b`, `${site}/`],
  [{ url: "https://evil.test/", conversation_id: "7" }, `${site}/?panel=messages&cid=7`, "/"],
  [{ url: "javascript:alert(1)" }, `${site}/`, "/"],
  [{ url: "https://desk.zorvqent.example/x" }, `${site}/`, "https://desk.zorvqent.example/x"],
  [{ url: "https://[", conversation_id: "7" }, "/?panel=messages&cid=7", "/"],
])("a click on %j opens %s from the terminal and %s from the gate", async (data, terminal, gate) => {
  expect(await startWorker(PwaServiceWorker).click(data)).toEqual([terminal]);
  expect(await startWorker(GatePwaServiceWorker).click(data)).toEqual([gate]);
});

test.each([{ conversation_id: 7 }, { target_panel_filters: { conversation_id: 7 } }])(
  "a press on the push %j opens its conversation, in a terminal that is open or in a new one",
  async (payload) => {
    const shown = await startWorker(PwaServiceWorker).push(JSON.stringify(payload));
    const { data } = shown?.[1] ?? {};
    expect(await startWorker(PwaServiceWorker).click(data)).toEqual([`${site}/?panel=messages&cid=7`]);
    const page = openPage();
    await startWorker(PwaServiceWorker, [page]).click(data);
    expect(page.postMessage).toHaveBeenCalledWith(expect.objectContaining({ conversation_id: "7" }));
  },
);

test("a click goes to the first open window that can come to the front, and never to a call", async () => {
  const call = openPage("/meet/r-1?t=x");
  const pages = [openPage(), openPage(), openPage()];
  pages[0]?.focus.mockRejectedValue(new Error("hidden"));
  const notification = { conversation_id: "7" };
  expect(await startWorker(PwaServiceWorker, [call, ...pages]).click(notification, "reply")).toEqual([]);
  expect(call.focus).not.toHaveBeenCalled();
  expect(pages.map((page) => page.postMessage.mock.calls)).toEqual([
    [],
    [[{ type: "zq:push-notification-click", action: "reply", conversation_id: "7", notification }]],
    [],
  ]);
  await startWorker(GatePwaServiceWorker, pages).click(notification);
  expect(pages[1]?.postMessage).toHaveBeenLastCalledWith({ type: "zq:push-notification-click", notification });
});

test("marking a conversation as read tells every window and disturbs none", async () => {
  const pages = [openPage(), openPage()];
  expect(await startWorker(PwaServiceWorker, pages).click({ conversation_id: "7" }, "mark_read")).toEqual([]);
  for (const page of pages) {
    expect(page.postMessage.mock.calls).toEqual([[{ type: "zq:push-mark-read", conversation_id: "7" }]]);
    expect(page.focus).not.toHaveBeenCalled();
  }
  expect(await startWorker(PwaServiceWorker).click({ conversation_id: "7" }, "mark_read")).toEqual([
    `${site}/?panel=messages&cid=7`,
  ]);
});

test.each([
  [{ url: `${site}/assets/app.js` }, true, true],
  [{ url: `${site}/api` }, true, true],
  [{ url: `${site}/api/auth/me` }, false, false],
  [{ url: `${site}/healthy` }, false, false],
  [{ url: `${site}/house/x` }, false, true],
  [{ url: `${site}/notifications/x` }, false, true],
  [{ url: `${site}/`, method: "POST" }, false, false],
  [{ url: "https://fonts.example/a.woff2" }, false, false],
])("the request %j passes through the terminal's worker: %s, the gate's: %s", (request, terminal, gate) => {
  vi.stubGlobal("fetch", async () => new Response());
  expect(startWorker(PwaServiceWorker).asks(request)).toBe(terminal);
  expect(startWorker(GatePwaServiceWorker).asks(request)).toBe(gate);
});

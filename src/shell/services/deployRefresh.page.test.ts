import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DEPLOY_REFRESH_BANNER_ID, startDeployRefreshWatcher } from "./deployRefresh";

const builtPage = (script: string) =>
  `<!doctype html><script src="/assets/early.js"></script>
   <SCRIPT crossorigin src="/assets/${script}" type="module"></SCRIPT><div id="root"></div>`;

const answerWith = (text: string, ok = true) => ({ ok, text: async () => text }) as Response;

const reload = vi.fn();
const request = vi.fn(async (_address: string) => answerWith(builtPage("terminal-a.js")));
const deploy = (script: string) => request.mockImplementation(async () => answerWith(builtPage(script)));
const banner = () => document.getElementById(DEPLOY_REFRESH_BANNER_ID);

let page: EventTarget;
let remove = () => {};

/** Watches a page whose document runs the given build; its window is a stand-in, for it must not really reload. */
function watch(native = {}) {
  page = Object.assign(new EventTarget(), { location: { reload } }, native);
  remove = startDeployRefreshWatcher({
    window: page as unknown as Window,
    document,
    request: request as unknown as typeof fetch,
  });
}

async function pass(milliseconds: number) {
  await vi.advanceTimersByTimeAsync(milliseconds);
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-12-22T10:00:00Z") });
  // A script that was parsed apart from the page is named in it without being loaded.
  const script = new DOMParser().parseFromString(builtPage("terminal-a.js"), "text/html").querySelectorAll("script")[1];
  if (script) document.head.append(document.adoptNode(script));
});

afterEach(() => {
  remove();
  banner()?.remove();
  document.querySelector('script[src*="/assets/"]')?.remove();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  deploy("terminal-a.js");
  request.mockClear();
  reload.mockClear();
});

test("a new build is offered once it is live, and then no longer looked for", async () => {
  watch();
  for (const event of ["focus", "zq:window-focus"]) page.dispatchEvent(new Event(event));
  page.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  document.dispatchEvent(new Event("visibilitychange"));
  await pass(0);
  expect(request).toHaveBeenCalledExactlyOnceWith("/", { cache: "no-store" });
  expect(banner()).toBeNull();

  deploy("terminal-b.js");
  await pass(300_000);
  expect(banner()).toHaveTextContent("A NEW VERSION OF ZORV QENT IS LIVE — REFRESH TO USE IT");
  await pass(900_000);
  page.dispatchEvent(new Event("focus"));
  expect(request).toHaveBeenCalledTimes(2);

  banner()?.querySelector("button")?.click();
  expect(reload).toHaveBeenCalledOnce();
});

test("a page that stays though a part of it is missing has a new build looked for at once", async () => {
  deploy("terminal-b.js");
  watch();
  page.dispatchEvent(new Event("zorv:part-missing"));
  await pass(0);
  expect(banner()).not.toBeNull();
});

test.each([
  ["a failing site", async () => answerWith(builtPage("terminal-b.js"), false)],
  ["no connection", async () => Promise.reject(new TypeError("offline"))],
  ["a page of another kind", async () => answerWith("<h1>Sign in to this network</h1>")],
])("%s is no new build", async (_what, answer) => {
  request.mockImplementation(answer);
  watch();
  await pass(300_000);
  expect(request).toHaveBeenCalledOnce();
  expect(banner()).toBeNull();
});

test("an app looks sooner, past every cache, and refreshes even if its caches stay", async () => {
  vi.stubGlobal("caches", { keys: () => Promise.reject(new Error("refused")) });
  deploy("terminal-b.js");
  watch({ __ZORV_QENT_NATIVE__: {} });
  await pass(4_000);
  expect(request).toHaveBeenCalledExactlyOnceWith(`/?_zq_ts=${Date.now()}`, { cache: "no-store" });
  banner()?.querySelector("button")?.click();
  await pass(0);
  expect(reload).toHaveBeenCalledOnce();
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { deployment } from "../../shell/deploymentSettings";
import { hearPortalFrame } from "./gateFrameMessages";
import { restoreStandalonePortalSession, STANDALONE_SESSION_KEY } from "./standalonePortalSession";

const address = location.href;
const clientPortal = "http://localhost:5190";
const publicSite = `https://www.${deployment.portalDomain}`;
const listeners = { onLeave: vi.fn(), onPortal: vi.fn() };
let stop = () => {};

const say = (data: unknown, origin = clientPortal) =>
  window.dispatchEvent(new MessageEvent("message", { origin, data }));
const stored = () => JSON.parse(localStorage.getItem(STANDALONE_SESSION_KEY) ?? "null");
const runAs = (mode: string) =>
  vi.stubGlobal("matchMedia", (query: string) => ({ matches: query === `(display-mode: ${mode})` }));

beforeEach(() => {
  localStorage.clear();
  stop = hearPortalFrame(listeners);
});

afterEach(() => {
  stop();
  history.replaceState(null, "", address);
  vi.unstubAllGlobals();
  vi.resetAllMocks();
});

test("another portal's code opens that portal, now and at the next start", () => {
  runAs("standalone");
  say({ type: "zq:standalone-auth", portal: "broker", token: "t1" });
  const handover = { portal: "broker", token: "t1", searchPart: "" };
  expect(listeners.onPortal).toHaveBeenCalledExactlyOnceWith(handover);
  expect(restoreStandalonePortalSession()).toEqual({ ...handover, nonce: 0 });
});

test("a renewed token waits for the next start and keeps the query", () => {
  say({ type: "zq:standalone-token-refresh", portal: "client", token: "t1" });
  expect(stored()).toEqual({ portal: "client", token: "t1", searchPart: "" });

  localStorage.setItem(STANDALONE_SESSION_KEY, '{"portal":"client","token":"t1","searchPart":"thread=7"}');
  say({ type: "zq:standalone-token-refresh", portal: "client", token: "t2" });
  expect(stored()).toEqual({ portal: "client", token: "t2", searchPart: "thread=7" });
  expect(listeners.onPortal).not.toHaveBeenCalled();
});

test("leaving the portal forgets it, and tells whether the terms were declined", () => {
  say({ type: "zq:standalone-auth", portal: "client", token: "t" });
  say({ type: "zq:standalone-logout" });
  say({ type: "zq:standalone-logout", declined: true });
  expect(stored()).toBeNull();
  expect(listeners.onLeave.mock.calls).toEqual([[false], [true]]);
});

test.each([
  ["another site", { type: "zq:standalone-logout" }, "https://evil.example"],
  ["a session of the public site", { type: "zq:standalone-auth", portal: "client", token: "t" }, publicSite],
  ["a portal we don't have", { type: "zq:standalone-auth", portal: "gate", token: "t" }, clientPortal],
  ["no object", "zq:standalone-logout", clientPortal],
])("a message from or with %s is ignored", (_what, message, origin) => {
  say(message, origin);
  expect([listeners.onLeave, listeners.onPortal].flatMap((each) => each.mock.calls)).toEqual([]);
});

test("the gate opens outside links for the portal, and only safe ones", () => {
  const open = vi.fn();
  vi.stubGlobal("open", open);
  vi.stubGlobal("parent", window);
  say({ type: "ZORV_OPEN_EXTERNAL_URL", url: "javascript:alert(1)" });
  say({ type: "ZORV_OPEN_EXTERNAL_URL", url: "https://news.example/" }, "https://evil.example");
  expect(open).not.toHaveBeenCalled();
  say({ type: "ZORV_OPEN_EXTERNAL_URL", url: "https://news.example/" });
  expect(open).toHaveBeenCalledExactlyOnceWith("https://news.example/", "_blank", "noopener,noreferrer");
});

test("the last portal opens at the start of the installed gate only, and not before a mailed link", () => {
  localStorage.setItem(STANDALONE_SESSION_KEY, '{"portal":"client","token":7,"searchPart":"?install=1&thread=7"}');
  const restored = { portal: "client", token: "", searchPart: "thread=7", nonce: 0 };
  runAs("browser");
  expect(restoreStandalonePortalSession()).toBeNull();
  runAs("fullscreen");
  for (const [query, session] of [
    ["?reveal=r", null],
    ["?invite=i", null],
    ["?magic=m", null],
    ["?reset=r", null],
    ["?declined=1", null],
    ["?confirm_request=c&reveal=", restored],
  ]) {
    history.replaceState(null, "", String(query));
    expect(restoreStandalonePortalSession(), String(query)).toEqual(session);
  }
  for (const unusable of ["{", "[]", '{"portal":"gate"}']) {
    localStorage.setItem(STANDALONE_SESSION_KEY, unusable);
    expect(restoreStandalonePortalSession()).toBeNull();
  }
});

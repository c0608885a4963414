import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  checkIsStandalone,
  EMBEDDED_STANDALONE_KEY,
  isEmbeddedStandalone,
  isFramedStandalone,
  isStandaloneApp,
} from "./displayMode";

const address = location.href;

/** The test page itself lies in a frame; a page that is its own parent doesn't. */
const leaveFrame = () => vi.stubGlobal("parent", window);

beforeEach(() => sessionStorage.removeItem(EMBEDDED_STANDALONE_KEY));

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  history.replaceState(null, "", address);
});

test("a portal in the gate's frame still knows it after a reload without the parameter", () => {
  expect(isFramedStandalone()).toBe(false);
  history.replaceState(null, "", "?standalone=1");
  expect([isStandaloneApp(), isFramedStandalone()]).toEqual([true, true]);
  history.replaceState(null, "", address);
  expect([isStandaloneApp(), isFramedStandalone()]).toEqual([true, true]);

  leaveFrame();
  expect([isStandaloneApp(), isFramedStandalone()]).toEqual([false, false]);
});

test("the parameter alone makes no app of a browser tab", () => {
  leaveFrame();
  history.replaceState(null, "", "?standalone=1");
  expect(isEmbeddedStandalone()).toBe(false);
  expect(sessionStorage.getItem(EMBEDDED_STANDALONE_KEY)).toBeNull();
});

const showAs = (mode: string) => () =>
  vi.stubGlobal("matchMedia", (query: string) => ({ matches: query === `(display-mode: ${mode})` }));
const startFromHomeScreen = (flag: unknown) => () => vi.stubGlobal("navigator", { standalone: flag });

test.each([
  ["a browser tab", () => {}, false, false],
  ["an installed app", showAs("standalone"), true, true],
  ["a full-screen app", showAs("fullscreen"), true, true],
  ["a home-screen app", startFromHomeScreen(true), true, true],
  ["a browser with another value in that place", startFromHomeScreen("yes"), false, false],
  ["the desktop shell", () => vi.stubGlobal("__ZORV_DESKTOP__", { invoke: async () => true }), true, true],
  [
    "a wrapping Android app",
    () => vi.spyOn(document, "referrer", "get").mockReturnValue("android-app://example.zorvqent.app/"),
    true,
    true,
  ],
  ["the packaged mobile app", () => vi.stubGlobal("__ZORV_QENT_NATIVE__", {}), false, true],
])("%s: standalone %s", (_where, begin, standalone, app) => {
  leaveFrame();
  begin();
  expect([isStandaloneApp(), checkIsStandalone()]).toEqual([standalone, app]);
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { hear } from "../houseEvents";
import {
  getViewportCalibrationMetrics,
  installViewportCalibration,
  recalibrateViewport,
  type ViewportMetrics,
} from "./viewportCalibration";
import { ensureViewportProbe } from "./viewportProbe";

const LAYOUT_HEIGHT = 800;
const address = location.href;
const root = document.documentElement;

const see = (height: number, more = {}) =>
  vi.stubGlobal("visualViewport", Object.assign(new EventTarget(), { height, scale: 1, offsetTop: 0, ...more }));
const coverTop = (pixels: number) => ensureViewportProbe()?.style.setProperty("padding-top", `${pixels}px`);
const written = (name: string) => root.style.getPropertyValue(name);

/** Begins as a page that has just been loaded. */
function loadAgain(search = ""): ViewportMetrics {
  history.replaceState(null, "", search || address);
  window.__zqViewportCalibrationInstalled = false;
  return getViewportCalibrationMetrics();
}

beforeEach(() => {
  ensureViewportProbe()?.style.setProperty("height", `${LAYOUT_HEIGHT}px`);
  see(LAYOUT_HEIGHT);
  loadAgain();
});

afterEach(() => {
  ensureViewportProbe()?.remove();
  document.body.replaceChildren();
  history.replaceState(null, "", address);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test("a keyboard that hides more than 120 pixels makes the page smaller", () => {
  see(LAYOUT_HEIGHT - 120, { offsetTop: 30 });
  expect(recalibrateViewport()).toMatchObject({ keyboardOpen: false, fixedHeight: 800 });
  expect([written("--zq-app-height"), written("--zq-vv-offset-top")]).toEqual(["100dvh", "0px"]);
  expect(written("--zq-composer-safe-bottom")).toContain("var(--zq-safe-bottom");
  expect(root).not.toHaveAttribute("data-zq-kbd");

  see(LAYOUT_HEIGHT - 121, { offsetTop: 30 });
  expect(recalibrateViewport()).toMatchObject({ keyboardOpen: true, appHeight: 679 });
  expect([written("--zq-app-height"), written("--zq-vv-offset-top")]).toEqual(["679px", "30px"]);
  expect(written("--zq-composer-safe-bottom")).toBe("0px");
  expect(root).toHaveAttribute("data-zq-kbd", "open");
  expect(root).not.toHaveAttribute("data-zq-low");

  see(LAYOUT_HEIGHT - 400);
  recalibrateViewport();
  expect(root).toHaveAttribute("data-zq-low");
});

test("zooming in is no keyboard", () => {
  see(LAYOUT_HEIGHT / 2, { scale: 2 });
  expect(recalibrateViewport()).toMatchObject({ keyboardOpen: false, appHeight: 800 });
});

test("a status bar over the page takes no height away, also while a keyboard is open", () => {
  coverTop(44);
  see(LAYOUT_HEIGHT - 47);
  expect(recalibrateViewport()).toMatchObject({ appHeight: 800, safeTop: 44 });
  expect(written("--zq-app-height")).toBe("800px");
  expect(written("--zq-safe-top")).toBe("44px");

  document.body.innerHTML = "<input>";
  document.querySelector("input")?.focus();
  see(LAYOUT_HEIGHT - 347);
  expect(recalibrateViewport()).toMatchObject({ appHeight: 500, keyboardOpen: true });

  document.querySelector("input")?.blur();
  see(LAYOUT_HEIGHT);
  recalibrateViewport();
  expect(written("--zq-app-height")).toBe("100dvh");
});

test("who turns the device while writing still sees the field", async () => {
  const orientation = new EventTarget();
  vi.stubGlobal("matchMedia", (query: string) => (query.includes("orientation") ? orientation : new EventTarget()));
  loadAgain();
  document.body.innerHTML = '<div style="height: 200px; overflow: auto"><p style="height: 900px"></p><input></div>';
  const [view, field] = [document.querySelector("div"), document.querySelector("input")];
  field?.focus({ preventScroll: true });
  expect(view?.scrollTop).toBe(0);
  orientation.dispatchEvent(new Event("change"));
  await vi.waitFor(() => expect(view?.scrollTop).toBeGreaterThan(700));
});

test("Android's full screen keeps room for its status bar", () => {
  vi.stubGlobal("navigator", { userAgent: "Android 14", maxTouchPoints: 5 });
  vi.stubGlobal("matchMedia", (query: string) => ({ matches: query === "(display-mode: fullscreen)" }));
  expect(recalibrateViewport()).toMatchObject({ safeTop: 32, isAndroidFullscreen: true });
});

test("the gate's insets arrive by address, then by message from the parent alone", () => {
  expect(loadAgain("?standalone=1&sat=44&sab=900")).toMatchObject({ safeTop: 44, safeBottom: 160 });

  const changes = vi.fn();
  const stop = hear("zq:viewport-calibrated", changes);
  const send = (source: Window, origin: string, top: number) =>
    window.dispatchEvent(
      new MessageEvent("message", { source, origin, data: { type: "zq:standalone-safe-area", top, left: "7" } }),
    );
  send(window, "http://localhost:5195", 50);
  send(window.parent, "https://evil.example", 50);
  expect(changes).not.toHaveBeenCalled();

  send(window.parent, "http://localhost:5195", 50);
  send(window.parent, "http://localhost:5195", 50);
  expect(changes).toHaveBeenCalledOnce();
  expect(changes).toHaveBeenCalledWith(expect.objectContaining({ safeTop: 50, safeBottom: 0, safeLeft: 7 }));
  stop();
});

test("the page is measured again once a keyboard has had time to open", () => {
  vi.useFakeTimers();
  document.body.innerHTML = "<textarea></textarea>";
  document.querySelector("textarea")?.focus();
  vi.advanceTimersByTime(60);
  see(500);
  vi.advanceTimersByTime(200);
  expect(getViewportCalibrationMetrics().keyboardOpen).toBe(true);
});

test("a scrolled window returns to its top unless told otherwise", () => {
  document.body.innerHTML = '<div style="height: 5000px"></div>';
  installViewportCalibration({ lockWindowScroll: false });
  window.scrollTo(0, 400);
  recalibrateViewport();
  expect(window.scrollY).toBe(400);
  installViewportCalibration({ lockWindowScroll: true });
  expect(window.scrollY).toBe(0);
});

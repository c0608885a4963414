import { checkIsAndroid } from "../deviceTests";
import { isFramedPage, matchesDisplayMode } from "../displayMode";
import { raise } from "../houseEvents";
import { clampInset, isTrustedZorvOrigin, readParentSafeAreaParams, type SafeInsets } from "./parentSafeArea";
import { isEditableElementFocused, measureLayout } from "./viewportProbe";

/** The least top inset in Android's full screen, where the system reports none for its status bar. */
const ANDROID_FULLSCREEN_TOP_INSET = 32;
/** A keyboard counts as open when it hides more than this of the layout. */
const KEYBOARD_OPEN_THRESHOLD_PX = 120;
/** Below this height, as on a phone on its side or above a tablet's keyboard, views do without what only explains. */
const LOW_BELOW_PX = 480;
/** How far a difference in height may lie from the top inset and still be the status bar. */
const STATUS_BAR_TOLERANCE_PX = 8;
/** A difference up to this is none. */
const NO_OFFSET_TOLERANCE_PX = 2;

/** What views may lay themselves out against, in whole pixels. */
export interface ViewportMetrics {
  /** The height that is usable now, above an open keyboard. */
  appHeight: number;
  /** The height of the layout, keyboard or not. */
  fixedHeight: number;
  safeTop: number;
  safeRight: number;
  safeBottom: number;
  safeLeft: number;
  keyboardOpen: boolean;
  isAndroidFullscreen: boolean;
}

declare module "../houseEvents" {
  interface HouseEvents {
    /** The measured viewport has changed. */
    "zq:viewport-calibrated": ViewportMetrics;
  }
}

declare global {
  interface Window {
    __zqViewportCalibrationInstalled?: boolean;
    __zqViewportMetrics?: ViewportMetrics;
    __zqRecalibrateViewport?: () => ViewportMetrics;
  }
}

const viewportCalibrationState = {
  metrics: {
    appHeight: 0,
    fixedHeight: 0,
    safeTop: 0,
    safeRight: 0,
    safeBottom: 0,
    safeLeft: 0,
    keyboardOpen: false,
    isAndroidFullscreen: false,
  } as ViewportMetrics,
  /** How much of the layout the visual viewport leaves out because a status bar lies over the page. */
  vvStatusBarOffset: 0,
  lockWindowScroll: true,
  /** The insets of the gate that frames this page. */
  parentSafe: { top: 0, right: 0, bottom: 0, left: 0 } as SafeInsets,
};

/** Whether an Android browser shows the page in full screen. */
export function isAndroidFullscreen(): boolean {
  return checkIsAndroid() && matchesDisplayMode("fullscreen");
}

/** What a member has enlarged moves under their fingers: the page stays where it is. */
const isEnlarged = () => (window.visualViewport?.scale ?? 1) > 1.01;

/** The height that the member sees, or nothing where the browser doesn't tell. */
function readVisibleHeight(): number | undefined {
  const { height = 0, scale = 1 } = window.visualViewport ?? {};
  // Zooming in shows less of the page, but leaves it as much room.
  const visible = height * scale;
  return Number.isFinite(visible) && visible > 0 ? visible : undefined;
}

function nextStatusBarOffset(layoutHeight: number, visibleHeight: number | undefined, deviceTop: number): number {
  const { vvStatusBarOffset } = viewportCalibrationState;
  if (deviceTop === 0 || visibleHeight === undefined) return 0;
  const difference = layoutHeight - visibleHeight;
  const isStatusBar = difference > 0 && Math.abs(difference - deviceTop) <= STATUS_BAR_TOLERANCE_PX;
  // While the member types, the difference may be the keyboard's, so a known offset stands.
  if (isEditableElementFocused()) {
    return vvStatusBarOffset === 0 && isStatusBar ? Math.round(difference) : vvStatusBarOffset;
  }
  if (isStatusBar) return Math.round(difference);
  return Math.abs(difference) <= NO_OFFSET_TOLERANCE_PX ? 0 : vvStatusBarOffset;
}

function measureViewport(): ViewportMetrics {
  const { height: fixedHeight, insets: device } = measureLayout();
  const { parentSafe } = viewportCalibrationState;
  const visibleHeight = readVisibleHeight();
  const offset = nextStatusBarOffset(fixedHeight, visibleHeight, device.top);
  viewportCalibrationState.vvStatusBarOffset = offset;
  const fullscreen = isAndroidFullscreen();
  const appHeight =
    visibleHeight === undefined ? fixedHeight : Math.min(fixedHeight, Math.max(1, Math.round(visibleHeight + offset)));
  return {
    appHeight,
    fixedHeight,
    safeTop: Math.max(device.top, parentSafe.top, fullscreen ? ANDROID_FULLSCREEN_TOP_INSET : 0),
    safeRight: Math.max(device.right, parentSafe.right),
    safeBottom: Math.max(device.bottom, parentSafe.bottom),
    safeLeft: Math.max(device.left, parentSafe.left),
    keyboardOpen: fixedHeight - appHeight > KEYBOARD_OPEN_THRESHOLD_PX,
    isAndroidFullscreen: fullscreen,
  };
}

/** Writes what the styles of every view read off the root element. */
function writeStyles(root: HTMLElement, metrics: ViewportMetrics): void {
  const { appHeight, keyboardOpen } = metrics;
  const set = (name: string, value: string) => root.style.setProperty(name, value);

  const measured = keyboardOpen || viewportCalibrationState.vvStatusBarOffset > 0;
  if (!measured && CSS.supports("height", "100dvh")) set("--zq-app-height", "100dvh");
  else if (appHeight > 0) set("--zq-app-height", `${appHeight}px`);

  const offsetTop = keyboardOpen && !isEnlarged() ? Math.round(window.visualViewport?.offsetTop ?? 0) : 0;
  set("--zq-vv-offset-top", `${Math.max(0, offsetTop)}px`);

  const inset = (side: string, pixels: number) =>
    set(`--zq-safe-${side}`, pixels > 0 ? `${pixels}px` : `env(safe-area-inset-${side}, 0px)`);
  inset("top", metrics.safeTop);
  inset("right", metrics.safeRight);
  inset("bottom", metrics.safeBottom);
  inset("left", metrics.safeLeft);
  // The keyboard covers the bar at the bottom edge that the composer otherwise keeps clear of.
  set("--zq-composer-safe-bottom", keyboardOpen ? "0px" : "var(--zq-safe-bottom, env(safe-area-inset-bottom, 0px))");
  if (keyboardOpen) root.setAttribute("data-zq-kbd", "open");
  else root.removeAttribute("data-zq-kbd");
  root.toggleAttribute("data-zq-low", appHeight > 0 && appHeight < LOW_BELOW_PX);
}

function calibrate(): ViewportMetrics {
  const root = document.documentElement;
  const before = viewportCalibrationState.metrics;
  if (!root) return before;
  const metrics = measureViewport();
  const isScrolled = window.scrollX !== 0 || window.scrollY !== 0;
  if (viewportCalibrationState.lockWindowScroll && isScrolled && !isEnlarged()) window.scrollTo(0, 0);
  writeStyles(root, metrics);
  viewportCalibrationState.metrics = metrics;
  window.__zqViewportMetrics = metrics;
  // A keyboard may leave less than the height that a view needs, and the field in what is scrolled away.
  if (metrics.appHeight < before.appHeight) showFocusedField();
  const names = Object.keys(metrics) as (keyof ViewportMetrics)[];
  if (names.some((name) => metrics[name] !== before[name])) raise("zq:viewport-calibrated", metrics);
  return metrics;
}

/** Takes the insets that the gate sends to the portal in its frame. */
function onParentMessage({ source, origin, data }: MessageEvent<unknown>): void {
  if (!isFramedPage() || source !== window.parent || !isTrustedZorvOrigin(origin)) return;
  const message: Record<string, unknown> = Object(data);
  if (message.type !== "zq:standalone-safe-area") return;
  viewportCalibrationState.parentSafe = {
    top: clampInset(message.top),
    right: clampInset(message.right),
    bottom: clampInset(message.bottom),
    left: clampInset(message.left),
  };
  calibrate();
}

function showFocusedField(): void {
  if (isEditableElementFocused()) document.activeElement?.scrollIntoView({ block: "nearest" });
}

function listenForChanges(): void {
  const calibrateAfter =
    (...delays: number[]) =>
    () => {
      for (const delay of delays) setTimeout(calibrate, delay);
    };
  const listen = (target: EventTarget | null | undefined, event: string, listener: () => void) =>
    target?.addEventListener(event, listener, { passive: true });

  let frame = 0;
  listen(window, "resize", () => {
    calibrate();
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(calibrate);
  });
  listen(window, "orientationchange", calibrate);
  listen(window, "orientationchange", calibrateAfter(120, 320));
  // A keyboard slides in and out after the focus has moved.
  listen(window, "focusin", calibrateAfter(50, 250));
  listen(window, "focusout", calibrateAfter(80, 300));
  listen(window.visualViewport, "resize", calibrate);
  listen(window.visualViewport, "scroll", calibrate);
  listen(window.matchMedia?.("(display-mode: fullscreen)"), "change", calibrate);
  // Turned while the member writes, the new lines may have put the field out of sight.
  listen(window.matchMedia?.("(orientation: portrait)"), "change", () => setTimeout(showFocusedField, 350));
  window.addEventListener("message", onParentMessage, { passive: true });
  if (document.readyState === "loading") listen(document, "DOMContentLoaded", calibrate);
}

/** Measures the viewport now and after every change, once per page; a later call only measures again. */
export function installViewportCalibration({ lockWindowScroll }: { lockWindowScroll?: boolean } = {}): void {
  if (lockWindowScroll !== undefined) viewportCalibrationState.lockWindowScroll = lockWindowScroll;
  if (typeof window === "undefined" || typeof document === "undefined") return;
  if (!window.__zqViewportCalibrationInstalled) {
    window.__zqViewportCalibrationInstalled = true;
    window.__zqRecalibrateViewport = recalibrateViewport;
    viewportCalibrationState.parentSafe = readParentSafeAreaParams();
    listenForChanges();
  }
  calibrate();
}

/** The viewport as last measured. */
export function getViewportCalibrationMetrics(): ViewportMetrics {
  if (!globalThis.window?.__zqViewportCalibrationInstalled) installViewportCalibration();
  return viewportCalibrationState.metrics;
}

/** Measures the viewport now. */
export function recalibrateViewport(): ViewportMetrics {
  installViewportCalibration();
  return viewportCalibrationState.metrics;
}

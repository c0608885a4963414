import { tabStorage } from "./browserStorage";
import { isDesktopShell } from "./desktopShell";
import { getNativeBridge } from "./nativeBridge";

declare global {
  interface Navigator {
    /** Only Safari's engine has it. */
    standalone?: boolean;
  }
}

/** Per tab: "1" once the page was opened in the gate's portal frame. It outlives sign-out. */
export const EMBEDDED_STANDALONE_KEY = "zq_embedded_standalone";

/** Whether the page lies in a frame of another page. */
export function isFramedPage(page: Window | undefined = globalThis.window): boolean {
  return page !== undefined && page.parent !== page;
}

/** Whether the address says that the gate, run as an installed app, shows this page in its portal frame. */
export function hasStandaloneParameter(): boolean {
  return new URLSearchParams(globalThis.location?.search).get("standalone") === "1";
}

/** Lets a portal that reloads inside the gate's frame still know where it runs. */
export function rememberEmbeddedStandalone(): void {
  tabStorage.write(EMBEDDED_STANDALONE_KEY, "1");
}

/** Whether the page runs in the gate's portal frame. */
export function isEmbeddedStandalone(): boolean {
  if (!isFramedPage()) return false;
  if (hasStandaloneParameter()) {
    rememberEmbeddedStandalone();
    return true;
  }
  return tabStorage.read(EMBEDDED_STANDALONE_KEY) === "1";
}

export function matchesDisplayMode(mode: "standalone" | "fullscreen"): boolean {
  try {
    return window.matchMedia(`(display-mode: ${mode})`).matches;
  } catch {
    return false;
  }
}

/** Whether the page was started from the home screen of an iOS device, or from a Mac's Dock. */
export function isStartedFromHomeScreen(): boolean {
  return globalThis.window?.navigator.standalone === true;
}

/** Whether an Android app that wraps the site opened the page. */
export function isOpenedByAndroidApp(): boolean {
  return globalThis.window?.document.referrer.includes("android-app://") ?? false;
}

/** Whether the page runs as an installed app, in the gate's portal frame or in the desktop shell. */
export function isStandaloneApp(): boolean {
  return (
    isEmbeddedStandalone() ||
    matchesDisplayMode("standalone") ||
    matchesDisplayMode("fullscreen") ||
    isStartedFromHomeScreen() ||
    isDesktopShell() ||
    isOpenedByAndroidApp()
  );
}

/** Whether the page runs as an app of any kind, the packaged mobile app included, rather than in a browser tab. */
export function checkIsStandalone(): boolean {
  return getNativeBridge() !== undefined || isStandaloneApp();
}

/** Whether signing in and leaving go to the gate by frame message instead of by navigation. */
export function isFramedStandalone(): boolean {
  return isFramedPage() && isStandaloneApp();
}

// The parameter may be gone from the address by the time somebody asks.
isEmbeddedStandalone();

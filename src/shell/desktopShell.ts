import { getNativeBridge } from "./nativeBridge";

interface DesktopCommands {
  invoke(command: string, details?: Record<string, unknown>): Promise<unknown>;
}

declare global {
  interface Window {
    /** The desktop shell puts one of these two into the page; which one depends on its release. */
    __ZORV_DESKTOP__?: DesktopCommands;
    __ZORV_DESKTOP_BRIDGE__?: DesktopCommands;
  }
}

/** The desktop shell's command bridge, or nothing outside the shell. */
export function getDesktopCommands(page: Window | undefined = globalThis.window): DesktopCommands | undefined {
  return [page?.__ZORV_DESKTOP__, page?.__ZORV_DESKTOP_BRIDGE__].find(
    (commands) => typeof commands?.invoke === "function",
  );
}

/** Whether the page runs inside the desktop shell. */
export function isDesktopShell(page?: Window): boolean {
  return getDesktopCommands(page) !== undefined;
}

/** Whether the page runs inside the packaged mobile app or the desktop shell. */
export function isNativeShellWindow(page?: Window): boolean {
  return isDesktopShell(page) || getNativeBridge(page) !== undefined;
}

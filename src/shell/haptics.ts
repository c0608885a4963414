import { getNativeBridge } from "./nativeBridge";

/** Gives a short tap under the finger and answers whether the device did so. */
export function triggerMobileHaptic(style: "light" | "medium" = "light"): boolean {
  try {
    const bridge = getNativeBridge();
    if (typeof bridge?.triggerHaptic === "function") {
      bridge.triggerHaptic(style);
      return true;
    }
  } catch {
    // The app refused; the device itself may still vibrate.
  }
  try {
    return globalThis.window?.navigator.vibrate?.(style === "medium" ? 18 : 8) ?? false;
  } catch {
    return false;
  }
}

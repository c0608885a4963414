import { asNumber } from "../../session/requests/replyFields";
import { getNativeBridge } from "../../shell/nativeBridge";

export async function showBrowserBadge(count: number): Promise<void> {
  if (count === 0 && "clearAppBadge" in navigator) await navigator.clearAppBadge();
  else if ("setAppBadge" in navigator) await navigator.setAppBadge(count);
}

/** Puts the number of unread messages on the app's icon and answers the whole number it applied. */
export function syncAppBadge(unread: unknown): number {
  const count = Math.max(0, Math.trunc(asNumber(unread) ?? 0));
  showBrowserBadge(count).catch(() => {});
  try {
    getNativeBridge()?.setBadgeCount?.(count);
  } catch {
    // The badge is a courtesy; nothing depends on it.
  }
  return count;
}

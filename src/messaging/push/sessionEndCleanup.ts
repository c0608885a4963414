import { hear } from "../../shell/houseEvents";
import { getNativeBridge } from "../../shell/nativeBridge";
import { clearMessageCache } from "../cache/messageCache";

/** Forgets what belongs to a session that has ended, here and in the mobile app. Queued texts wait for their member. */
export const clearPushStateOnSessionEnd = (): (() => void) =>
  hear("zq:session-expired", () => {
    void clearMessageCache();
    const bridge = getNativeBridge();
    for (const forget of [() => bridge?.clearVaultToken?.(), () => bridge?.setBadgeCount?.(0)]) {
      // It may fail at once or later; nothing depends on it.
      (async () => forget())().catch(() => {});
    }
  });

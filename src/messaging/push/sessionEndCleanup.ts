import { hear } from "../../shell/houseEvents";
import { getNativeBridge } from "../../shell/nativeBridge";

/** Has the mobile app forget what belongs to a session that has ended. The cached messages go by the outbox's hand. */
export const clearPushStateOnSessionEnd = (): (() => void) =>
  hear("zq:session-expired", () => {
    const bridge = getNativeBridge();
    for (const forget of [() => bridge?.clearVaultToken?.(), () => bridge?.setBadgeCount?.(0)]) {
      // It may fail at once or later; nothing depends on it.
      (async () => forget())().catch(() => {});
    }
  });

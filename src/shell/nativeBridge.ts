/** The object that the packaged mobile app puts into the page. Every operation is optional. */
export interface NativeBridge {
  triggerHaptic?(style: string): unknown;
  setBadgeCount?(count: number): unknown;
  clearVaultToken?(): unknown;
  getNativePushRegistration?(): Promise<unknown>;
  requestNativePushPermission?(): Promise<unknown>;
  getNotificationPermission?(): unknown;
  configureQuickReply?(settings: { apiBase: string; quickReplyToken: string; portal: string }): unknown;
}

declare global {
  interface Window {
    __ZORV_QENT_NATIVE__?: NativeBridge;
  }
}

/** The mobile app's bridge, or nothing outside the app. */
export function getNativeBridge(page: Window | undefined = globalThis.window): NativeBridge | undefined {
  const bridge = page?.__ZORV_QENT_NATIVE__;
  return bridge && typeof bridge === "object" ? bridge : undefined;
}

import { deployment } from "../deploymentSettings";

/** Where the native apps are found; "" for one that isn't offered. */
export interface MobileStoreLinks {
  iosAppStoreUrl: string;
  androidPlayStoreUrl: string;
  androidDirectApkUrl: string;
}

declare global {
  interface Window {
    /** A hosting page may name the stores' links here. */
    __ZQ_MOBILE_DIST__?: Record<string, unknown>;
  }
}

export function resolveMobileStoreLinks(settings = deployment): MobileStoreLinks {
  const page = globalThis.window;
  const given = page?.__ZQ_MOBILE_DIST__;
  const link = (isAccepted: (url: string) => boolean, ...candidates: unknown[]): string => {
    const texts = candidates.map((candidate) => (typeof candidate === "string" ? candidate.trim() : ""));
    const url = texts.find((text) => text !== "") ?? "";
    return page && isAccepted(url) ? url : "";
  };
  return {
    iosAppStoreUrl: link(
      (url) => url.startsWith(settings.iosStorePrefix) || url.startsWith("itms-apps://"),
      given?.iosAppStoreUrl,
      given?.iosUrl,
      settings.iosAppStoreUrl,
    ),
    androidPlayStoreUrl: link(
      (url) => url.startsWith(settings.androidStorePrefix),
      given?.androidPlayStoreUrl,
      given?.playStoreUrl,
      settings.androidPlayStoreUrl,
    ),
    androidDirectApkUrl: link(
      (url) => url.startsWith("https://") || (url.startsWith("/") && url.endsWith(".apk")),
      given?.androidDirectApkUrl,
      given?.apkUrl,
      settings.androidDirectApkUrl,
    ),
  };
}

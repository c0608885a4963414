import { afterEach, expect, test, vi } from "vitest";
import { readDeploymentSettings } from "../deploymentSettings";
import { resolveMobileStoreLinks } from "./mobileStoreLinks";

afterEach(() => vi.unstubAllGlobals());

const settings = readDeploymentSettings({
  ZQ_IOS_APP_STORE_URL: "https://ios.example/built",
  ZQ_IOS_STORE_PREFIX: "https://ios.example/",
  ZQ_ANDROID_STORE_PREFIX: "https://android.example/",
});

test.each([
  ["nothing given", undefined, ["https://ios.example/built", "", ""]],
  [
    "links under their first names",
    {
      iosAppStoreUrl: " itms-apps://zorv ",
      iosUrl: "https://ios.example/second",
      androidPlayStoreUrl: "https://android.example/zorv",
      androidDirectApkUrl: "/files/zorv.apk",
    },
    ["itms-apps://zorv", "https://android.example/zorv", "/files/zorv.apk"],
  ],
  [
    "links under their second names",
    { iosUrl: "https://ios.example/a", playStoreUrl: "https://android.example/a", apkUrl: "https://files.example/a" },
    ["https://ios.example/a", "https://android.example/a", "https://files.example/a"],
  ],
  [
    "links that lead elsewhere",
    { iosUrl: "http://ios.example/a", playStoreUrl: "https://android.example.evil.test/", apkUrl: "/files/zorv.exe" },
    ["", "", ""],
  ],
])("%s", (_what, given, expected) => {
  vi.stubGlobal("window", { __ZQ_MOBILE_DIST__: given });
  expect(Object.values(resolveMobileStoreLinks(settings))).toEqual(expected);
});

import { findChromium } from "./chromium.mjs";

/**
 * The first two give every new window a search field that loads some hundred scripts of its own, beside the page under
 * test. The others are what Playwright switches off: this list replaces its own.
 */
const SWITCHED_OFF = [
  "WebUIOmniboxPopup",
  "WebUIOmniboxAimPopup",
  "AimEnabled",
  "AvoidCorsURLLoaderRestartOnRedirect",
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "DestroyProfileOnBrowserClose",
  "HttpsFirstBalancedModeAutoEnable",
  "HttpsUpgrades",
  "LensOverlay",
  "MediaRouter",
  "NetworkTimeServiceQuerying",
  "OptimizationHints",
  "PaintHolding",
  "PreconnectToSearch",
  "SuppressFullscreenFromUnfocusedView",
  "TcpPortRandomizationWin",
  "ThirdPartyStoragePartitioning",
];

/** How every browser starts that we drive: it asks nobody for anything, and has a camera and a microphone to test with. */
export const browserLaunch = {
  executablePath: findChromium(),
  args: [
    `--disable-features=${SWITCHED_OFF.join()}`,
    "--disable-background-networking",
    // Without a network of its own, two pages of one machine meet over this device alone.
    "--allow-loopback-in-peer-connection",
    "--use-fake-device-for-media-stream",
    "--use-fake-ui-for-media-stream",
  ],
};

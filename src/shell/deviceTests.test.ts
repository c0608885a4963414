import { afterEach, expect, test, vi } from "vitest";
import {
  checkIsAndroid,
  checkIsDesktop,
  checkIsIOS,
  checkIsIOSSafari,
  checkIsMobile,
  checkIsWindows,
} from "./deviceTests";

afterEach(() => vi.unstubAllGlobals());

const tests = {
  mobile: checkIsMobile,
  desktop: checkIsDesktop,
  ios: checkIsIOS,
  safari: checkIsIOSSafari,
  android: checkIsAndroid,
  windows: checkIsWindows,
};

const mac = "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.4 Safari/605.1.15";
const iphone = "Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148";
const windows = "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/131.0 Safari/537.36";

test.each([
  ["a Mac", { userAgent: mac }, "desktop"],
  ["a tablet that poses as a Mac", { userAgent: mac, maxTouchPoints: 5 }, "mobile ios safari"],
  ["an iPhone", { userAgent: `${iphone} Version/17.4 Safari/604.1` }, "mobile ios safari"],
  ["another browser on an iPhone", { userAgent: `${iphone} CriOS/131.0 Safari/604.1` }, "mobile ios"],
  ["an app's own browser on an iPhone", { userAgent: `${iphone} [FBAN/FBIOS]` }, "mobile ios"],
  [
    "an old phone that poses as an iPhone",
    { userAgent: `Windows Phone 8.1 ${iphone}`, MSStream: {} },
    "mobile windows",
  ],
  ["an Android phone", { userAgent: "Mozilla/5.0 (Linux; Android 14; Pixel 8) Chrome/131.0 Mobile" }, "mobile android"],
  ["a touch-screen laptop", { userAgent: windows, maxTouchPoints: 10 }, "desktop windows"],
  ["a desktop window of 768 pixels", { userAgent: windows, innerWidth: 768 }, "desktop windows"],
  ["a narrower one", { userAgent: windows, innerWidth: 767 }, "mobile windows"],
])("%s is told apart", (_device, given, expected) => {
  const { userAgent, maxTouchPoints = 0, innerWidth = 1280, ...rest } = given as Record<string, unknown>;
  vi.stubGlobal("window", { navigator: { userAgent, maxTouchPoints }, innerWidth, ...rest });
  const kinds = Object.entries(tests).filter(([, holds]) => holds());
  expect(kinds.map(([kind]) => kind).join(" ")).toBe(expected);
});

test("outside a page there is no device", () => {
  expect(Object.values(tests).some((holds) => holds())).toBe(false);
});

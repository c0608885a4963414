import { afterEach, expect, test, vi } from "vitest";
import { triggerMobileHaptic } from "./haptics";

afterEach(() => vi.unstubAllGlobals());

test("the mobile app gives the tap; the device vibrates only without it", () => {
  const vibrate = vi.fn(() => true);
  const triggerHaptic = vi.fn();
  vi.stubGlobal("window", { navigator: { vibrate }, __ZORV_QENT_NATIVE__: { triggerHaptic } });
  expect(triggerMobileHaptic("medium")).toBe(true);
  expect(triggerHaptic).toHaveBeenCalledExactlyOnceWith("medium");
  expect(vibrate).not.toHaveBeenCalled();

  triggerHaptic.mockImplementation(() => {
    throw new Error("no engine");
  });
  expect(triggerMobileHaptic("medium")).toBe(true);
  expect(triggerMobileHaptic()).toBe(true);
  expect(vibrate.mock.calls).toEqual([[18], [8]]);
});

test("a device that can't vibrate, or won't, answers no", () => {
  expect(triggerMobileHaptic()).toBe(false);
  vi.stubGlobal("window", { navigator: {} });
  expect(triggerMobileHaptic()).toBe(false);
  vi.stubGlobal("window", { navigator: { vibrate: () => false } });
  expect(triggerMobileHaptic()).toBe(false);
});

import { expect, test, vi } from "vitest";
import { hear } from "../houseEvents";
import { registerPwaServiceWorker } from "./pageServices";

test("the services start once, however often they are asked for", async () => {
  const calibrated = vi.fn();
  const stop = hear("zq:viewport-calibrated", calibrated);
  const register = vi.spyOn(navigator.serviceWorker, "register").mockRejectedValue(new Error("not here"));
  registerPwaServiceWorker();
  registerPwaServiceWorker();
  await vi.waitFor(() => expect(register).toHaveBeenCalled());
  expect(register).toHaveBeenCalledOnce();
  expect(calibrated).toHaveBeenCalledOnce();
  stop();
});

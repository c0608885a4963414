import { afterEach, expect, test, vi } from "vitest";
import { tabStorage } from "../shell/browserStorage";
import { hear } from "../shell/houseEvents";
import { OPEN_HOME_KEY, readHouseMode, switchHouseMode } from "./houseMode";
import { clearAllClientSessionCaches } from "./sessionCaches";

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  clearAllClientSessionCaches();
});

test.each(["kept", "refused"])(
  "the other desk opens at home, whether the mode is %s by the browser and the House",
  (how) => {
    const house = vi.fn<typeof fetch>(async () => Response.json({}, { status: how === "kept" ? 200 : 503 }));
    vi.stubGlobal("fetch", house);
    if (how === "refused") {
      vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
        throw new DOMException("full", "QuotaExceededError");
      });
    }
    const heard: unknown[] = [];
    const stops = [
      hear("zorv-house-mode", ({ mode }) => heard.push([mode, readHouseMode(), tabStorage.read(OPEN_HOME_KEY)])),
      hear("zq:go-chat-home", (detail) => heard.push(detail ?? "home")),
    ];
    switchHouseMode("corporate");
    for (const stop of stops) stop();
    expect(heard).toEqual([["corporate", "corporate", how === "kept" ? "1" : null], "home"]);
    expect(house.mock.calls.map(([address, request]) => [String(address), request?.body])).toEqual([
      [expect.stringMatching(/\/corporate\/desk-preference$/), '{"desk":"corporate"}'],
    ]);
  },
);

test("the next member begins at the real estate", () => {
  vi.stubGlobal("fetch", async () => Response.json({}));
  switchHouseMode("corporate");
  clearAllClientSessionCaches();
  expect(readHouseMode()).toBe("real_estate");
});

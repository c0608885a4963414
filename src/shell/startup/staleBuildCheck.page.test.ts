import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { APP_VERSION_KEY, BUILD_VERSION } from "./buildVersion";
import { reloadPage } from "./reloadPage";
import { clearStaleBuild } from "./staleBuildCheck";

vi.mock("./reloadPage", () => ({ reloadPage: vi.fn() }));

beforeEach(async () => {
  localStorage.clear();
  for (const name of await caches.keys()) await caches.delete(name);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.mocked(reloadPage).mockClear();
});

test.each([
  ["a first visit", null, false, false],
  ["the same build", BUILD_VERSION, true, false],
  ["an older build", "20250101-v1", true, true],
  ["an older build without caches", "20250101-v1", false, true],
  ["caches of a build that left no stamp", null, true, true],
])("%s: stamp %j, caches %j, reloads %j", async (_case, stamp, cached, reloads) => {
  if (stamp) localStorage.setItem(APP_VERSION_KEY, stamp);
  if (cached) await caches.open("kept pages");

  expect(await clearStaleBuild()).toBe(reloads);
  expect(reloadPage).toHaveBeenCalledTimes(reloads ? 1 : 0);
  expect(localStorage.getItem(APP_VERSION_KEY)).toBe(BUILD_VERSION);
  expect(await caches.keys()).toEqual(cached && !reloads ? ["kept pages"] : []);

  expect(await clearStaleBuild()).toBe(false);
});

test("a browser that can't keep the new stamp goes on instead of reloading for ever", async () => {
  localStorage.setItem(APP_VERSION_KEY, "20250101-v1");
  await caches.open("kept pages");
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {});
  expect(await clearStaleBuild()).toBe(false);
  expect(reloadPage).not.toHaveBeenCalled();
  expect(await caches.keys()).toEqual([]);
});

test("caches that refuse don't keep the application from loading", async () => {
  localStorage.setItem(APP_VERSION_KEY, "20250101-v1");
  vi.spyOn(caches, "keys").mockRejectedValue(new DOMException("denied", "SecurityError"));
  expect(await clearStaleBuild()).toBe(false);
  expect(reloadPage).not.toHaveBeenCalled();
});

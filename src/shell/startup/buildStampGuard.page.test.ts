import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { reloadAfterOtherBuild } from "./buildStampGuard";
import { APP_VERSION_KEY, BUILD_VERSION } from "./buildVersion";
import { CHUNK_RELOADED_KEY } from "./chunkReloadGuard";
import { reloadPage } from "./reloadPage";

vi.mock("./reloadPage", () => ({ reloadPage: vi.fn() }));

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.mocked(reloadPage).mockClear();
});

test("a first visit only notes the build", () => {
  expect(reloadAfterOtherBuild()).toBe(false);
  expect([localStorage.getItem(APP_VERSION_KEY), sessionStorage.getItem(APP_VERSION_KEY)]).toEqual([
    BUILD_VERSION,
    BUILD_VERSION,
  ]);
  expect(reloadPage).not.toHaveBeenCalled();
});

test.each([
  ["the browser", () => localStorage],
  ["the tab alone", () => sessionStorage],
])("another build last seen by %s is cleared away with one reload", async (_where, storage) => {
  await caches.open("pages of the old build");
  storage().setItem(APP_VERSION_KEY, "20250101-v1");
  sessionStorage.setItem(CHUNK_RELOADED_KEY, "preload:old.js");
  expect(reloadAfterOtherBuild()).toBe(true);
  expect(sessionStorage.getItem(CHUNK_RELOADED_KEY)).toBeNull();
  await vi.waitFor(async () => expect(await caches.keys()).toEqual([]));

  expect(reloadAfterOtherBuild()).toBe(false);
  expect(reloadPage).toHaveBeenCalledOnce();
});

test("a browser that keeps the old stamp isn't reloaded for ever", () => {
  localStorage.setItem(APP_VERSION_KEY, "20250101-v1");
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {});
  expect(reloadAfterOtherBuild()).toBe(false);
  expect(reloadPage).not.toHaveBeenCalled();
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CHUNK_RELOADED_KEY, installChunkReloadGuard } from "./chunkReloadGuard";
import { reloadPage } from "./reloadPage";

vi.mock("./reloadPage", () => ({ reloadPage: vi.fn() }));

const fail = (message: string) =>
  window.dispatchEvent(Object.assign(new Event("vite:preloadError"), { payload: new Error(message) }));

beforeEach(() => {
  sessionStorage.clear();
  installChunkReloadGuard();
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.mocked(reloadPage).mockClear();
});

test("each failure reloads the page once, however they take turns", () => {
  fail("chart.js is missing");
  expect(sessionStorage.getItem(CHUNK_RELOADED_KEY)).toBe("preload:chart.js is missing");
  fail("chart.js is missing");
  expect(reloadPage).toHaveBeenCalledTimes(1);

  fail("chart.js");
  fail("");
  expect(reloadPage).toHaveBeenCalledTimes(3);
  expect(sessionStorage.getItem(CHUNK_RELOADED_KEY)).toContain(`\npreload:${location.pathname}`);

  for (const message of ["chart.js is missing", "chart.js", ""]) fail(message);
  expect(reloadPage).toHaveBeenCalledTimes(3);
});

test("a tab that can't remember the failure doesn't reload", () => {
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  fail("chart.js is missing");
  expect(reloadPage).not.toHaveBeenCalled();
});

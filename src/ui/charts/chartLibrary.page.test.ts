import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { reloadPage } from "../../shell/startup/reloadPage";
import * as engine from "./chartEngine";
import { chartLibraryLoader } from "./chartLibrary";

vi.mock("../../shell/startup/reloadPage", () => ({ reloadPage: vi.fn() }));

const KEY = "zq_chunk_reloaded";
const missing = (): Promise<typeof engine> =>
  Promise.reject(new TypeError("Failed to fetch dynamically imported module: /chart.js"));

beforeEach(() => sessionStorage.clear());
afterEach(() => vi.mocked(reloadPage).mockClear());

test("a part that a deployment has replaced reloads the page once", async () => {
  sessionStorage.setItem(KEY, "preload:calls.js");
  await expect(chartLibraryLoader(missing)()).rejects.toThrow("dynamically imported");
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledOnce());
  // The page is new, the part still missing.
  const load = vi.fn(missing);
  const loadChartLibrary = chartLibraryLoader(load);
  await expect(loadChartLibrary()).rejects.toThrow("dynamically imported");

  load.mockResolvedValue(engine);
  const [one, other] = await Promise.all([loadChartLibrary(), loadChartLibrary()]);
  expect(one).toBe(other);
  expect(load).toHaveBeenCalledTimes(2);
  expect(sessionStorage.getItem(KEY)).toBe("preload:calls.js");
  expect(reloadPage).toHaveBeenCalledOnce();
});

test("a success clears the old mark; another failure reloads nothing", async () => {
  sessionStorage.setItem(KEY, "1");
  await expect(chartLibraryLoader(() => Promise.reject(new Error("out of memory")))()).rejects.toThrow("memory");
  expect(reloadPage).not.toHaveBeenCalled();
  await chartLibraryLoader(async () => engine)();
  expect(sessionStorage.getItem(KEY)).toBeNull();
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CHUNK_RELOADED_KEY, installChunkReloadGuard, reloadOnceFor } from "./chunkReloadGuard";
import { reloadPage } from "./reloadPage";
import { UNREPEATABLE } from "./unrepeatable";

vi.mock("./reloadPage", () => ({ reloadPage: vi.fn() }));

const fail = (message: string) =>
  window.dispatchEvent(Object.assign(new Event("vite:preloadError"), { payload: new Error(message) }));
const answered = () => sessionStorage.getItem(CHUNK_RELOADED_KEY);

beforeEach(() => {
  sessionStorage.clear();
  installChunkReloadGuard();
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.mocked(reloadPage).mockClear();
});

test("each failure reloads the page once, however they take turns", async () => {
  fail("chart.js is missing");
  await vi.waitFor(() => expect(answered()).toBe("preload:chart.js is missing"));
  await reloadOnceFor("preload:chart.js is missing");
  expect(reloadPage).toHaveBeenCalledTimes(1);

  await reloadOnceFor("preload:chart.js");
  fail("");
  await vi.waitFor(() => expect(answered()).toContain(`\npreload:${location.pathname}`));
  expect(reloadPage).toHaveBeenCalledTimes(3);

  for (const failure of answered()?.split("\n") ?? []) await reloadOnceFor(failure);
  expect(reloadPage).toHaveBeenCalledTimes(3);
});

test("a tab that can't remember the failure doesn't reload", async () => {
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  await reloadOnceFor("chart.js is missing");
  expect(reloadPage).not.toHaveBeenCalled();
});

test("a member who has lost the connection keeps the page, and the reload waits for another time", async () => {
  const connection = vi.spyOn(window, "fetch").mockRejectedValue(new TypeError("offline"));
  await reloadOnceFor("chart.js is missing");
  expect(reloadPage).not.toHaveBeenCalled();
  connection.mockResolvedValue(new Response());
  await reloadOnceFor("chart.js is missing");
  expect(reloadPage).toHaveBeenCalledOnce();
});

test("a call outlasts a part that is missing, and the reload waits for its end", async () => {
  const call = document.createElement("div");
  for (const [name, value] of Object.entries(UNREPEATABLE)) call.setAttribute(name, value);
  document.body.append(call);
  await reloadOnceFor("effects.js is missing");
  expect(reloadPage).not.toHaveBeenCalled();
  call.remove();
  await reloadOnceFor("effects.js is missing");
  expect(reloadPage).toHaveBeenCalledOnce();
});

/*
 * Checks when `fetchWithTimeout` gives up, what failure its caller then gets, and which failures
 * `isAuthTimeout` recognises. But for one call, the network is a function passed as `send`; the
 * clock is a fake one, so that 15 seconds pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { AUTH_TIMEOUT_MS, fetchWithTimeout, isAuthTimeout } from "./timedRequest";

const timeOut = {
  message: "Verification timed out — please try again.",
  name: "AbortError",
  code: "AUTH_TIMEOUT",
  status: 504,
};

/** A House that never answers; like the browser's own fetch it fails with the reason of the abort. */
const silentHouse = (_address: unknown, options?: RequestInit) =>
  new Promise<Response>((_answer, fail) => {
    const signal = options?.signal;
    // A signal that is already aborted fires no further event, so without this line the promise
    // would never settle.
    if (signal?.aborted) fail(signal.reason);
    signal?.addEventListener("abort", () => fail(signal.reason));
  });

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test.each([
  [2_000, 2_000],
  [undefined, AUTH_TIMEOUT_MS],
  [0, AUTH_TIMEOUT_MS],
  [-1, AUTH_TIMEOUT_MS],
  [Number.POSITIVE_INFINITY, AUTH_TIMEOUT_MS],
])("with a time-out of %s it gives up after %i ms", async (timeout, wait) => {
  const failed = vi.fn();
  fetchWithTimeout("https://house.example/", {}, timeout, silentHouse).catch(failed);
  // One millisecond before the end nothing may have failed yet, and the next has to bring the
  // failure. 0, -1 and infinity are no usable waits and fall back to the default.
  await vi.advanceTimersByTimeAsync(wait - 1);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(failed).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(timeOut));
});

test("the caller's abort ends the request with the same failure, whatever its reason", async () => {
  const caller = new AbortController();
  const request = fetchWithTimeout("https://house.example/", { signal: caller.signal }, 2_000, silentHouse);
  // This reason is a bare text that `isAuthTimeout` wouldn't recognise; the failure is known by
  // the request's own signal being aborted.
  caller.abort("the view is gone");
  await expect(request).rejects.toMatchObject(timeOut);
  // Here the abort came before the call, so no event follows and `aborted` must be read at the
  // start. A `data:` address needs no network, so nothing but the abort should make it fail.
  await expect(fetchWithTimeout("data:,late", { signal: caller.signal })).rejects.toMatchObject(timeOut);
  // A timer that outlived its request would be counted here.
  expect(vi.getTimerCount()).toBe(0);
});

test("an answer of any status and a failure of the network pass unchanged", async () => {
  const refusal = new Response("", { status: 500 });
  expect(await fetchWithTimeout("https://house.example/", {}, 2_000, async () => refusal)).toBe(refusal);

  const noNetwork = new TypeError("Failed to fetch");
  const refused = fetchWithTimeout("https://house.example/", {}, 2_000, () => Promise.reject(noNetwork));
  await expect(refused).rejects.toBe(noNetwork);
  expect(vi.getTimerCount()).toBe(0);
});

test.each([
  [{ code: "AUTH_TIMEOUT" }, true],
  [new DOMException("", "TimeoutError"), true],
  [new Error("The request Timed out."), true],
  [new Error("signal is aborted without reason"), true],
  [new TypeError("Failed to fetch"), false],
  ["timeout", false],
  [undefined, false],
])("%o is a time-out: %s", (failure, expected) => {
  expect(isAuthTimeout(failure)).toBe(expected);
});

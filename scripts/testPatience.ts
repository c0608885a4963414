import { vi } from "vitest";

/** What waits for something in a test waits as long as `expect.poll` does by the configuration, unless it says otherwise. */
const timeout = 60_000;
const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options) => waitFor(callback, typeof options === "number" ? options : { timeout, ...options });
vi.waitUntil = (callback, options) =>
  waitUntil(callback, typeof options === "number" ? options : { timeout, ...options });

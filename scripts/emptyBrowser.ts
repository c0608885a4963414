import { vi } from "vitest";

/** One browser runs many test files in a row. What one of them has stored must not steer the next. */
localStorage.clear();
sessionStorage.clear();

/** As with `expect.poll`: a busy machine may take its time. */
const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, typeof options === "number" ? options : { timeout: 10_000, ...options });

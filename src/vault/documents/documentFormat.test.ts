/*
 * Checks that formatDocDate gives the same day west and east of UTC and leaves a text without a
 * date unchanged.
 */
import { afterEach, expect, test, vi } from "vitest";
import { formatDocDate } from "./documentFormat";

afterEach(() => void vi.unstubAllEnvs());

test.each(["America/New_York", "Asia/Dubai"])("a paper's day is the same day in %s", (zone) => {
  vi.stubEnv("TZ", zone);
  expect(["2026-12-24", "2026-12-24T12:00:00Z", "soon"].map(formatDocDate)).toEqual([
    ...["24 Dec 2026", "24 Dec 2026", "soon"],
  ]);
});

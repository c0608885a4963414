/*
 * Checks the paging loop against made-up pages, numbered by their cursor.
 */
import { expect, test, vi } from "vitest";
import { loadHouseThreadsPage } from "./houseThreads";

const pagesFrom = (first: number) =>
  vi.fn(async (cursor?: string | null) => {
    const page = Number(cursor ?? 0);
    return { threads: page >= first ? [`letter ${page}`] : [], next: String(page + 1) };
  });

test("empty pages are read over, but not without end", async () => {
  // Pages 0 and 1 are empty, so the third call finds the letter.
  expect(await loadHouseThreadsPage({ threads: pagesFrom(2) })).toEqual({ threads: ["letter 2"], next: "3" });
  const threads = pagesFrom(50);
  // Ten calls cover cursors 4 to 13; the last one names 14.
  expect(await loadHouseThreadsPage({ threads }, "4")).toEqual({ threads: [], next: "14" });
  expect(threads).toHaveBeenCalledTimes(10);
});

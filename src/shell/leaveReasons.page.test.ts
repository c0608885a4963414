import { expect, test, vi } from "vitest";
import { holdPage, isAnyPageHeld, isPageHeld, letPageGo } from "./leaveReasons";

/** Whether the browser would ask, as far as the page decides it. */
const asks = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));

test("the browser asks until the last reason is gone, or the page must go", () => {
  expect(asks()).toBe(false);
  const releaseNote = holdPage("A note is being written");
  const releaseFiles = holdPage("Files are on their way");
  releaseNote();
  releaseNote();
  expect([asks(), isPageHeld()]).toEqual([true, true]);
  releaseFiles();
  expect([asks(), isPageHeld()]).toEqual([false, false]);

  holdPage("A note is being written");
  letPageGo();
  expect(asks()).toBe(false);
});

test("what another window holds counts until it is gone there", async () => {
  // A window has its own copy of the code.
  const copy = new URL("./leaveReasons.ts?other", import.meta.url).href;
  const other: typeof import("./leaveReasons") = await import(/* @vite-ignore */ copy);
  const isHeldAnywhere = () =>
    vi.waitFor(async () => expect([isPageHeld(), await isAnyPageHeld()]).toEqual([false, true]));
  const isFree = () => vi.waitFor(async () => expect(await isAnyPageHeld()).toBe(false));
  await isFree();
  const release = other.holdPage("A recording isn't saved yet");
  await isHeldAnywhere();
  release();
  await isFree();
  other.holdPage("A letter is on its way");
  await isHeldAnywhere();
  other.letPageGo();
  await isFree();
});

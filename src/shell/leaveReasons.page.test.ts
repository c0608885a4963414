import { expect, test } from "vitest";
import { holdPage, isPageHeld, letPageGo } from "./leaveReasons";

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

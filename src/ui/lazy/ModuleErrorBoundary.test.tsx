/*
 * Checks what a member sees when a part of the page throws while rendering, and how they get on
 * from there. Fragile throws whatever the shared `failure` holds, so each test sets it before
 * rendering and clears it to let a retry succeed. The cases cover the full-page notice, the dialog
 * that takes a broken dialog's place, and the strip within a view that otherwise stays.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { LazyPart } from "./LazyPart";
import { ModuleErrorBoundary } from "./ModuleErrorBoundary";

let failure: unknown;

function Fragile() {
  // Read at each render, which is why clearing the variable is enough to mend the component.
  if (failure) throw failure;
  return <p>The workspace</p>;
}

// The 200 letters exceed the notice's limit of 120, and the plain text shows that a thrown value
// needn't be an Error. The two loading failures must lead to a reload, since rendering again
// wouldn't bring the missing file.
test.each([
  ["an ordinary failure", new Error("x".repeat(200)), "RETRY"],
  [
    "a missing chunk",
    new TypeError("Failed to fetch dynamically imported module: /assets/a.js"),
    "UPDATE & RELOAD TERMINAL",
  ],
  ["a missing style sheet", new Error("Unable to preload CSS for /assets/a.css"), "UPDATE & RELOAD TERMINAL"],
  ["a thrown text", "out of order", "RETRY"],
])("offers a way on after %s", async (_what, thrown, button) => {
  // React reports caught errors to the console; this keeps the expected ones out of the test
  // output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  failure = thrown;
  const screen = await render(
    <ModuleErrorBoundary>
      <Fragile />
    </ModuleErrorBoundary>,
  );
  await expect.element(screen.getByText("SOMETHING BROKE IN THIS MODULE")).toBeVisible();
  const message = screen.getByRole("alert").element().querySelector("p")?.textContent ?? "";
  expect(message.length).toBeLessThanOrEqual(120);
  const way = screen.getByRole("button", { name: button });
  await expect.element(way).toBeVisible();
  // The reload button is only looked at, not pressed: it would act on the page in which the test
  // itself runs.
  if (button !== "RETRY") return;
  // Must come before the click, or the retry would throw again.
  failure = undefined;
  await way.click();
  await expect.element(screen.getByText("The workspace")).toBeVisible();
});

test("a dialog that can't be shown gives way to one that says so and closes", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  failure = new TypeError("Failed to fetch dynamically imported module: /assets/a.js");
  const onClose = vi.fn();
  const screen = await render(
    <LazyPart dialog={{ label: "Agreements", onClose }}>
      <Fragile />
    </LazyPart>,
  );
  const dialog = screen.getByRole("dialog", { name: "Agreements" });
  await expect.element(dialog.getByRole("alert")).toBeVisible();
  await expect.element(dialog.getByRole("button", { name: "Reload" })).toBeVisible();
  // Escape has to reach the caller's `onClose` through the replacement dialog, since the broken
  // one can't pass it on.
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});

test("a part that breaks leaves the rest of its view alone", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  failure = new Error("no chart today");
  const screen = await render(
    <article>
      <p>The answer</p>
      <LazyPart>
        <Fragile />
      </LazyPart>
    </article>,
  );
  // The neighbouring paragraph lies outside the boundary and must outlast the failure.
  await expect.element(screen.getByText("The answer")).toBeVisible();
  failure = undefined;
  await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(screen.getByText("The workspace")).toBeVisible();
});

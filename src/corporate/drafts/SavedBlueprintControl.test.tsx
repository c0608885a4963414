/*
 * Takes one rendered reminder through its whole life: resume, Escape, a deletion that fails and
 * one that succeeds, then another draft that is dismissed. The steps build on each other, so their
 * order matters.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { SavedBlueprintControl } from "./SavedBlueprintControl";

test("a saved project is resumed, hidden or deleted, and a deletion that fails can be tried again", async () => {
  const ways = { onResume: vi.fn(), onDismiss: vi.fn(), onDiscard: vi.fn().mockRejectedValueOnce(new Error("Later")) };
  const screen = await render(<SavedBlueprintControl title="Booking of the family's boats" {...ways} />);
  // The first 24 characters end with the space after "family's", which is trimmed, so "boats" is
  // missing from the label.
  const resume = screen.getByRole("button", { name: "RESUME SAVED BLUEPRINT: BOOKING OF THE FAMILY'S", exact: true });
  const more = screen.getByRole("button", { name: "Dismiss or discard saved blueprint" });
  const discard = screen.getByRole("button", { name: "DISCARD DRAFT" });
  await resume.click();
  expect(ways.onResume).toHaveBeenCalledOnce();

  await more.click();
  await userEvent.keyboard("{Escape}");
  await expect.element(more).toHaveFocus();
  await more.click();
  await discard.click();
  // Enabled again means that the failed deletion is over and the choices are still open.
  await expect.element(discard).toBeEnabled();
  await discard.click();
  await expect.element(resume).toBeVisible();
  expect(ways.onDiscard).toHaveBeenCalledTimes(2);

  await more.click();
  // The choices were open for the first draft. The new key mounts a fresh reminder, which begins
  // closed, and without a title it reads "DRAFT".
  await screen.rerender(<SavedBlueprintControl draftId="CP-2" {...ways} />);
  await expect.element(screen.getByRole("button", { name: "RESUME SAVED BLUEPRINT: DRAFT" })).toBeVisible();
  await more.click();
  await screen.getByRole("button", { name: "DISMISS", exact: true }).click();
  expect(ways.onDismiss).toHaveBeenCalledOnce();
});

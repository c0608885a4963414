import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { pressOnceWhileHeld } from "./heldKeys";

test("Enter that stays down doesn't press what its first press has led to, and goes on writing lines", async () => {
  pressOnceWhileHeld();
  const [start, leave, note] = [
    document.createElement("button"),
    document.createElement("button"),
    document.createElement("textarea"),
  ];
  document.body.append(start, leave, note);
  const onStart = vi.fn();
  start.addEventListener("click", onStart);
  leave.addEventListener("click", () => start.focus());
  leave.focus();
  await userEvent.keyboard("{Enter>5/}");
  expect(document.activeElement).toBe(start);
  expect(onStart).not.toHaveBeenCalled();
  await userEvent.keyboard("{Enter}");
  expect(onStart).toHaveBeenCalledOnce();

  // The row that takes the focus answers keys by itself.
  const row = document.createElement("div");
  row.tabIndex = 0;
  document.body.append(row);
  const onRowKey = vi.fn();
  row.addEventListener("keydown", onRowKey);
  start.addEventListener("click", () => row.focus());
  await userEvent.keyboard("{Enter>5/}");
  expect(document.activeElement).toBe(row);
  expect(onRowKey).not.toHaveBeenCalled();

  note.focus();
  await userEvent.keyboard("{Enter>3/}");
  expect(note.value).toBe("\n\n\n");
});

test("Escape that stays down closes one dialog, not the one below as well", async () => {
  pressOnceWhileHeld();
  const [below, above] = [document.createElement("dialog"), document.createElement("dialog")];
  document.body.append(below, above);
  for (const dialog of [below, above]) {
    dialog.showModal();
    // Dialogs that open without a press between them close together.
    await userEvent.keyboard("{Shift}");
  }
  await userEvent.keyboard("{Escape>5/}");
  expect([below.open, above.open]).toEqual([true, false]);
  await userEvent.keyboard("{Escape}");
  expect(below.open).toBe(false);
});

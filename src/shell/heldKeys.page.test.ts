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

  note.focus();
  await userEvent.keyboard("{Enter>3/}");
  expect(note.value).toBe("\n\n\n");
});

/*
 * Checks which files FileBox hands on from a drop or from its chooser, and when its refusal
 * appears and goes. Drops are dispatched as events on the input and bubble to the label that
 * handles them.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { FileBox } from "./FileBox";

const deed = new File(["deed"], "Deed.PDF", { type: "application/pdf" });
const photo = new File(["photo"], "hall.jpg", { type: "image/jpeg" });
const program = new File(["program"], "setup.exe");

function drop(target: Element, ...files: File[]) {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  target.dispatchEvent(new DragEvent("drop", { bubbles: true, cancelable: true, dataTransfer }));
}

test("what is dropped and doesn't fit is named, and the rest is taken", async () => {
  const onFiles = vi.fn();
  const screen = await render(<FileBox multiple label="Title deed" accept=".pdf, image/*" onFiles={onFiles} />);
  const chooser = screen.getByLabelText("Title deed", { exact: true }).element();
  drop(chooser, deed, program, photo);
  expect(onFiles).toHaveBeenCalledExactlyOnceWith([deed, photo]);
  await expect.element(screen.getByRole("alert")).toHaveTextContent("setup.exe");
  drop(chooser, deed);
  await expect.element(screen.getByRole("alert")).not.toBeInTheDocument();
});

test("one for a single file doesn't choose among several, and takes the same file again", async () => {
  const onFiles = vi.fn();
  const screen = await render(<FileBox label="Receipt" onFiles={onFiles} />);
  const chooser = screen.getByLabelText("Receipt", { exact: true });
  // Both files fit, as no accept is given, but two are too many here and neither is picked for the
  // member.
  drop(chooser.element(), deed, photo);
  expect(onFiles).not.toHaveBeenCalled();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Only one file");
  await userEvent.upload(chooser, deed);
  // The second upload counts only because the box empties its input after each choice.
  await userEvent.upload(chooser, deed);
  expect(onFiles).toHaveBeenCalledTimes(2);
});

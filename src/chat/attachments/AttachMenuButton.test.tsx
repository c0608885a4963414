import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { AttachMenuButton } from "./AttachMenuButton";

test("the keyboard opens the menu, goes round its entries and takes one; only what the host can do is offered", async () => {
  const onOpenVault = vi.fn(() => expect(document.querySelector(":popover-open")).toBeNull());
  const screen = await render(<AttachMenuButton iconOnly count={2} onOpenVault={onOpenVault} onOpenCamera={vi.fn()} />);
  const button = screen.getByRole("button", { name: "Attach files or Vault items" });
  const menu = screen.getByRole("menu", { name: "Attachment source" });
  await userEvent.tab();
  await userEvent.keyboard("{Enter}");
  await expect.element(screen.getByRole("menuitem", { name: "Upload from computer" })).toHaveFocus();
  expect(screen.getByRole("menuitem").elements()).toHaveLength(3);
  await userEvent.keyboard("{ArrowUp}");
  await expect.element(screen.getByRole("menuitem", { name: "Camera / Scan Document" })).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(button).toHaveFocus();

  await userEvent.keyboard("{Enter}");
  await expect.element(menu).toBeVisible();
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect(onOpenVault).toHaveBeenCalledOnce();
});

test("the same file can be picked twice, and picking none leaves the menu open", async () => {
  const onFilesSelected = vi.fn();
  const screen = await render(<AttachMenuButton onFilesSelected={onFilesSelected} />);
  await screen.getByRole("button", { name: "Attach files or Vault documents" }).click();
  const menu = screen.getByRole("menu");
  const chooser = screen.container.querySelector("input");
  if (!chooser) throw new Error("no file chooser");
  chooser.dispatchEvent(new Event("change", { bubbles: true }));
  await expect.element(menu).toBeVisible();

  const deed = new File(["x"], "deed.pdf");
  for (const times of [1, 2]) {
    await userEvent.upload(chooser, deed);
    expect(onFilesSelected).toHaveBeenCalledTimes(times);
  }
  expect(onFilesSelected.mock.lastCall?.[0][0].name).toBe("deed.pdf");
  await expect.element(menu).not.toBeInTheDocument();
});

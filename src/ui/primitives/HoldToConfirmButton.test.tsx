import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { HoldToConfirmButton } from "./HoldToConfirmButton";

test("only a whole hold counts, also with a key that repeats itself", async () => {
  const onConfirm = vi.fn();
  await render(<HoldToConfirmButton onConfirm={onConfirm}>Instruct</HoldToConfirmButton>);
  const button = page.getByRole("button");
  await button.click();
  await expect.element(button).toHaveTextContent("Instruct");
  expect(onConfirm).not.toHaveBeenCalled();

  (button.element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter>5}");
  await expect.element(button).toHaveTextContent("HOLD…");
  await vi.waitFor(() => expect(onConfirm).toHaveBeenCalledOnce(), 5000);
  await userEvent.keyboard("{/Enter}");
  await expect.element(button).toHaveTextContent("Instruct");
});

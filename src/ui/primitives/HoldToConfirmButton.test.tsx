import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { HoldToConfirmButton } from "./HoldToConfirmButton";

test("only a whole hold counts, also with a key that repeats itself", async () => {
  const shown: (string | null)[] = [];
  const onConfirm = vi.fn(() => void shown.push(button.element().textContent));
  await render(<HoldToConfirmButton onConfirm={onConfirm}>Instruct</HoldToConfirmButton>);
  const button = page.getByRole("button");
  await button.click();
  await expect.element(button).toHaveTextContent("Instruct");
  expect(onConfirm).not.toHaveBeenCalled();

  (button.element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter>5}");
  await vi.waitFor(() => expect(shown).toEqual(["HOLD…"]));
  await userEvent.keyboard("{/Enter}");
  await expect.element(button).toHaveTextContent("Instruct");
});

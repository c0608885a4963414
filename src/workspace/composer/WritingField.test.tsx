/*
 * Runs the field in a real browser, with a kept text and an input beside it, to check where the
 * focus goes and how much room a long text takes. The tests play the reply themselves by rendering
 * `View` again with another `busy`; sending only empties the text.
 */
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { useComposerContext } from "../../chat/composer/useComposerContext";
import { useKeptText } from "../../session/keptText/useKeptText";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { WritingField } from "./WritingField";

// The tests share the key "letter", so words kept from one must not reach the next.
afterEach(clearAllClientSessionCaches);

function View({ busy }: { busy: boolean }) {
  const [text, setText] = useKeptText("letter");
  const context = useComposerContext({ draft: "letter" });
  return (
    <>
      <WritingField
        text={text}
        setText={setText}
        context={context}
        busy={busy}
        closedWhileBusy
        onSend={() => setText("")}
        isEmpty={!text}
        label="Message"
        placeholder="Write"
        attach={null}
      />
      <input aria-label="Budget" />
      <p>Forty vans</p>
    </>
  );
}

test("a text that closes for the reply gives the caret back, but not to who is elsewhere by then", async () => {
  const screen = await render(<View busy={false} />);
  const field = screen.getByRole("textbox", { name: "Message" });
  // Plays one reply: closes the field, lets the member do something meanwhile, then opens it
  // again.
  const reply = async (meanwhile?: () => Promise<void>) => {
    await screen.rerender(<View busy />);
    await expect.element(field).toBeDisabled();
    // The focus may leave a disabled field only after a moment, and `meanwhile` must start once it
    // has gone.
    await expect.poll(() => document.activeElement).not.toBe(field.element());
    await meanwhile?.();
    await screen.rerender(<View busy={false} />);
  };

  await field.click();
  await userEvent.keyboard("More vans{Enter}");
  await reply();
  await expect.element(field).toHaveFocus();

  const budget = screen.getByRole("textbox", { name: "Budget" });
  await reply(() => budget.click());
  await expect.element(budget).toHaveFocus();

  // Selected words count as being elsewhere too, though no input has the focus. The trim allows
  // for a double click that takes the space after the word.
  await field.click();
  await reply(() => screen.getByText("Forty vans").dblClick());
  expect(document.getSelection()?.toString().trim()).toBe("vans");
});

test("whoever sends by the button's key goes on writing", async () => {
  const screen = await render(<View busy={false} />);
  const field = screen.getByRole("textbox", { name: "Message" });
  await field.fill("More vans");
  // Focused by script, because a mouse press on this button is prevented from moving the focus.
  // Sending empties the text, which disables the button while it has the focus.
  (screen.getByRole("button", { name: "Send" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(field).toHaveValue("");
  await expect.element(field).toHaveFocus();
});

test.each([
  [844, 190],
  [320, 308],
])("in a window of %i by %i, above a phone's keyboard, a long text stays within its box", async (width, height) => {
  await page.viewport(width, height);
  const screen = await render(<View busy={false} />);
  const field = screen.getByRole("textbox", { name: "Message" });
  await field.fill("One more line\n".repeat(12));
  // The input follows the field directly, so a text that outgrows its box would reach below this
  // top edge.
  const below = screen.getByRole("textbox", { name: "Budget" }).element().getBoundingClientRect();
  await expect.element(screen.getByRole("button", { name: "Send" })).toBeInViewport({ ratio: 1 });
  expect(field.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(below.top);
});

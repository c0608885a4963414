/*
 * Follows the focus in a real browser after a rerender disables a view's button. One flag both
 * disables the button and serves as the hook's `step`, so each change of it is a moment when the
 * focus may get lost. The tests then read `document.activeElement`: the body where the view never
 * had the focus, the view's own element where its button was pressed.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { useFocusKept } from "./useFocusKept";

function Offer({ accepted, onAccept }: { accepted: boolean; onAccept: () => void }) {
  const place = useFocusKept<HTMLDivElement>(accepted);
  return (
    <div ref={place} tabIndex={-1}>
      <button type="button" disabled={accepted} onClick={onAccept}>
        Accept
      </button>
    </div>
  );
}

/** The same offer in the conversation and in the panel beside it. */
function TwoViews() {
  const [accepted, setAccepted] = useState(false);
  const offer = { accepted, onAccept: () => setAccepted(true) };
  return (
    <>
      <Offer {...offer} />
      <Offer {...offer} />
    </>
  );
}

test.each([
  ["has had the focus yet", false],
  ["is left of what had the focus", true],
])("a page that opens when nothing %s is read from its beginning", async (_what, signsIn) => {
  // The unmounted input is still what `lastFocused` names when the offer mounts, so the hook notes
  // it as earlier and doesn't take it for a focus of its own.
  if (signsIn) {
    const entry = await render(<input />);
    await userEvent.click(entry.getByRole("textbox"));
    await entry.unmount();
  }
  const offer = { onAccept: () => {} };
  const screen = await render(<Offer {...offer} accepted={false} />);
  await screen.rerender(<Offer {...offer} accepted />);
  await expect.element(screen.getByRole("button")).toBeDisabled();
  expect(document.activeElement).toBe(document.body);
});

test.each([0, 1])(
  "a button that its own press disables for good leaves the focus with its view, here %i",
  async (at) => {
    const screen = await render(<TwoViews />);
    const button = screen.getByRole("button").nth(at).element() as HTMLElement;
    button.focus();
    await userEvent.keyboard("{Enter}");
    await expect.element(button).toBeDisabled();
    // A frame's callback runs before the page is drawn and the timeout after it, so the browser
    // has had its chance to take the focus from the disabled button.
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    expect(document.activeElement).toBe(button.parentElement);
  },
);

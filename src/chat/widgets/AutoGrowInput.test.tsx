/*
 * Checks the chat's text field in a real browser, since its height, focus and key handling depend
 * on layout and native events. Composer holds the text in state as a real caller would, so
 * whatever the field passes to onChange comes back as its value. The two mocks are shared by the
 * tests, and this file doesn't clear them itself, so a call added to one test may upset the counts
 * in a later one.
 */
import { Activity, useState } from "react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { AutoGrowInput } from "./AutoGrowInput";

const onSend = vi.fn();
const onSlash = vi.fn();

function Composer({ start = "", focusSignal = 0 }) {
  const [text, setText] = useState(start);
  return (
    <AutoGrowInput
      aria-label="Message"
      value={text}
      onChange={setText}
      onSend={onSend}
      onSlash={onSlash}
      singleLineWhenEmpty
      focusSignal={focusSignal}
    />
  );
}

test("Enter sends once, however long it is held, but not with Shift and not while an input method composes", async () => {
  const screen = await render(<Composer />);
  const field = screen.getByLabelText("Message");
  await field.fill("مرحبا");
  await userEvent.keyboard("{Shift>}{Enter}{/Shift}");
  await expect.element(field).toHaveValue("مرحبا\n");
  // Built by hand because isComposing has to be set. dispatchEvent returns false once a cancelable
  // event is prevented, so true shows that the field left this Enter alone.
  const composing = new KeyboardEvent("keydown", { key: "Enter", isComposing: true, bubbles: true, cancelable: true });
  // The browser must be left to finish the word.
  expect(field.element().dispatchEvent(composing)).toBe(true);
  expect(onSend).not.toHaveBeenCalled();
  // Three keydowns and one release: the first sends, and the two repeats are prevented without
  // sending. The value therefore gains no further line break.
  await userEvent.keyboard("{Enter>3/}");
  expect(onSend).toHaveBeenCalledOnce();
  await expect.element(field).toHaveValue("مرحبا\n");
});

test("a lone slash opens the commands and leaves the field empty", async () => {
  const screen = await render(<Composer />);
  const field = screen.getByLabelText("Message");
  // Only a text that is exactly "/" counts as the command, so "/x" goes through onChange as
  // ordinary text.
  await field.fill("/x");
  expect(onSlash).not.toHaveBeenCalled();
  await field.fill("/");
  expect(onSlash).toHaveBeenCalledOnce();
  await expect.element(field).toHaveValue("");
});

test("grows with its text up to its limit, also when it becomes narrower", async () => {
  const screen = await render(<Composer />);
  const field = screen.getByLabelText("Message");
  const area = field.element() as HTMLTextAreaElement;
  expect(area.clientHeight).toBe(24);
  await field.fill("one two three four");
  expect(area.clientHeight).toBe(24);
  // At 60 pixels the four words wrap to more than two lines of 24 pixels. The text itself hasn't
  // changed, so only the new width can cause the growth, and that may take a frame to arrive.
  screen.container.style.width = "60px";
  await vi.waitUntil(() => area.clientHeight > 48);
  expect(area.scrollHeight).toBe(area.clientHeight);
  await field.fill("line\n".repeat(20));
  // Twenty line breaks need far more than the default limit of 168 pixels, so the height stops
  // there and the rest scrolls.
  expect([area.clientHeight, getComputedStyle(area).overflowY]).toEqual([168, "auto"]);
});

test("makes room for a longer invitation to write", async () => {
  const field = (placeholder: string) => (
    <div style={{ width: 200 }}>
      <AutoGrowInput aria-label="Message" placeholder={placeholder} value="" onChange={() => {}} onSend={onSend} />
    </div>
  );
  const screen = await render(field("Ask"));
  const area = screen.getByLabelText("Message").element();
  const before = area.clientHeight;
  await screen.rerender(field("Describe what you want built, sourced or established"));
  expect(area.clientHeight).toBeGreaterThan(before);
});

test("takes the focus when asked, with the caret after the text, and not once more when its view is shown again", async () => {
  // Activity keeps state and refs while hidden but runs the effects again on showing, which is the
  // case that the last steps provoke.
  const view = (focusSignal: number, mode: "visible" | "hidden" = "visible") => (
    <>
      <input aria-label="Elsewhere" />
      <Activity mode={mode}>
        <Composer start="Tell me about " focusSignal={focusSignal} />
      </Activity>
    </>
  );
  const screen = await render(view(0));
  const area = screen.getByLabelText("Message").element() as HTMLTextAreaElement;
  expect(document.activeElement).not.toBe(area);
  await screen.rerender(view(1));
  expect(document.activeElement).toBe(area);
  // "Tell me about " has 14 characters with its last space, so 14 is the end of the text.
  expect(area.selectionStart).toBe(14);

  await screen.rerender(view(1, "hidden"));
  await screen.getByLabelText("Elsewhere").click();
  // The signal is still 1, which the field has already answered, so the focus must stay where the
  // click put it.
  await screen.rerender(view(1));
  await expect.element(screen.getByLabelText("Message")).toBeVisible();
  await expect.element(screen.getByLabelText("Elsewhere")).toHaveFocus();
});

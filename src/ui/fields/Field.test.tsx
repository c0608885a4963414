/*
 * Runs the text and number fields in a real browser, since wheel scrolling, focus and the caret
 * come from the browser itself. Each test renders a field, acts on it as a member would, then
 * checks what the field holds, which element has the focus or what the change handler last heard.
 */
import { Activity, useState } from "react";
import { expect, test, vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { NumberField, TextField } from "./Field";

/** Turns the mouse wheel over an element, as the browser itself hears it. */
async function turnWheel(element: Element) {
  // The wheel event is placed in the outer page's coordinates, while an element's box is measured
  // within its own frame. With a frame at left 100 and a field at left 8, x is 100 + 8 + 20 = 128.
  const frame = window.frameElement?.getBoundingClientRect();
  const { left, top } = element.getBoundingClientRect();
  const place = { x: (frame?.left ?? 0) + left + 20, y: (frame?.top ?? 0) + top + 10 };
  await cdp().send("Input.dispatchMouseEvent", { type: "mouseWheel", ...place, deltaX: 0, deltaY: 100 });
}

test("the wheel moves the page and not the number, which stays under the caret", async () => {
  const onChange = vi.fn();
  const screen = await render(
    <div style={{ height: 3000 }}>
      <NumberField label="Offer Amount (AED)" defaultValue="2000000" onChange={onChange} />
    </div>,
  );
  const field = screen.getByRole("spinbutton");
  await field.click();
  await turnWheel(field.element());
  await expect.poll(() => window.scrollY).toBeGreaterThan(0);
  expect(onChange).not.toHaveBeenCalled();
  // A read-only number field ignores this key, so the step from 2000000 to 2000001 shows both that
  // the focus stayed and that the field can be changed again after the wheel.
  await userEvent.keyboard("{ArrowUp}");
  await expect.element(field).toHaveValue(2_000_001);
});

test("takes the focus as it opens, and not once more when its view is shown again", async () => {
  const view = (mode: "visible" | "hidden") => (
    <>
      <input aria-label="Elsewhere" />
      <Activity mode={mode}>
        <TextField label="Search" focusOnOpen />
      </Activity>
    </>
  );
  const screen = await render(view("visible"));
  await expect.element(screen.getByLabelText("Search")).toHaveFocus();
  await screen.rerender(view("hidden"));
  await screen.getByLabelText("Elsewhere").click();
  await screen.rerender(view("visible"));
  // Waits until the view is back, or the focus would be checked before its effects had run again.
  await expect.element(screen.getByLabelText("Search")).toBeVisible();
  await expect.element(screen.getByLabelText("Elsewhere")).toHaveFocus();
});

function Code({ onChange, inputMode }: { onChange: (code: string) => void; inputMode?: "numeric" }) {
  const [code, setCode] = useState("");
  const change = (typed: string) => {
    setCode(typed);
    onChange(typed);
  };
  return <TextField label="Code" inputMode={inputMode} value={code} onChange={({ target }) => change(target.value)} />;
}

test("a code typed or pasted in Arabic digits arrives in those that the House reads; words stay as they are", async () => {
  const onChange = vi.fn();
  const screen = await render(<Code inputMode="numeric" onChange={onChange} />);
  await screen.getByLabelText("Code").fill("١٢٣۴");
  // The caret goes before the 4, and must stay in place as each digit is rewritten: 123|4 becomes
  // 1235|4, then 12356|4. Had it jumped to the end after the 5, the result would be 123546.
  await userEvent.keyboard("{ArrowLeft}٥٦");
  expect(onChange).toHaveBeenLastCalledWith("123564");
  // Without an input mode the field counts as plain words, so its digits are left alone.
  await screen.rerender(<Code onChange={onChange} />);
  await screen.getByLabelText("Code").fill("الطابق ٣");
  expect(onChange).toHaveBeenLastCalledWith("الطابق ٣");
});

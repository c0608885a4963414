/*
 * Drives the money and size field in a real browser, from the keys pressed to the text shown, the
 * note below and the value sent. Form submits through whenReadable, so onSend gets a figure only
 * when the field could read what stands in it; Offer instead keeps a proposed price until the
 * first change replaces it. Ordinary keys go through userEvent, while text that an input method
 * composes is sent over cdp(). Each test renders its own form, so nothing typed carries over to
 * the next.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { ErrorStrip } from "../primitives/ErrorStrip";
import { FigureField } from "./FigureField";
import { whenReadable } from "./isReadable";
import { useEntry } from "./useEntry";

interface FormProps {
  onSend: (figure: string) => void;
  fils?: boolean;
  price?: boolean;
  unit?: "sqft";
  currency?: string;
}

/**
 * The entry holds the plain figure, not the text in the field: for "3.2 million" onSend gets
 * "3200000".
 */
function Form({ onSend, ...field }: FormProps) {
  const form = useEntry({ figure: "" });
  return (
    <form noValidate onSubmit={whenReadable(() => onSend(form.entry.figure))}>
      <FigureField label="Figure" {...field} {...form.field("figure")} />
    </form>
  );
}

// A row holds the keys, the props, the text left in the field, the value sent and the note. The
// note stays empty while the text already is the grouped figure, as "3,200,000" is, but
// "3,200,000.00" gets one. A size of 118.5 is sent as 119, and the note tells so beforehand.
// Backspace turns "3,200" into "3,20", which is stripped of its sign and becomes 320.
test.each([
  ["3200000", {}, "3,200,000", "3200000", ""],
  ["3.2 million", {}, "3.2 million", "3200000", "AED 3,200,000"],
  ["3200000.00", { fils: true }, "3,200,000.00", "3200000", "AED 3,200,000"],
  ["٣٢٠٠٠٠٠", {}, "3,200,000", "3200000", ""],
  ["٨٫١ million", {}, "8.1 million", "8100000", "AED 8,100,000"],
  ["３，２００，０００．５", { fils: true }, "3,200,000.5", "3200000.5", "AED 3,200,000.50"],
  ["8.1", { fils: true }, "8.1", "8.1", "AED 8.10"],
  ["8.1k", { fils: true, currency: "USD" }, "8.1k", "8100", "USD 8,100"],
  ["118.5", { unit: "sqft" }, "118.5", "119", "119 sqft"],
  ["3200{Backspace}", {}, "320", "320", ""],
  ["1500000{Home}{ArrowRight}23", {}, "123,500,000", "123500000", ""],
] as const)("keys %j with %j", async (keys, props, shown, sent, note) => {
  const onSend = vi.fn();
  const screen = await render(<Form onSend={onSend} {...props} />);
  await screen.getByLabelText("Figure").click();
  await userEvent.keyboard(keys);
  await expect.element(screen.getByLabelText("Figure")).toHaveValue(shown);
  await expect.element(screen.getByLabelText("Figure")).toHaveAccessibleDescription(note);
  await userEvent.keyboard("{Enter}");
  expect(onSend).toHaveBeenCalledExactlyOnceWith(sent);
});

test("digits that an input method composes are read once it is done with them", async () => {
  const onSend = vi.fn();
  const screen = await render(<Form onSend={onSend} />);
  const field = screen.getByLabelText("Figure");
  await field.click();
  await userEvent.keyboard("3200");
  // Each step hands over the whole composition so far, which replaces the one before it.
  for (const text of ["０", "００", "０００"]) {
    await cdp().send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await expect.element(field).toHaveValue("3,200０００");
  await cdp().send("Input.insertText", { text: "０００" });
  await expect.element(field).toHaveValue("3,200,000");
  await userEvent.keyboard("{Enter}");
  expect(onSend).toHaveBeenCalledExactlyOnceWith("3200000");
});

test("thousands aren't set apart while an input method still writes them", async () => {
  const onSend = vi.fn();
  const screen = await render(<Form onSend={onSend} />);
  const field = screen.getByLabelText("Figure");
  await field.click();
  for (const text of ["3", "32", "320", "3200"]) {
    await cdp().send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  }
  // This Enter falls into an open composition, so it must not send the figure; the same key does
  // once the text is committed.
  await userEvent.keyboard("{Enter}");
  expect(onSend).not.toHaveBeenCalled();
  await cdp().send("Input.insertText", { text: "3200" });
  await expect.element(field).toHaveValue("3,200");
  await userEvent.keyboard("{Enter}");
  expect(onSend).toHaveBeenCalledExactlyOnceWith("3200");
});

test.each([
  ["about 3 million", {}],
  ["10.6", {}],
  ["0.4", {}],
  ["10.6", { fils: true, price: true }],
  ["11", { price: true }],
])("%j isn't sent with %j, and the field alone says what can be, without the browser's bubble", async (text, props) => {
  const onSend = vi.fn();
  // For a fault that the field has set itself, isReadable calls checkValidity and focus;
  // reportValidity would open the bubble.
  const bubble = vi.spyOn(HTMLInputElement.prototype, "reportValidity");
  const screen = await render(<Form onSend={onSend} {...props} />);
  const field = screen.getByLabelText("Figure");
  await field.fill(text);
  await userEvent.keyboard("{Enter}");
  await expect.element(field).toHaveAccessibleDescription("Enter an amount such as 3,200,000 or 3.2 million.");
  await expect.element(field).toHaveValue(text);
  await expect.element(field).toHaveFocus();
  expect(onSend).not.toHaveBeenCalled();
  expect(bubble).not.toHaveBeenCalled();
});

test("a press on the form's button counts although the field has a fault to tell, and takes the form's old fault away", async () => {
  const onSend = vi.fn();
  // The value stays "" throughout, which is also what onChange reports for "abc", so the
  // unreadable text remains in the field.
  const screen = await render(
    <form noValidate onSubmit={whenReadable(onSend)}>
      <ErrorStrip>Enter the transfer reference.</ErrorStrip>
      <FigureField label="Figure" value="" onChange={() => {}} />
      <button type="submit">Send</button>
    </form>,
  );
  const field = screen.getByLabelText("Figure");
  const button = screen.getByRole("button");
  await field.fill("abc");
  const { y } = button.element().getBoundingClientRect();
  // A throw inside a listener doesn't reject the awaited click, so toHaveReturned below asks for a
  // call that got past this expect.
  const pressed = vi.fn(() => expect(button.element().getBoundingClientRect().y).toBe(y));
  button.element().addEventListener("click", pressed);
  // The delay keeps the button down for a while. The field loses focus at the press but waits for
  // the release before it shows its fault, or the button would move away from under the pointer.
  await button.click({ delay: 100 });
  expect(pressed).toHaveReturned();
  await expect.element(field).toHaveAccessibleDescription(/^Enter an amount/);
  await expect.element(screen.getByRole("alert")).not.toBeInTheDocument();
  expect(onSend).not.toHaveBeenCalled();
});

function Offer() {
  // Only undefined means that nothing has been typed; an emptied field gives "", which is already
  // the member's own.
  const [own, setOwn] = useState<string>();
  return (
    <>
      <FigureField
        label="Price"
        proposed={own === undefined}
        value={own ?? 7260000}
        onChange={({ target }) => setOwn(target.value)}
      />
      <button type="button">Elsewhere</button>
    </>
  );
}

test("what is typed takes the place of a proposed figure, and joins the member's own", async () => {
  const screen = await render(<Offer />);
  const field = screen.getByLabelText("Price");
  await field.click();
  await userEvent.keyboard("710000");
  await expect.element(field).toHaveValue("710,000");
  await screen.getByRole("button").click();
  await field.click();
  // The figure is no longer proposed, so focus doesn't select it and the 0 joins: "710,0000" is
  // regrouped as "7,100,000".
  await userEvent.keyboard("{End}0");
  await expect.element(field).toHaveValue("7,100,000");
});

test.each([
  ["a press into it", 1],
  ["a double press", 2],
])("what is typed takes a proposed figure's place also after %s", async (_, clickCount) => {
  const screen = await render(<Offer />);
  const field = screen.getByLabelText("Price");
  // As in a form that opens with the price in focus.
  await userEvent.tab();
  await expect.element(field).toHaveFocus();
  // Tab has selected the whole figure, and these presses may undo that. The first digit must still
  // replace all of 7,260,000; the others then join it.
  await field.click({ clickCount });
  await field.click({ position: { x: 40, y: 8 } });
  await userEvent.keyboard("2450000");
  await expect.element(field).toHaveValue("2,450,000");
});

/*
 * Tests the note editor in a real browser, as it leans on the browser's own editing commands,
 * selection and clipboard. A shared helper mounts the editor, puts the focus in and gives access
 * to the body last passed to onChange. Input then comes by keys, toolbar, clipboard or a made
 * event, and that body is compared with the expected mark-up.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { NoteRichTextEditor } from "./NoteRichTextEditor";

const button = (name: string) => page.getByRole("button", { name });

async function openEditor(initial = "") {
  const onChange = vi.fn<(body: string) => void>();
  await render(<NoteRichTextEditor initial={initial} onChange={onChange} />);
  const area = page.getByRole("textbox", { name: "Note" });
  await area.click();
  // A function, so that it reads the latest call whenever it is asked; before the first change it
  // gives undefined.
  return { area, onChange, body: () => onChange.mock.lastCall?.[0] };
}

test("words are written and formatted from the keyboard and the toolbar", async () => {
  const { body } = await openEditor();
  // Shift+Enter asks for a line break, which the editor turns into a new paragraph, so it ends up
  // as a plain "\n" like Enter.
  await userEvent.keyboard("Lift{Shift>}{Enter}{/Shift}booked for ");
  await button("Bold").click();
  await userEvent.keyboard("ten");
  await button("Bold").click();
  await userEvent.keyboard("{Enter}");
  await button("List").click();
  await userEvent.keyboard("one{Enter}two");
  expect(body()).toBe("Lift\nbooked for **ten**\n- one\n- two");
  // A heading can't stay an item, so the line leaves its list: "- two" becomes "# two", and a
  // second press leaves plain "two".
  await button("Heading").click();
  expect(body()).toBe("Lift\nbooked for **ten**\n- one\n# two");
  await button("Heading").click();
  expect(body()).toBe("Lift\nbooked for **ten**\n- one\ntwo");
  await button("Heading").click();
  await button("List").click();
  expect(body()).toBe("Lift\nbooked for **ten**\n- one\n- two");
});

test("where the browser translates the page, a note is kept as it was written", async () => {
  const { body } = await openEditor("Lift **booked**\n- boxes");
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  // Does what a page translator does: rewrites text nodes in place, except where the translate
  // property is off. Were the editor not exempt, its body would come back in capitals.
  for (let text = texts.nextNode(); text instanceof Text; text = texts.nextNode())
    if (text.parentElement?.translate) text.data = text.data.toUpperCase();
  await userEvent.keyboard("{End} and keys");
  expect(body()).toBe("Lift **booked**\n- boxes and keys");
});

test("pasted words come without their page's look, line by line", async () => {
  await render(
    <article>
      <h1>one</h1>
      <p>
        <u>two</u>
      </p>
    </article>,
  );
  const { area, body } = await openEditor("Before ");
  document.getSelection()?.selectAllChildren(page.getByRole("article").element());
  await userEvent.copy();
  document.getSelection()?.selectAllChildren(area.element());
  document.getSelection()?.collapseToEnd();
  await userEvent.paste();
  // The heading and underline of the copied article must not come along.
  expect(area.element().querySelector("h1, u")).toBeNull();
  expect(body()).toBe("Before one\ntwo");
});

test.each([
  { initial: "Before ", pasted: (lines: string[]) => `Before ${lines.join("\n")}` },
  { initial: "# Before ", pasted: (lines: string[]) => `# Before ${lines.join("\n")}` },
  { initial: "- Before", pasted: (lines: string[]) => `- Before\n- ${lines.join("\n- ")}` },
])("a long text is pasted behind $initial as one change", async ({ initial, pasted }) => {
  const { area, onChange, body } = await openEditor(initial);
  await userEvent.keyboard("{End}");
  const lines = Array.from({ length: 2_000 }, (_, index) => `line ${index}`);
  const dataTransfer = new DataTransfer();
  dataTransfer.setData("text/plain", lines.join("\n"));
  area
    .element()
    .dispatchEvent(new InputEvent("beforeinput", { inputType: "insertFromPaste", dataTransfer, cancelable: true }));
  expect(body()).toBe(pasted(lines));
  // One call shows that the lines weren't inserted one by one, each with its own reading of the
  // whole body.
  expect(onChange).toHaveBeenCalledOnce();
});

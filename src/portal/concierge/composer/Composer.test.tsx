import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Composer } from "./Composer";

const villa = { kind: "property", id: "L1", title: "Frond K 14", badge: "PROPERTY" };
const references = { attachments: [], mentions: [villa] };

const onSend = vi.fn();
const onStop = vi.fn();

beforeEach(() => {
  vi.stubGlobal("fetch", async () => Response.json({ items: [villa] }));
  onSend.mockReset().mockReturnValue(true);
});
afterEach(() => {
  vi.unstubAllGlobals();
});

async function open() {
  const view = (changes: { busy?: boolean; unsent?: { text: string } }) => (
    <div style={{ marginTop: 300 }}>
      <Composer busy={false} unsent={null} {...changes} onSend={onSend} onStop={onStop} />
    </div>
  );
  const screen = await render(view({}));
  return { screen, field: screen.getByRole("textbox", { name: "Message" }), view };
}

/** A drop or a paste as the browser hands it over; answers whether the composer took it. */
function bring(to: EventTarget, type: "drop" | "paste", texts: Record<string, string>, ...files: File[]): boolean {
  const data = new DataTransfer();
  for (const [format, text] of Object.entries(texts)) data.setData(format, text);
  for (const file of files) data.items.add(file);
  const options = { bubbles: true, cancelable: true };
  return !to.dispatchEvent(
    type === "drop"
      ? new DragEvent(type, { ...options, dataTransfer: data })
      : new ClipboardEvent(type, { ...options, clipboardData: data }),
  );
}

const files = (count: number) => Array.from({ length: count }, (_, at) => new File(["x"], `Deed ${at + 1}.txt`));

test("a message that isn't taken stays whole, and one that is leaves an empty composer", async () => {
  const { screen, field } = await open();
  await field.click();
  await userEvent.keyboard("Is @fro");
  await screen.getByRole("option", { name: /Frond K 14/ }).click();
  await userEvent.keyboard("vacant?");
  bring(document.body, "drop", {}, ...files(1));
  await expect.element(screen.getByText("DOC · Deed 1.txt")).toBeVisible();

  onSend.mockReturnValue(false);
  await userEvent.keyboard("{Enter}");
  expect(onSend).toHaveBeenCalledOnce();
  await expect.element(field).toHaveValue("Is vacant?");
  expect(screen.getByRole("listitem").elements()).toHaveLength(2);

  onSend.mockReturnValue(true);
  await userEvent.keyboard("{Enter}");
  await expect.element(field).toHaveValue("");
  await expect.element(screen.getByRole("listitem")).not.toBeInTheDocument();
  const contents = { attachments: [expect.objectContaining({ name: "Deed 1.txt" })], references };
  expect(onSend).toHaveBeenLastCalledWith("Is vacant?", contents);
});

test("a message that comes back stands before what was begun meanwhile, with what it named", async () => {
  const { screen, field, view } = await open();
  await field.fill("And rents?");
  const unsent = { text: "Is it vacant?", references };
  await screen.rerender(view({ unsent }));
  await expect.element(field).toHaveValue("Is it vacant?\n\nAnd rents?");
  await expect.element(screen.getByRole("listitem", { name: "PROPERTY Frond K 14" })).toBeVisible();
});

test("files and links are taken wherever they are dropped; moved words are left to the browser", async () => {
  const { screen, field } = await open();
  await field.fill("See ");
  expect(bring(field.element(), "drop", { "text/plain": "https://homes.example/1" })).toBe(false);
  bring(document.body, "drop", { "text/uri-list": "https://homes.example/1\nhttps://homes.example/2" });
  await expect.element(field).toHaveValue("See https://homes.example/1 https://homes.example/2");
  bring(document.body, "drop", {}, ...files(21));
  await expect.element(screen.getByText(/^Only the first 20 files were attached\./)).toBeVisible();
  await expect.element(screen.getByText("DOC · Deed 20.txt")).toBeVisible();
});

test("a copied picture is attached, but a copied sheet is pasted as its words", async () => {
  const { screen, field } = await open();
  const picture = new File(["x"], "image.png", { type: "image/png" });
  expect(bring(field.element(), "paste", { "text/plain": "1\t2", "text/html": "<table>" }, picture)).toBe(false);
  expect(bring(field.element(), "paste", { "text/html": "<img>" }, picture)).toBe(true);
  await expect.element(screen.getByRole("listitem")).toHaveTextContent("IMG · image.png");
});

test("the second half of a double press on Send doesn't stop the reply", async () => {
  const { screen, field, view } = await open();
  await field.fill("Hello");
  onSend.mockImplementation(() => {
    void screen.rerender(view({ busy: true }));
    return true;
  });
  await screen.getByRole("button", { name: "Send" }).dblClick();
  await expect.element(screen.getByRole("button", { name: "Stop" })).toBeVisible();
  expect(onStop).not.toHaveBeenCalled();
  await expect.element(field).toHaveFocus();
  await screen.getByRole("button", { name: "Stop" }).click();
  expect(onStop).toHaveBeenCalledOnce();
});

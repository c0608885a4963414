/*
 * Tests the composer in a real browser, with fetch and the two callbacks replaced. Most cases open
 * it, bring in text or files, and then check both what onSend received and what stays on screen.
 * The answer of onSend matters throughout: true empties the composer, false keeps the message. The
 * draft lives outside the component, which lets some cases unmount it and open it again, and makes
 * the clearing after each test necessary.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../../session/sessionCaches";
import { getSessionCacheKey } from "../../../session/sessionStore";
import type { VaultArchiveManifest } from "../../../vault/attachmentRecords";
import { PROPERTY_PACK_LISTING_PROMPT } from "../../../vault/filing/propertyPack";
import { attachFolderFiles, attachmentsOf } from "../../../workspace/composer/draftFiles";
import { returnToDraft } from "../../../workspace/composer/messageDraft";
import { Composer } from "./Composer";
import { CONCIERGE_DRAFT } from "./conciergeDraft";

const villa = { kind: "property", id: "L1", title: "Frond K 14", badge: "PROPERTY" };
const references = { attachments: [], mentions: [villa] };

const onSend = vi.fn();
const onStop = vi.fn();

beforeEach(() => {
  // Any request finds the one villa, which is enough for the @ list. A test that needs another
  // reply stubs fetch again after opening.
  vi.stubGlobal("fetch", async () => Response.json({ items: [villa] }));
  // The reset also drops an answer or implementation set by an earlier test; after it, messages
  // are taken unless a test says otherwise.
  onSend.mockReset().mockReturnValue(true);
});
afterEach(() => {
  vi.unstubAllGlobals();
  // A kept draft would otherwise show up in the next test's composer.
  clearAllClientSessionCaches();
});

async function open() {
  const view = (changes: { busy?: boolean; opening?: boolean }) => (
    <div style={{ marginTop: 300 }}>
      <Composer busy={false} {...changes} onSend={onSend} onStop={onStop} />
    </div>
  );
  const screen = await render(view({}));
  // The view is handed out too, so that a test can rerender the same composer with other props and
  // keep its state.
  return { screen, field: screen.getByRole("textbox", { name: "Message" }), view };
}

/** A drop or a paste as the browser hands it over; answers whether the composer took it. */
function bring(to: EventTarget, type: "drop" | "paste", texts: Record<string, string>, ...files: File[]): boolean {
  const data = new DataTransfer();
  for (const [format, text] of Object.entries(texts)) data.setData(format, text);
  for (const file of files) data.items.add(file);
  // Without cancelable, preventDefault would do nothing and the answer would be false each time;
  // without bubbles, listeners above the target would hear nothing.
  const options = { bubbles: true, cancelable: true };
  // dispatchEvent returns false when a listener called preventDefault, so the negation reads as
  // "taken".
  return !to.dispatchEvent(
    type === "drop"
      ? new DragEvent(type, { ...options, dataTransfer: data })
      : new ClipboardEvent(type, { ...options, clipboardData: data }),
  );
}

/**
 * Numbered from one: files(2) gives Deed 1.txt and Deed 2.txt.
 */
const files = (count: number) => Array.from({ length: count }, (_, at) => new File(["x"], `Deed ${at + 1}.txt`));

test("a message that isn't taken stays whole, and one that is leaves an empty composer", async () => {
  const { screen, field } = await open();
  await field.click();
  await userEvent.keyboard("Is @fro");
  await screen.getByRole("option", { name: /Frond K 14/ }).click();
  await userEvent.keyboard("vacant?");
  bring(document.body, "drop", {}, ...files(1));
  await expect.element(screen.getByText("Deed 1.txt")).toBeVisible();

  onSend.mockReturnValue(false);
  await userEvent.keyboard("{Enter}");
  expect(onSend).toHaveBeenCalledOnce();
  await expect.element(field).toHaveValue("Is vacant?");
  // One item is the villa that was mentioned, the other the dropped file.
  expect(screen.getByRole("listitem").elements()).toHaveLength(2);

  onSend.mockReturnValue(true);
  // Nothing is typed again: the second Enter sends what the refusal left in place.
  await userEvent.keyboard("{Enter}");
  await expect.element(field).toHaveValue("");
  await expect.element(screen.getByRole("listitem")).not.toBeInTheDocument();
  const contents = expect.objectContaining({
    attachments: [expect.objectContaining({ name: "Deed 1.txt" })],
    references,
  });
  expect(onSend).toHaveBeenLastCalledWith("Is vacant?", contents);
});

test("a message that comes back while the terminal is away stands before what was begun, with all it carried", async () => {
  const { screen, field } = await open();
  await field.fill("And rents?");
  bring(document.body, "drop", {}, ...files(1));
  await expect.element(screen.getByText("Deed 1.txt")).toBeVisible();
  await screen.unmount();
  const plan = { kind: "file", name: "Plan.txt" } as const;
  const unsent = { text: "Is it vacant?", attachments: [plan], references };
  // This one must be ignored. Had it been taken as well, the question would stand twice in the
  // field below.
  returnToDraft(CONCIERGE_DRAFT, { ...unsent, seat: "somebody else" });
  returnToDraft(CONCIERGE_DRAFT, { ...unsent, seat: getSessionCacheKey() });

  const again = await open();
  await expect.element(again.field).toHaveValue("Is it vacant?\n\nAnd rents?");
  const items = again.screen.getByRole("listitem").elements();
  // The reference comes first, then the file of the returned message, then the one attached before
  // it came back.
  expect(items.map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining("Frond K 14"),
    "Plan.txt",
    "Deed 1.txt",
  ]);
});

test("a message that can't be taken yet says that it is still there, until the member changes it", async () => {
  onSend.mockReturnValue(false);
  const { screen, field, view } = await open();
  // The same composer is now told that the conversation is still opening, which adds a first
  // sentence to the notice.
  await screen.rerender(view({ opening: true }));
  await field.fill("Hello");
  await userEvent.keyboard("{Enter}");
  const told = screen.getByText("Your message is still in the composer.");
  await expect.element(told).toHaveTextContent(/^Opening your conversation with the House\. Your/);
  await screen.rerender(view({ opening: false }));
  // Anchored at both ends, so the sentence about opening must be gone while the rest stays.
  await expect.element(told).toHaveTextContent(/^Your message is still in the composer\.$/);
  await userEvent.keyboard("!");
  await expect.element(told).not.toBeInTheDocument();
});

test("files of kinds that can't be filed are named", async () => {
  const { screen } = await open();
  bring(document.body, "drop", {}, ...files(1), new File(["x"], "setup.exe"), new File(["x"], "font.woff"));
  await expect.element(screen.getByText(/setup\.exe, font\.woff/)).toBeVisible();
  // The locator must match a single item, so this also shows that the two refused files weren't
  // attached.
  await expect.element(screen.getByRole("listitem")).toHaveTextContent("Deed 1.txt");
});

test("files and links are taken wherever they are dropped; moved words are left to the browser", async () => {
  const { screen, field } = await open();
  await field.fill("See ");
  // Words dropped on the field itself are not taken, even if they are a link. An event made by
  // script has no default action, so the field still reads "See " afterwards.
  expect(bring(field.element(), "drop", { "text/plain": "https://homes.example/1" })).toBe(false);
  bring(document.body, "drop", { "text/uri-list": "https://homes.example/1\nhttps://homes.example/2" });
  const links = "See https://homes.example/1 https://homes.example/2";
  await expect.element(field).toHaveValue(links);
  // Outside the field, only the link is taken out of the dropped sentence.
  bring(document.body, "drop", { "text/plain": "Have a look: https://homes.example/3" });
  await expect.element(field).toHaveValue(`${links} https://homes.example/3`);
  // One more than the limit: the first twenty are attached and the notice tells of the cut.
  bring(document.body, "drop", {}, ...files(21));
  await expect.element(screen.getByText(/^Only the first 20 files were attached\./)).toBeVisible();
  await expect.element(screen.getByText("Deed 20.txt")).toBeVisible();
});

test("a copied picture is attached, but a copied sheet is pasted as its words", async () => {
  const { screen, field } = await open();
  const picture = new File(["x"], "image.png", { type: "image/png" });
  // Plain text comes along with the picture here, so the paste is left to the browser; the next
  // one has only markup beside its picture and is attached.
  expect(bring(field.element(), "paste", { "text/plain": "1\t2", "text/html": "<table>" }, picture)).toBe(false);
  expect(bring(field.element(), "paste", { "text/html": "<img>" }, picture)).toBe(true);
  await expect.element(screen.getByRole("button", { name: "Remove image.png" })).toBeVisible();
});

test("the second half of a double press on Send doesn't stop the reply", async () => {
  const { screen, field, view } = await open();
  await field.fill("Hello");
  // Rerendering as busy inside the callback turns Send into Stop between the two clicks, which is
  // the moment under test.
  onSend.mockImplementation(() => {
    void screen.rerender(view({ busy: true }));
    return true;
  });
  await screen.getByRole("button", { name: "Instruct" }).dblClick();
  await expect.element(screen.getByRole("button", { name: "Stop" })).toBeVisible();
  expect(onStop).not.toHaveBeenCalled();
  await expect.element(field).toHaveFocus();
  // A separate press later must still stop the reply.
  await screen.getByRole("button", { name: "Stop" }).click();
  expect(onStop).toHaveBeenCalledOnce();
});

test("a message goes out once all its photos have been read, whatever is open by then, unless it was changed", async () => {
  let read = () => {};
  // Taken before the spy is set, as the held readings call the real method later.
  const { readAsDataURL } = FileReader.prototype;
  // Each reading is held back until the test calls read, which stands for the latest one asked
  // for.
  const reading = vi.spyOn(FileReader.prototype, "readAsDataURL").mockImplementation(function (this: FileReader, file) {
    read = () => readAsDataURL.call(this, file);
  });
  const { screen } = await open();
  // Found through the page and not the first screen, because the composer is unmounted and opened
  // again below.
  const field = page.getByRole("textbox", { name: "Message" });
  const told = page.getByText(/^Your files are still being read\./);
  const photos = [1, 2].map((at) => new File(["x"], `${at}.jpg`, { type: "image/jpeg" }));
  const attached = (name: string) => page.getByRole("button", { name: `Remove ${name}` });
  // Photos are read one after the other: the second reading is asked for only once the first is
  // let through. On return, the first is done, the second is still held, and the count is back at
  // zero for the next round.
  const pickAndSend = async (text: string) => {
    bring(document.body, "drop", {}, ...photos);
    await vi.waitFor(() => expect(reading).toHaveBeenCalledOnce());
    await field.fill(text);
    await userEvent.keyboard("{Enter}");
    await expect.element(told).toBeVisible();
    read();
    await vi.waitFor(() => expect(reading).toHaveBeenCalledTimes(2));
    reading.mockClear();
  };

  await pickAndSend("The terrace");
  await expect.element(attached("1.jpg")).toBeVisible();
  expect(onSend).not.toHaveBeenCalled();
  // The waiting message must go out with no composer mounted, and with both photos.
  await screen.unmount();
  read();
  await vi.waitFor(() => expect(onSend).toHaveBeenCalled());
  const attachments = photos.map(({ name }) => expect.objectContaining({ name }));
  expect(onSend).toHaveBeenCalledExactlyOnceWith("The terrace", expect.objectContaining({ attachments }));

  await open();
  await expect.element(field).toHaveValue("");
  await pickAndSend("The garden");
  // Changing the text calls off the waiting send, so finishing the second photo only attaches it.
  await userEvent.keyboard(", too");
  await expect.element(told).not.toBeInTheDocument();
  read();
  await expect.element(attached("2.jpg")).toBeVisible();
  // The one call is still that of the first round.
  expect(onSend).toHaveBeenCalledOnce();
  reading.mockRestore();
});

test("a folder that is on its way into the vault when a message is sent stays in sight, and comes for the next", async () => {
  const { screen, field } = await open();
  // Replaced by the promise's resolve, so the test decides when the vault answers.
  let take = (_reply: Response) => {};
  const taken = new Promise<Response>((resolve) => {
    take = resolve;
  });
  vi.stubGlobal("fetch", () => taken);
  // A File made by script has an empty, read-only path, so it is defined by hand; its first part
  // gives the folder's name.
  const deed = Object.defineProperty(new File(["x"], "Deed.txt"), "webkitRelativePath", { value: "Villa 12/Deed.txt" });
  attachFolderFiles(CONCIERGE_DRAFT, [deed], async () => "private");
  await field.fill("What can you do for me?");
  await userEvent.keyboard("{Enter}");
  // The message doesn't wait for the folder and goes without it.
  expect(onSend).toHaveBeenCalledWith("What can you do for me?", expect.objectContaining({ attachments: [] }));
  await expect.element(screen.getByText("Putting Villa 12 into your vault…")).toBeVisible();
  take(Response.json({ zip_id: "D1", folder_name: "Villa 12", files: [{ id: "D2", name: "Deed.txt" }] }));
  // The folder arrives after the sent message cleared the draft, and so belongs to the next one.
  await expect.element(screen.getByRole("listitem")).toHaveTextContent("Villa 12");
  await expect.element(screen.getByText(/^Putting/)).not.toBeInTheDocument();
});

test("a folder goes along when a listing is to be made of it, and the words that were begun stay", async () => {
  const { screen, field } = await open();
  await field.fill("And one more thing");
  // The cast allows a manifest with just the fields that matter here.
  const pack = { folder_name: "Villa 12", property_pack: { is_property_related: true } } as VaultArchiveManifest;
  // Put straight into the draft, without going through the vault.
  attachmentsOf.change(CONCIERGE_DRAFT, () => [{ kind: "folder", name: "Villa 12", preUploadedManifest: pack }]);
  await screen.getByRole("button", { name: /listing/i }).click();
  const folder = expect.objectContaining({ kind: "folder" });
  expect(onSend).toHaveBeenCalledWith(PROPERTY_PACK_LISTING_PROMPT, expect.objectContaining({ attachments: [folder] }));
  await expect.element(screen.getByText("Villa 12")).not.toBeInTheDocument();
  await expect.element(field).toHaveValue("And one more thing");
});

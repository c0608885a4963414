import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { HouseRefusal } from "../../session/requests/askHouse";
import { DocumentViewer } from "./DocumentViewer";
import { docExtension, formatDocumentSize, relationshipLabel } from "./documentFormat";
import type { DocumentMeta, DocumentPreview } from "./documentRecords";
import type { DocApi } from "./documentsClient";

/**
 * Whatever is left out decides how the client answers: no metadata is refused with 403, no bytes
 * with 404, and no preview gives the kind "none".
 */
interface Kept {
  meta?: DocumentMeta;
  bytes?: Blob;
  preview?: DocumentPreview;
}

const notYours = new HouseRefusal("Not yours", 403);
let vault: Record<string, Kept> = {};
/**
 * The functions read the variable anew at each call, so a test may replace the whole vault after
 * this object is made. Downloads are refused throughout.
 */
const api = {
  meta: vi.fn(async (id: string) => vault[id]?.meta ?? Promise.reject(notYours)),
  contentBlob: vi.fn(async (id: string) => vault[id]?.bytes ?? Promise.reject(new HouseRefusal("404", 404))),
  preview: vi.fn(async (id: string): Promise<DocumentPreview> => vault[id]?.preview ?? { kind: "none" }),
  downloadBlob: vi.fn(async () => Promise.reject(notYours)),
} satisfies Partial<DocApi>;

/**
 * The fixed height gives the inline viewer a place to scroll in. The cast is needed because the
 * client has only some of the real one's methods.
 */
const open = (nodeId: string, props: object = {}) =>
  render(
    <div style={{ height: 600 }}>
      <DocumentViewer inline nodeId={nodeId} api={api as unknown as DocApi} {...props} />
    </div>,
  );

beforeEach(() => {
  vault = {};
});

test("each format is shown in its way, and what can't be shown says what to do", async () => {
  // The content is one letter, since only the type matters. For the photo even that says nothing:
  // it comes as a plain byte stream, so its name must make it an image, and the letter then fails
  // to load as one.
  const of = (type: string) => new Blob(["x"], { type });
  vault = {
    letter: { meta: { name: "letter.txt" }, bytes: new Blob(["Dear Layla"], { type: "text/plain; charset=utf-8" }) },
    sheet: {
      meta: { name: "rents.xlsx" },
      bytes: of("application/vnd.sheet"),
      preview: { kind: "sheet", sheets: [{ name: "2026", rows: [["Unit"], ["1204"]], truncated: true }] },
    },
    offer: {
      meta: { name: "offer.docx" },
      bytes: of("application/vnd.letter"),
      preview: { kind: "doc", blocks: [{ t: "p", text: "السعر في Heron Tower", rows: [] }] },
    },
    archive: { meta: { name: "all.zip", permitted: { download: true } }, bytes: of("application/zip") },
    photo: { meta: { name: "view.heic" }, bytes: of("application/octet-stream") },
  };
  const view = await open("letter");
  await expect.element(page.getByText("Dear Layla")).toBeVisible();
  await view.unmount();
  const sheet = await open("sheet");
  await expect.element(page.getByText("PREVIEW TRUNCATED — DOWNLOAD FOR THE FULL SHEET")).toBeVisible();
  await sheet.unmount();
  const offer = await open("offer");
  // The text mixes scripts; its first letter is Arabic, so automatic direction must make the
  // paragraph run from right to left.
  await expect.element(page.getByText("السعر في Heron Tower")).toHaveStyle({ direction: "rtl" });
  await offer.unmount();
  const archive = await open("archive");
  await expect.element(page.getByText("Use Download below to retrieve the file.")).toBeVisible();
  await archive.unmount();
  await open("photo");
  await expect.element(page.getByText("This HEIC photo cannot be previewed in this browser")).toBeVisible();
  expect(api.contentBlob).toHaveBeenLastCalledWith("photo", { preview: true });
});

test("an endless line is laid out in parts, each when it comes near the view, and no other line is broken", async () => {
  // Three cases in one text: a short start, a line of 99,999 letters that has to be cut, and 2000
  // short lines that must be cut only at their ends. The long line gives nine parts of 10,000
  // letters and one of 9,999 with its line break.
  const words = `Dear Layla\n\n${"x".repeat(99_999)}\n${"It is quiet.\n".repeat(2000)}`;
  vault = { letter: { meta: { name: "letter.txt" }, bytes: new Blob([words], { type: "text/plain" }) } };
  await open("letter");
  const content = page.getByRole("region", { name: "Content of letter.txt" });
  await expect.element(content).toBeVisible();
  const parts = Array.from(content.element().querySelectorAll("pre > *"), ({ textContent }) => textContent);
  // Joined again, the parts must give the text exactly: nothing lost, doubled or added at a cut.
  expect(parts.join("")).toBe(words);
  expect(Math.max(...parts.map(({ length }) => length))).toBeLessThan(20_000);
  // A part may end in "x", inside the endless line, or in a line break; any other ending means
  // that a short line was cut.
  expect(parts.filter((part) => !/(x|\n)$/.test(part))).toEqual([]);
});

test("a linked document opens in its place with the zoom kept; a refused one says so and leaves the viewer", async () => {
  const link = { rel: "certificate_of", target_kind: "document", target_id: "deed" };
  const text = (words: string) => new Blob([words], { type: "text/plain" });
  // The certificate leads to the deed, and the deed to "gone", which isn't in the vault, so its
  // metadata is refused with 403.
  vault = {
    certificate: { meta: { title: "Certificate", relationships: [link] }, bytes: text("Signed") },
    deed: { meta: { title: "Deed", relationships: [{ ...link, target_id: "gone" }] }, bytes: text("Owned") },
  };
  await open("certificate");
  await page.getByRole("button", { name: "Zoom in" }).click();
  await page.getByRole("button", { name: "Certificate of · deed" }).click();
  await expect.element(page.getByText("Owned")).toBeVisible();
  // One press on "Zoom in" gave 125%; a viewer that started afresh for the deed would have lost
  // it.
  await expect.element(page.getByRole("button", { name: "Current zoom level" })).toHaveTextContent("125%");
  await page.getByRole("button", { name: "Certificate of · gone" }).click();
  await expect.element(page.getByText("You do not have access to this document")).toBeVisible();
});

test("keys meant for a field elsewhere don't close the document", async () => {
  vault = { letter: { meta: { name: "letter.txt" }, bytes: new Blob(["Dear"], { type: "text/plain" }) } };
  const onClose = vi.fn();
  await render(<textarea aria-label="Message" />);
  await open("letter", { onClose });
  await page.getByRole("textbox", { name: "Message" }).click();
  await userEvent.keyboard("{Escape}");
  expect(onClose).not.toHaveBeenCalled();
  // The same keys now go to the document. This shows that Escape does close it, so the check
  // before didn't pass merely because no key was heard.
  await page.getByText("Dear").click();
  await userEvent.keyboard("{Control>}={/Control}");
  await expect.element(page.getByRole("button", { name: "Current zoom level" })).toHaveTextContent("125%");
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});

test("over a wide page a document opens with its details, and its keys work wherever the member pressed in it", async () => {
  vault = { letter: { meta: { name: "letter.txt" }, bytes: new Blob(["Dear"], { type: "text/plain" }) } };
  await open("letter", { inline: false, onClose: () => {} });
  await expect.element(page.getByRole("complementary", { name: "Document Details" })).toBeVisible();
  // A heading takes no focus by itself, so the keys must work without a focused control.
  await page.getByRole("heading", { name: "letter.txt" }).click();
  await userEvent.keyboard("{Control>}={/Control}");
  await expect.element(page.getByRole("button", { name: "Current zoom level" })).toHaveTextContent("125%");
});

test("sizes, endings and links are worded", () => {
  // Units count in thousands, and megabytes begin only above a million bytes: 1,000,000 is still
  // "1000 KB". Zero gives no text, which also drops the size from the rows of details.
  expect([999, 1000, 1_000_000, 1_000_001, 0].map(formatDocumentSize)).toEqual([
    "999 B",
    "1 KB",
    "1000 KB",
    "1.0 MB",
    "",
  ]);
  expect([docExtension({ ext: ".PDF" }), docExtension({ name: "a.b.Xlsx" }), docExtension({})]).toEqual([
    "pdf",
    "xlsx",
    "",
  ]);
  // The relationship is worded first, and the kind of target when there is none. "constructor" is
  // a name that plain objects inherit, so it must come back as the word itself.
  const label = (target_kind: string, rel = "") => relationshipLabel({ rel, target_kind, target_id: "1" });
  expect([label("document", "side_letter_to"), label("document"), label("constructor")]).toEqual([
    "Side letter to",
    "Document",
    "constructor",
  ]);
});

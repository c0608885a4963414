/*
 * Covers the way of a server's document from its header to the member: fileNameFrom alone, then
 * openServerDocument with replies made here. Windows and downloads are caught by watchFiles, whose
 * lists grow through a test, so the counts in it are running totals.
 */
import { afterEach, expect, test, vi } from "vitest";
import { fileNameFrom, openServerDocument } from "./serverDocument";
import { watchFiles } from "./watchFiles";

afterEach(() => vi.restoreAllMocks());

// The extended name wins wherever it stands. In the third row "%A" is cut short and can't be
// decoded, so the plain name is taken.
test.each([
  [`attachment; filename="plain.pdf"; filename*=UTF-8''Fr%C3%BChling%20%E2%80%93%20Deed.pdf`, "Frühling – Deed.pdf"],
  [`inline; filename*="utf-8'en'deed.pdf"`, "deed.pdf"],
  [`attachment; filename*=UTF-8''%E0%A4%A; filename="Title deed.pdf"`, "Title deed.pdf"],
  ["attachment; filename=deed.pdf; size=12", "deed.pdf"],
  ["attachment", "document"],
  [null, "document"],
])("the name in %j is read", (header, name) => {
  expect(fileNameFrom(header)).toBe(name);
});

/**
 * Returns a request, not a reply: a reply's body can be read only once, so each call makes a new
 * one.
 */
const deed = (type: string) => async () =>
  new Response("deed", { headers: { "Content-Type": type, "Content-Disposition": 'inline; filename="deed"' } });

test("a document is shown or saved as asked, but one that could run scripts is always saved", async () => {
  const { opened, saved } = watchFiles();
  expect(await openServerDocument(deed("application/pdf"))).toEqual({
    contentType: "application/pdf",
    fileName: "deed",
  });
  expect([opened.length, saved.length]).toEqual([1, 0]);
  await openServerDocument(deed("application/pdf"), true);
  expect([opened.length, saved.length]).toEqual([1, 1]);
  // No download is asked for here; openFile itself turns HTML into one.
  expect(await openServerDocument(deed("text/html"))).toEqual({ contentType: "text/html", fileName: "deed" });
  expect([opened.length, saved.length]).toEqual([1, 2]);
  expect(saved.map(({ name }) => name)).toEqual(["deed", "deed"]);
});

test("a refused document fails with its status and hands nothing over", async () => {
  const { opened, saved } = watchFiles();
  // The status is checked before the body is read or a file made, so both lists stay empty.
  const refused = openServerDocument(async () => new Response("", { status: 404 }));
  await expect(refused).rejects.toThrow("the document could not be opened (HTTP 404)");
  expect([...opened, ...saved]).toEqual([]);
});

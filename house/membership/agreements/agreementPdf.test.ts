/*
 * Checks the printed agreement by reading the finished PDF back: its text page by page, its words
 * in other scripts, and the record attached to it. The tests share one small agreement and one
 * signature and replace only the fields they are about.
 */
import { decodePDFRawStream, PDFDocument, PDFName, PDFRawStream } from "pdf-lib";
import { expect, test } from "vitest";
import { readWords } from "../../files/readWords";
import { linesWithin } from "../../files/sheets";
import { agreementPdf } from "./agreementPdf";
import { openingTerms } from "./openingTerms";
import { pdfText } from "./pdfText";

const agreement = {
  title: "Platform Terms",
  documentId: "terms-1",
  version: "1.0",
  contentHash: "ab".repeat(32),
  body: { preamble: "Read this.", parties_note: "You and the House.", clauses: [] },
};
/**
 * The milliseconds are there to be cut: the appendix must show 10:30:11 and not 10:30:11.123.
 */
const signature = { name: "Noor Example", at: "2026-12-22T10:30:11.123Z", seat: "Private Client" };

/** The attached record of acceptance. */
async function attachedRecord(file: Uint8Array): Promise<{ signatures: { name: string }[] }> {
  const pdf = await PDFDocument.load(file);
  // The attachment is found by its stream type, not by its name, and the first one is taken; a
  // signed copy attaches just one file.
  const attached = pdf.context
    .enumerateIndirectObjects()
    .map(([, object]) => object)
    .find(
      (object): object is PDFRawStream =>
        object instanceof PDFRawStream && object.dict.get(PDFName.of("Type")) === PDFName.of("EmbeddedFile"),
    );
  if (!attached) throw new Error("nothing is attached");
  return JSON.parse(new TextDecoder().decode(decodePDFRawStream(attached).decode()));
}

test.each(openingTerms)(
  "prints every word of the $role terms, over several pages, each with its footer",
  async (terms) => {
    const pages = await pdfText(await agreementPdf({ ...agreement, title: terms.title, body: terms.body }));
    const { preamble, parties_note, clauses } = terms.body;
    const text = [preamble, parties_note, ...clauses.flatMap(({ no, heading, body }) => [`${no}. ${heading}`, body])];
    // Takes one digit for each number, so terms that grow to ten pages would fail here although
    // their footers were right.
    const footer = / terms-1 · Version 1\.0 Page (\d) of (\d)$/;
    expect(pages.length).toBeGreaterThan(1);
    expect(pages.map((page) => footer.exec(page)?.slice(1).map(Number))).toEqual(
      pages.map((_, index) => [index + 1, pages.length]),
    );
    // Footers are taken out before the pages are joined, so that a clause running over a page
    // break still matches as one text.
    expect(pages.map((page) => page.replace(footer, "")).join(" ")).toContain(
      `${agreement.contentHash} ${text.join(" ")}`,
    );
  },
);

test("an accepted copy ends with who accepted which text, when and for which seat", async () => {
  const pages = await pdfText(await agreementPdf({ ...agreement, signatures: [signature] }));
  const appendix = pages.at(-1);
  for (const part of ["Noor Example", "2026-12-22 10:30:11 UTC", "Private Client", "terms-1", agreement.contentHash])
    expect(appendix).toContain(part);
});

// A letter without a glyph becomes one question mark, the invisible characters vanish and the tab
// becomes a space.
test.each([
  ["Li 李", "Li ?"],
  ["Ana\u0000\u200b\tLi 🙂", "Ana Li ?"],
])(
  "a name that the fonts can't write (%j) is printed as far as it goes and attached in full",
  async (name, printed) => {
    const file = await agreementPdf({ ...agreement, title: name, signatures: [{ ...signature, name }] });
    expect((await pdfText(file)).at(-1)).toContain(`Accepted by ${printed} Time`);
    expect((await attachedRecord(file)).signatures[0]?.name).toBe(name);
  },
);

test.each([
  "كريم بن سمير",
  "Иван Лугов-Полянский",
  "Θάνος Καρυδάκης",
  "Şahin İbrahim Işık",
  "Łucja Wąsowska",
  "Лейла ليلى",
])("%s can be read where they signed", async (name) => {
  const file = await agreementPdf({ ...agreement, signatures: [{ ...signature, name, hand: name }] });
  const words = (await readWords("pdf", Buffer.from(file))).replace(/\s+/g, " ");
  expect(words).toContain(`Accepted by ${name} Time`);
  expect(words).toContain(`Signature ${name}`);
  expect(words).not.toContain("fonts lack");
});

test("the firm for which they signed can be read, too", async () => {
  const seat = "Broker · ООО «Ромашка»";
  const file = await agreementPdf({ ...agreement, signatures: [{ ...signature, seat }] });
  expect(await readWords("pdf", Buffer.from(file))).toContain(seat);
});

test("a word wider than the line is cut, none of it lost", () => {
  // Width is counted in characters here, so the 25 letters need at least three lines of 10. Spaces
  // are left out of the comparison below, since a line break may swallow them.
  const lines = linesWithin(`so ${"x".repeat(25)} it is`, 10, (text) => text.length);
  expect(lines.every((line) => line.length <= 10)).toBe(true);
  expect(lines.join("").replaceAll(" ", "")).toBe(`so${"x".repeat(25)}itis`);
});

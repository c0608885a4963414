import { decodePDFRawStream, PDFArray, PDFDocument, PDFRawStream } from "pdf-lib";

/** Where the fonts' letters leave Latin 1, as far as agreements use them. */
const apart: Record<string, string> = { "\x92": "’", "\x96": "–", "\x97": "—" };

/** What an agreement PDF says, page by page, as tests read it. */
export async function pdfText(file: Uint8Array): Promise<string[]> {
  const pdf = await PDFDocument.load(file);
  return pdf.getPages().map((page) => {
    const contents = page.node.Contents();
    const streams =
      contents instanceof PDFArray ? contents.asArray().map((part) => pdf.context.lookup(part)) : [contents];
    const drawing = streams
      .map((stream) => (stream instanceof PDFRawStream ? decodePDFRawStream(stream).decode() : new Uint8Array()))
      .map((bytes) => Buffer.from(bytes).toString("latin1"))
      .join("\n");
    return Array.from(drawing.matchAll(/<([0-9A-F]*)> Tj/g), ([, letters = ""]) => Buffer.from(letters, "hex"))
      .map((letters) => letters.toString("latin1").replace(/[\x92\x96\x97]/g, (letter) => apart[letter] ?? letter))
      .join(" ");
  });
}

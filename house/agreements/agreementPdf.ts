import { PDFDocument, type PDFFont, type PDFPage, rgb, StandardFonts, setCharacterSpacing } from "pdf-lib";

/** An agreement's text, as the House serves, hashes and prints it. */
export interface AgreementBody {
  preamble: string;
  parties_note: string;
  clauses: { no: string; heading: string; body: string }[];
}

/** Gives clauses their numbers in the order in which they stand. */
export const numbered = (clauses: readonly (readonly [heading: string, body: string])[]): AgreementBody["clauses"] =>
  clauses.map(([heading, body], index) => ({ no: String(index + 1), heading, body }));

export interface Signature {
  name: string;
  /** ISO time in UTC. */
  at: string;
  /** The seat the signatory held, such as "Private Client". */
  seat: string;
}

export interface PrintedAgreement {
  title: string;
  documentId: string;
  version: string;
  contentHash: string;
  body: AgreementBody;
  /** Given for an accepted or executed copy: the evidence appendix names them. */
  signatures?: readonly Signature[];
}

const paper = { width: 595.28, height: 841.89, side: 76, top: 76, foot: 92 };
const column = paper.width - 2 * paper.side;

const ink = rgb(0.13, 0.12, 0.1);
export const quiet = rgb(0.42, 0.39, 0.34);
export const gold = rgb(0.6, 0.48, 0.24);
const hairline = rgb(0.82, 0.77, 0.66);

export interface Lettering {
  font: PDFFont;
  size: number;
  /** Distance from one line to the next. */
  line: number;
  colour?: typeof ink;
  centred?: boolean;
  indent?: number;
}

/** The standard fonts know Western letters only: others lose their accents or, without a likeness, become "?". */
export function printableText(text: string, letters: ReadonlySet<number>): string {
  const known = (character: string) => letters.has(character.codePointAt(0) ?? 0);
  return Array.from(text.normalize("NFC").replace(/\s+/gu, " "), (character) => {
    if (known(character)) return character;
    const plain = Array.from(character.normalize("NFKD")).filter((part) => !/\p{Mark}/u.test(part));
    if (plain.length === 0 || /[\p{Format}\p{Control}]/u.test(character)) return "";
    return plain.map((part) => (known(part) ? part : "?")).join("");
  }).join("");
}

/** Breaks a text into lines of at most `width`; a word that is wider than a line is cut. */
export function linesWithin(text: string, width: number, widthOf: (text: string) => number): string[] {
  const lines: string[] = [];
  let line = "";
  for (const word of text.split(" ")) {
    const longer = line ? `${line} ${word}` : word;
    if (widthOf(longer) <= width) {
      line = longer;
      continue;
    }
    if (line) lines.push(line);
    line = "";
    for (const character of word) {
      if (line && widthOf(line + character) > width) {
        lines.push(line);
        line = "";
      }
      line += character;
    }
  }
  if (line) lines.push(line);
  return lines;
}

function diamond(page: PDFPage, y: number) {
  const middle = paper.width / 2;
  const rule = { thickness: 0.5, color: hairline };
  page.drawLine({ start: { x: middle - 60, y }, end: { x: middle - 9, y }, ...rule });
  page.drawLine({ start: { x: middle + 9, y }, end: { x: middle + 60, y }, ...rule });
  page.drawSvgPath("M 0 -3 L 3 0 L 0 3 L -3 0 Z", { x: middle, y, color: gold });
}

/** Writes down the pages from the top, beginning a new one whenever the text reaches the foot. */
export class Sheets {
  private page: PDFPage;
  private y = 0;

  constructor(
    private readonly pdf: PDFDocument,
    private readonly letters: ReadonlySet<number>,
  ) {
    this.page = this.turn();
  }

  turn(): PDFPage {
    this.page = this.pdf.addPage([paper.width, paper.height]);
    this.y = paper.height - paper.top;
    return this.page;
  }

  /** Begins a new page unless this much height is left, so that a heading never stands alone at the foot. */
  keep(height: number) {
    if (this.y - height < paper.foot) this.turn();
  }

  space(height: number) {
    this.y -= height;
  }

  private lines(text: string, { font, size, indent = 0 }: Lettering): string[] {
    return linesWithin(printableText(text, this.letters), column - indent, (part) =>
      font.widthOfTextAtSize(part, size),
    );
  }

  heightOf(text: string, lettering: Lettering): number {
    return this.lines(text, lettering).length * lettering.line;
  }

  ornament() {
    diamond(this.page, this.y);
  }

  write(text: string, lettering: Lettering) {
    const { font, size, line, colour = ink, centred = false, indent = 0 } = lettering;
    for (const part of this.lines(text, lettering)) {
      this.keep(line);
      this.y -= line;
      const x = centred ? (paper.width - font.widthOfTextAtSize(part, size)) / 2 : paper.side + indent;
      this.page.drawText(part, { x, y: this.y, font, size, color: colour });
    }
  }

  /** Capitals set wide, centred: the name of the House and the captions. */
  writeSpaced(text: string, font: PDFFont, size: number, spacing: number, colour = gold) {
    const width = font.widthOfTextAtSize(text, size) + spacing * (text.length - 1);
    this.y -= size;
    this.page.pushOperators(setCharacterSpacing(spacing));
    this.page.drawText(text, { x: (paper.width - width) / 2, y: this.y, font, size, color: colour });
    this.page.pushOperators(setCharacterSpacing(0));
  }

  /** A name in the margin column and its value beside it. */
  record(name: string, value: string, label: Lettering, text: Lettering) {
    this.keep(text.line);
    const top = this.y;
    this.write(name, { ...label, line: text.line });
    this.y = top;
    this.write(value, { ...text, indent: 104 });
  }
}

const utcTime = (iso: string) => `${iso.slice(0, 19).replace("T", " ")} UTC`;

/** The whole agreement as a PDF, with an evidence appendix when it was signed. */
export async function agreementPdf(agreement: PrintedAgreement): Promise<Uint8Array> {
  const { title, documentId, version, contentHash, body, signatures = [] } = agreement;
  const pdf = await PDFDocument.create();
  const serif = await pdf.embedFont(StandardFonts.TimesRoman);
  const strong = await pdf.embedFont(StandardFonts.TimesRomanBold);
  const slanted = await pdf.embedFont(StandardFonts.TimesRomanItalic);
  const mono = await pdf.embedFont(StandardFonts.Courier);
  const letters = new Set(serif.getCharacterSet());

  pdf.setTitle(`${title}, version ${version}`);
  pdf.setAuthor("Zorv Qent");
  pdf.setCreator("Zorv Qent");
  pdf.setProducer("Zorv Qent");
  pdf.setSubject(documentId);
  // A signed copy is the same file however often it is printed.
  const printedAt = new Date(signatures.at(-1)?.at ?? Date.now());
  pdf.setCreationDate(printedAt);
  pdf.setModificationDate(printedAt);
  pdf.setLanguage("en-GB");

  const reading: Lettering = { font: serif, size: 10.5, line: 15.5 };
  const clauseHeading: Lettering = { font: strong, size: 11, line: 18 };
  const label: Lettering = { font: slanted, size: 9.5, line: 14, colour: quiet };
  const digest: Lettering = { font: mono, size: 8, line: 14 };

  const sheets = new Sheets(pdf, letters);
  const documentRecord = () => {
    sheets.record("Document", documentId, label, digest);
    sheets.record("Version", version, label, digest);
    sheets.record("SHA-256", contentHash, label, digest);
  };

  sheets.writeSpaced("ZORV QENT", serif, 17, 7);
  sheets.space(18);
  sheets.ornament();
  sheets.space(16);
  sheets.write(title, { font: serif, size: 19, line: 25, centred: true });
  sheets.space(20);
  documentRecord();
  sheets.space(16);
  sheets.write(body.preamble, { ...reading, font: slanted });
  sheets.space(8);
  sheets.write(body.parties_note, reading);
  for (const { no, heading, body: text } of body.clauses) {
    sheets.space(13);
    // A clause stays on one page unless it is a very long one.
    sheets.keep(clauseHeading.line + Math.min(sheets.heightOf(text, reading), paper.height / 4));
    sheets.write(`${no}. ${heading}`, clauseHeading);
    sheets.write(text, reading);
  }

  if (signatures.length > 0) {
    sheets.turn();
    sheets.writeSpaced("EVIDENCE APPENDIX", serif, 12, 4);
    sheets.space(16);
    sheets.ornament();
    sheets.space(20);
    sheets.write(
      "This copy was made from the House’s own record. Each person named below accepted the text above electronically; the digest identifies that exact text.",
      reading,
    );
    sheets.space(12);
    documentRecord();
    for (const { name, at, seat } of signatures) {
      sheets.space(16);
      sheets.keep(4 * reading.line);
      sheets.record("Accepted by", name, label, { ...reading, font: strong });
      sheets.record("Time", utcTime(at), label, reading);
      sheets.record("Seat", seat, label, reading);
    }
    if (signatures.some(({ name }) => printableText(name, letters) !== name)) {
      sheets.space(16);
      sheets.write(
        "A name above has letters that this document’s fonts lack. The attached file acceptance.json holds it exactly as it was typed.",
        { ...reading, font: slanted },
      );
    }
    const record = { document_id: documentId, version, content_hash: contentHash, signatures };
    await pdf.attach(new TextEncoder().encode(JSON.stringify(record, null, 2)), "acceptance.json", {
      mimeType: "application/json",
      description: "The record of acceptance, letter by letter",
    });
  }

  const pages = pdf.getPages();
  pages.forEach((page, index) => {
    const small = { y: 50, size: 8, font: serif, color: quiet };
    const start = { x: paper.side, y: 64 };
    page.drawLine({ start, end: { x: paper.width - paper.side, y: 64 }, thickness: 0.5, color: hairline });
    page.drawText(printableText(`${documentId}  ·  Version ${version}`, letters), { x: paper.side, ...small });
    const count = `Page ${index + 1} of ${pages.length}`;
    page.drawText(count, { x: paper.width - paper.side - serif.widthOfTextAtSize(count, 8), ...small });
  });
  return pdf.save();
}

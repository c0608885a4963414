import { PDFDocument, type PDFFont, type PDFImage, type PDFPage, rgb, setCharacterSpacing } from "pdf-lib";

export const paper = { width: 595.28, height: 841.89, side: 76, top: 76, foot: 92 };
const column = paper.width - 2 * paper.side;

const ink = rgb(0.13, 0.12, 0.1);
export const quiet = rgb(0.42, 0.39, 0.34);
export const gold = rgb(0.6, 0.48, 0.24);
export const hairline = rgb(0.82, 0.77, 0.66);

export interface Lettering {
  font: PDFFont;
  size: number;
  /** Distance from one line to the next. */
  line: number;
  colour?: typeof ink;
  centred?: boolean;
  indent?: number;
  /** How much of the column stays free at its right end. */
  spare?: number;
}

/** An empty PDF in the House's name. */
export async function newHousePdf(title: string): Promise<PDFDocument> {
  const pdf = await PDFDocument.create();
  pdf.setTitle(title);
  pdf.setAuthor("Zorv Qent");
  pdf.setCreator("Zorv Qent");
  pdf.setProducer("Zorv Qent");
  return pdf;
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

/** Whether a text has letters that would be lost in print. */
export const losesLetters = (text: string, letters: ReadonlySet<number>): boolean =>
  Array.from(text).some((letter) => letter.trim() && !letters.has(letter.codePointAt(0) ?? 0));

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

/** Writes on pages from their top, beginning a new one whenever the text reaches the foot. */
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

  private lines(text: string, { font, size, indent = 0, spare = 0 }: Lettering): string[] {
    return linesWithin(printableText(text, this.letters), column - indent - spare, (part) =>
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

  /** A text with its amount at the right end of its last line. */
  amount(text: string, amount: string, lettering: Lettering) {
    const { font, size, colour = ink } = lettering;
    const width = font.widthOfTextAtSize(amount, size);
    this.write(text, { ...lettering, spare: width + 16 });
    this.page.drawText(amount, { x: paper.width - paper.side - width, y: this.y, font, size, color: colour });
  }

  /** A name in the margin column with a picture, at most this high. */
  picture(name: string, image: PDFImage, height: number, label: Lettering) {
    this.keep(height);
    const top = this.y;
    this.write(name, label);
    const size = image.scaleToFit(column - 104, height);
    this.page.drawImage(image, { x: paper.side + 104, y: top - size.height, ...size });
    this.y = top - height;
  }
}

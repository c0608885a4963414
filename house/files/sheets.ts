import {
  PDFDocument,
  type PDFFont,
  PDFHexString,
  type PDFImage,
  type PDFPage,
  rgb,
  setCharacterSpacing,
} from "pdf-lib";
import { isFromRight } from "./lineRuns";
import { lettersFor, type PrintedLetters, printableText } from "./printedLetters";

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

interface Column {
  /** How wide its cells would be in one line, as far as a sheet gives it to them. */
  need: number;
  /** How wide its widest word is. */
  word: number;
}

const sum = (widths: readonly number[]) => widths.reduce((total, width) => total + width, 0);

/** The widths at the highest level that a sheet still has room for. */
function atMost(width: number, widthsAt: (level: number) => number[]): number[] {
  let [low, high] = [0, width];
  for (let step = 0; step < 50; step++) {
    const middle = (low + high) / 2;
    if (sum(widthsAt(middle)) > width) high = middle;
    else low = middle;
  }
  return widthsAt(low);
}

/** Shares a width by what columns need. Words stay whole; where there is no room for that, the widest are cut. */
function columnWidths(columns: readonly Column[], width: number): number[] {
  const words = columns.map(({ word }) => word);
  const hasRoom = sum(words) <= width;
  const least = hasRoom ? words : atMost(width, (level) => words.map((word) => Math.min(word, level, width / 2)));
  return atMost(width, (level) => columns.map(({ need }, at) => Math.max(need * level, least[at] ?? 0)));
}

function diamond(page: PDFPage, y: number) {
  const middle = paper.width / 2;
  const rule = { thickness: 0.5, color: hairline };
  page.drawLine({ start: { x: middle - 60, y }, end: { x: middle - 9, y }, ...rule });
  page.drawLine({ start: { x: middle + 9, y }, end: { x: middle + 60, y }, ...rule });
  page.drawSvgPath("M 0 -3 L 3 0 L 0 3 L -3 0 Z", { x: middle, y, color: gold });
}

/** What is written: a text, or its pieces, of which some lead somewhere. */
export type Printed = string | readonly PrintedPiece[];

interface PrintedPiece {
  text: string;
  href?: string;
}

/** Sheets of a PDF that is set in a standard font. `text` is all that will be written. */
export const newSheets = async (pdf: PDFDocument, western: PDFFont, text: string): Promise<Sheets> =>
  new Sheets(pdf, await lettersFor(pdf, western, text));

/** Writes on pages from their top, beginning a new one whenever the text reaches the foot. */
export class Sheets {
  private page: PDFPage;
  private y = 0;

  constructor(
    private readonly pdf: PDFDocument,
    private readonly fonts: PrintedLetters,
  ) {
    this.page = this.turn();
  }

  /** What can be printed. */
  get letters(): ReadonlySet<number> {
    return this.fonts.known;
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

  private read(text: Printed): { printed: string; links: { from: number; to: number; href: string }[] } {
    let printed = "";
    const pieces: readonly PrintedPiece[] = typeof text === "string" ? [{ text }] : text;
    const links = pieces.flatMap(({ text: part, href }) => {
      const from = printed.length;
      printed += printableText(part, this.letters);
      return href ? [{ from, to: printed.length, href }] : [];
    });
    return { printed, links };
  }

  private lines(printed: string, { font, size, indent = 0, spare = 0 }: Lettering): string[] {
    const fromRight = isFromRight(printed);
    return linesWithin(printed, column - indent - spare, (part) => this.fonts.widthOf(part, font, size, fromRight));
  }

  heightOf(text: Printed, lettering: Lettering): number {
    return this.lines(this.read(text).printed, lettering).length * lettering.line;
  }

  ornament() {
    diamond(this.page, this.y);
  }

  write(text: Printed, lettering: Lettering) {
    const { font, size, line, colour = ink, centred = false, indent = 0 } = lettering;
    const { printed, links } = this.read(text);
    const fromRight = isFromRight(printed);
    let start = 0;
    for (const part of this.lines(printed, lettering)) {
      this.keep(line);
      this.y -= line;
      start = printed.indexOf(part, start);
      let x = centred ? (paper.width - this.fonts.widthOf(part, font, size, fromRight)) / 2 : paper.side + indent;
      for (const run of this.fonts.runs(part, font, fromRight)) {
        const widthOf = (some: string) => this.fonts.printedWidth(some, run, size);
        const width = widthOf(run.text);
        this.page.drawText(run.text, { x, y: this.y, font: run.font, size, color: colour });
        for (const { from, to, href } of links) {
          const before = run.text.slice(0, Math.max(0, from - start - run.at));
          const linked = run.text.slice(before.length, Math.max(0, to - start - run.at));
          if (!linked) continue;
          const left = run.isArabic ? width - widthOf(before + linked) : widthOf(before);
          this.link(href, x + left, widthOf(linked), size);
        }
        x += width;
      }
      start += part.length;
    }
  }

  /** Underlines what was just written there and makes it lead to an address. */
  private link(href: string, x: number, width: number, size: number) {
    const y = this.y - 2;
    this.page.drawLine({ start: { x, y }, end: { x: x + width, y }, thickness: 0.5, color: gold });
    const { context } = this.pdf;
    const address = PDFHexString.of(Buffer.from(href).toString("hex"));
    const area = { Type: "Annot", Subtype: "Link", Rect: [x, y, x + width, y + size], Border: [0, 0, 0] };
    this.page.node.addAnnot(context.register(context.obj({ ...area, A: { S: "URI", URI: address } })));
  }

  /** Rows of cells. The columns share the sheet's width by what stands in them. */
  table(rows: readonly (readonly Printed[])[], letteringOf: (row: number) => Lettering) {
    const gap = 12;
    const columns: Column[] = [];
    rows.forEach((cells, row) => {
      const { font, size } = letteringOf(row);
      cells.forEach((cell, at) => {
        const { printed } = this.read(cell);
        const fromRight = isFromRight(printed);
        const widthOf = (text: string) => this.fonts.widthOf(text, font, size, fromRight) + gap + 1;
        const { need = 0, word = 0 } = columns[at] ?? {};
        columns[at] = {
          need: Math.max(need, Math.min(widthOf(printed), column / 2)),
          word: printed.split(" ").reduce((widest, each) => Math.max(widest, widthOf(each)), word),
        };
      });
    });
    const widths = columnWidths(columns, column);
    rows.forEach((cells, row) => {
      let left = 0;
      const placed = cells.map((cell, at) => {
        const indent = left;
        left += widths[at] ?? 0;
        return { cell, lettering: { ...letteringOf(row), indent, spare: column - left + gap } };
      });
      const height = Math.max(0, ...placed.map(({ cell, lettering }) => this.heightOf(cell, lettering)));
      if (height > paper.height - paper.top - paper.foot) {
        // What no page can hold side by side stands one below the other.
        for (const cell of cells) this.write(cell, letteringOf(row));
        return;
      }
      this.keep(height + 6);
      const top = this.y;
      for (const { cell, lettering } of placed) {
        this.y = top;
        this.write(cell, lettering);
      }
      this.y = top - height - 6;
      const end = { x: paper.width - paper.side, y: this.y };
      this.page.drawLine({ start: { x: paper.side, y: this.y }, end, thickness: 0.5, color: hairline });
    });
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

/*
 * Sets a title, a caption and a list of lines as a PDF, each line in the lettering of its kind.
 * The calls on `sheets` follow the reading order, from the letterhead down. The whole text is
 * joined beforehand because the sheets are opened with it and it is needed again at the end: if
 * the fonts lack some of its letters, it is attached as a text file, with a note on the paper
 * saying so.
 */
import { StandardFonts } from "pdf-lib";
import { losesLetters } from "../files/printedLetters";
import { gold, type Lettering, newHousePdf, newSheets, quiet } from "../files/sheets";

export interface PrintedLine {
  text: string;
  /**
   * None means ordinary reading text.
   */
  kind?: "heading" | "label" | "bullet" | "detail" | "note" | "total";
  /** At the right edge. */
  amount?: string;
}

interface PrintedPaper {
  title: string;
  /** Below the title, such as its reference and status. */
  caption: string;
  lines: readonly PrintedLine[];
}

const AMONG_LETTERS = "The attached file text.txt holds letters that this document’s fonts lack.";

/** A paper of the Private Office as a PDF. */
export async function printPaper({ title, caption, lines }: PrintedPaper): Promise<Buffer> {
  const pdf = await newHousePdf(title);
  const serif = await pdf.embedFont(StandardFonts.TimesRoman);
  const strong = await pdf.embedFont(StandardFonts.TimesRomanBold);
  const slanted = await pdf.embedFont(StandardFonts.TimesRomanItalic);
  const reading: Lettering = { font: serif, size: 10.5, line: 15.5 };
  const note: Lettering = { font: slanted, size: 9, line: 13, colour: quiet };
  // The `Record` type demands a lettering for every kind, so a kind added to `PrintedLine` won't
  // compile until it has one here.
  const letterings: Record<NonNullable<PrintedLine["kind"]>, Lettering> = {
    heading: { font: strong, size: 12, line: 18 },
    label: { font: strong, size: 9, line: 14, colour: gold },
    bullet: { ...reading, indent: 12 },
    detail: { ...reading, indent: 12 },
    note,
    total: { ...reading, font: strong },
  };

  // Amounts are part of the text too, so their letters are checked and attached like the rest.
  const whole = [title, caption, ...lines.map(({ text, amount = "" }) => `${text} ${amount}`.trim())].join("\n");
  const sheets = await newSheets(pdf, serif, whole);
  sheets.writeSpaced("ZORV QENT", serif, 17, 7);
  sheets.space(18);
  sheets.ornament();
  sheets.space(14);
  sheets.write(title, { font: serif, size: 18, line: 24, centred: true });
  sheets.write(caption, { ...note, centred: true });
  sheets.space(12);
  for (const { text, kind, amount } of lines) {
    const lettering = kind ? letterings[kind] : reading;
    // These kinds introduce what follows. Room is kept for the line and two reading lines after
    // it, 18 + 2 × 15.5 = 49 for a heading, so that it doesn't end a sheet alone.
    if (kind === "heading" || kind === "label" || kind === "note") {
      sheets.space(8);
      sheets.keep(lettering.line + 2 * reading.line);
    }
    // A line with an amount is set without the bullet sign, even if it is a bullet.
    if (amount) sheets.amount(text, amount, lettering);
    else sheets.write(kind === "bullet" ? `•  ${text}` : text, lettering);
  }

  // Checked after the last line, when `sheets.letters` covers the whole paper.
  if (losesLetters(whole, sheets.letters)) {
    sheets.space(12);
    sheets.write(AMONG_LETTERS, note);
    await pdf.attach(new TextEncoder().encode(whole), "text.txt", {
      mimeType: "text/plain",
      description: "The text, letter by letter",
    });
  }
  // Saving comes last, as the attachment has to be in the document by then.
  return Buffer.from(await pdf.save());
}

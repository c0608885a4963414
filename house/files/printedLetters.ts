import { readFile } from "node:fs/promises";
import { resolve } from "node:path";
import fontkit from "@pdf-lib/fontkit";
import { type PDFDocument, type PDFFont, StandardFonts } from "pdf-lib";
import { lineRuns, type Run } from "./lineRuns";

/** No font here has the page's arrow, nor one that goes with the others the hyphen at which no line ends. */
const withinFonts = (text: string) => text.replaceAll("→", "–").replaceAll("\u2011", "-");

const codeOf = (letter: string) => letter.codePointAt(0) ?? 0;

/** Letters that no font here has lose their accents or, without a likeness, become "?". */
export function printableText(text: string, letters: ReadonlySet<number>): string {
  const known = (character: string) => letters.has(codeOf(character));
  const shown = withinFonts(text).normalize("NFC").replace(/\s+/gu, " ");
  return Array.from(shown.replace(/[\p{Format}\p{Control}]/gu, ""), (character) => {
    if (known(character)) return character;
    const plain = Array.from(character.normalize("NFKD")).filter((part) => !/\p{Mark}/u.test(part));
    return plain.map((part) => (known(part) ? part : "?")).join("");
  }).join("");
}

const lostLetters = (text: string, letters: ReadonlySet<number>): string[] =>
  Array.from(new Set(withinFonts(text).normalize("NFC"))).filter(
    (letter) => letter.trim() && !letters.has(codeOf(letter)),
  );

/** Whether a text has letters that would be lost in print. */
export const losesLetters = (text: string, letters: ReadonlySet<number>): boolean =>
  lostLetters(text, letters).length > 0;

const fontFile = (name: string) =>
  readFile(resolve(import.meta.dirname, "../../node_modules/@fontsource", `${name}.woff`));

/** The files of a face that looks like the standard one, the likeliest first. */
const scripts = ["latin", "latin-ext", "cyrillic", "greek", "vietnamese", "cyrillic-ext", "greek-ext"];
const cuts = {
  [StandardFonts.TimesRoman]: "400-normal",
  [StandardFonts.TimesRomanBold]: "700-normal",
  [StandardFonts.TimesRomanItalic]: "400-italic",
};

interface FurtherFont {
  font: PDFFont;
  /** The standard font that it completes. */
  completes: string;
  letters: ReadonlySet<number>;
}

/**
 * The fonts of a PDF that is set in a standard one, which knows Western letters only. `text` is all that will be
 * written: fonts that its letters don't need stay out of the file.
 */
export async function lettersFor(pdf: PDFDocument, western: PDFFont, text: string): Promise<PrintedLetters> {
  pdf.registerFontkit(fontkit);
  const embed = async (name: string) => pdf.embedFont(await fontFile(name), { subset: true });
  const arabic = await embed("tajawal/files/tajawal-arabic-400-normal");
  const further: FurtherFont[] = [];
  let lost = lostLetters(text, new Set([...western.getCharacterSet(), ...arabic.getCharacterSet()]));
  for (const script of scripts) {
    if (lost.length === 0) break;
    const name = `tinos/files/tinos-${script}`;
    const letters = new Set(fontkit.create(await fontFile(`${name}-400-normal`)).characterSet);
    const stillLost = lost.filter((letter) => !letters.has(codeOf(letter)));
    if (stillLost.length === lost.length) continue;
    lost = stillLost;
    for (const [completes, cut] of Object.entries(cuts)) {
      further.push({ font: await embed(`${name}-${cut}`), completes, letters });
    }
  }
  return new PrintedLetters(western, arabic, further);
}

interface PrintedRun extends Run {
  font: PDFFont;
}

/** Knows which font has which letter. */
export class PrintedLetters {
  /** What can be printed. */
  readonly known: ReadonlySet<number>;
  private readonly notWestern: RegExp;
  private readonly widths = new Map<PDFFont, Map<string, number>>();

  constructor(
    western: PDFFont,
    private readonly arabic: PDFFont,
    private readonly further: readonly FurtherFont[],
  ) {
    const letters = western.getCharacterSet();
    this.notWestern = new RegExp(`[^${letters.map((code) => `\\u{${code.toString(16)}}`).join("")}]`, "u");
    this.known = new Set([...letters, ...arabic.getCharacterSet(), ...further.flatMap((font) => [...font.letters])]);
  }

  private fontOf(letter: string, wanted: PDFFont): PDFFont {
    if (!this.notWestern.test(letter)) return wanted;
    const own = this.further.find(({ completes, letters }) => completes === wanted.name && letters.has(codeOf(letter)));
    return own?.font ?? this.arabic;
  }

  /** The pieces of a line from left to right, each with the font that has its letters. */
  runs(line: string, wanted: PDFFont, fromRight: boolean): PrintedRun[] {
    return lineRuns(line, fromRight).flatMap((run) => {
      if (run.isArabic) return { ...run, font: this.arabic };
      if (!this.notWestern.test(run.text)) return { ...run, font: wanted };
      const runs: PrintedRun[] = [];
      let { at } = run;
      for (const letter of run.text) {
        const last = runs.at(-1);
        const font = last && letter === " " ? last.font : this.fontOf(letter, wanted);
        if (last?.font === font) last.text += letter;
        else runs.push({ ...run, text: letter, at, font });
        at += letter.length;
      }
      return runs;
    });
  }

  /** How wide a part of a run is in print, where standard fonts go without the kerning that they are measured with. */
  printedWidth(text: string, { font, isArabic }: PrintedRun, size: number): number {
    const widths = this.widths.get(font) ?? new Map<string, number>();
    this.widths.set(font, widths);
    // Only Arabic letters change beside each other.
    return (isArabic ? [text] : Array.from(text)).reduce((sum, part) => {
      const width = widths.get(part) ?? font.widthOfTextAtSize(part, 1);
      widths.set(part, width);
      return sum + width * size;
    }, 0);
  }

  widthOf(line: string, wanted: PDFFont, size: number, fromRight: boolean): number {
    return this.runs(line, wanted, fromRight).reduce((sum, run) => {
      const { text, font } = run;
      return sum + (font === wanted ? font.widthOfTextAtSize(text, size) : this.printedWidth(text, run, size));
    }, 0);
  }
}

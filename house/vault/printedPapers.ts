/*
 * Prints a paper as a PDF from its title, rows and text when its file is opened. A file id is
 * compared with the ids of the papers first; if none matches, accepted agreements and then deal
 * papers are asked for the bytes.
 */
import { StandardFonts } from "pdf-lib";
import { type Lettering, newHousePdf, newSheets, quiet } from "../files/sheets";
import { acceptedBytes } from "../membership/agreements/agreementRecords";
import type { Store } from "../store";
import { dealPaperBytes } from "./dealPapers";
import { type Paper, papers } from "./papers";

/**
 * Begins the file id of each paper, so a change here parts documents already filed from their
 * papers.
 */
const prefix = "paper ";

/** Stands for a paper's bytes, which are made when they are asked for. */
export const paperFile = ({ name }: Pick<Paper, "name">) => `${prefix}${name}`;

export const paperWords = ({ title, rows, text }: Paper) =>
  [title, ...rows.map(([label, value]) => `${label}: ${value}`), text].join("\n");

async function printed(paper: Paper): Promise<Buffer> {
  const { title, rows, text } = paper;
  const pdf = await newHousePdf(title);
  const serif = await pdf.embedFont(StandardFonts.TimesRoman);
  const slanted = await pdf.embedFont(StandardFonts.TimesRomanItalic);
  const reading: Lettering = { font: serif, size: 11, line: 20 };
  const label: Lettering = { font: slanted, size: 10, line: 20, colour: quiet };
  const sheets = await newSheets(pdf, serif, paperWords(paper));
  // The calls from here on carry no positions: their order is the layout, from the ornament down
  // to the closing text.
  sheets.ornament();
  sheets.space(18);
  sheets.write(title, { font: serif, size: 18, line: 26, centred: true });
  sheets.space(22);
  for (const [name, value] of rows) sheets.record(`${name}:`, value, label, reading);
  sheets.space(16);
  sheets.write(text, { ...reading, line: 16 });
  return Buffer.from(await pdf.save());
}

/** The bytes of a file that is printed when someone opens it; undefined for one that is kept. */
export async function printedBytes(store: Store, fileId: string): Promise<Buffer | undefined> {
  const paper = papers.find((each) => paperFile(each) === fileId);
  return paper ? printed(paper) : ((await acceptedBytes(store, fileId)) ?? dealPaperBytes(store, fileId));
}

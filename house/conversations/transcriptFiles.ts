import { strToU8, zipSync } from "fflate";
import { StandardFonts } from "pdf-lib";
import writeExcelFile from "write-excel-file/node";
import { gold, type Lettering, losesLetters, newHousePdf, quiet, Sheets } from "../files/sheets";
import { html, type Markup } from "../markup";

export interface TranscriptRow {
  who: string;
  text: string;
}

export interface Transcript {
  title: string;
  messages: TranscriptRow[];
}

interface Line {
  text: string;
  heading: boolean;
  bullet: boolean;
}

/** A message's lines without the signs that chats write for emphasis. */
function linesOf(text: string): Line[] {
  return text.split(/\r?\n/).map((line) => {
    const [, heading, bullet, rest = ""] = /^\s*(?:(#{1,6})\s+|([-*•])\s+)?(.*)$/.exec(line) ?? [];
    const plain = rest.replace(/\*\*(.+?)\*\*/g, "$1").replace(/`([^`]+)`/g, "$1");
    return { text: plain, heading: heading !== undefined, bullet: bullet !== undefined };
  });
}

const writtenAt = () =>
  new Date().toLocaleString("en-GB", { timeZone: "Asia/Dubai", dateStyle: "long", timeStyle: "short" });

const closingWords =
  "Private & confidential. Prepared by the Zorv Qent desk. This transcript is no advice and no offer.";

async function pdfFile({ title, messages }: Transcript): Promise<Uint8Array> {
  const pdf = await newHousePdf(title);
  const serif = await pdf.embedFont(StandardFonts.TimesRoman);
  const strong = await pdf.embedFont(StandardFonts.TimesRomanBold);
  const letters = new Set(serif.getCharacterSet());
  const reading: Lettering = { font: serif, size: 10.5, line: 15 };
  const sheets = new Sheets(pdf, letters);
  sheets.writeSpaced("ZORV QENT", serif, 17, 7);
  sheets.space(18);
  sheets.ornament();
  sheets.space(14);
  sheets.write(title, { font: serif, size: 17, line: 23, centred: true });
  sheets.write(writtenAt(), { ...reading, size: 9, colour: quiet, centred: true });
  for (const { who, text } of messages) {
    sheets.space(14);
    sheets.keep(3 * reading.line);
    sheets.write(who, { ...reading, font: strong, size: 9, colour: gold });
    for (const line of linesOf(text)) {
      if (!line.text.trim()) sheets.space(reading.line / 2);
      else if (line.bullet) sheets.write(`•  ${line.text}`, { ...reading, indent: 12 });
      else sheets.write(line.text, line.heading ? { ...reading, font: strong } : reading);
    }
  }
  sheets.space(20);
  sheets.write(closingWords, { ...reading, size: 8, line: 12, colour: quiet, centred: true });

  const spoken = messages.map(({ who, text }) => `${who}:\n${text}`).join("\n\n");
  if (losesLetters(spoken, letters)) {
    sheets.write("The attached file transcript.txt holds letters that this document’s fonts lack.", {
      ...reading,
      size: 8,
      line: 12,
      colour: quiet,
      centred: true,
    });
    await pdf.attach(new TextEncoder().encode(spoken), "transcript.txt", {
      mimeType: "text/plain",
      description: "The conversation, letter by letter",
    });
  }
  return pdf.save();
}

/** Control characters have no place in an office file. */
const officeText = (text: string) => text.replace(/[^\P{Control}\t\n]|[\uFFFE\uFFFF]/gu, "");

const paragraph = (text: string, style: { bold?: boolean; colour?: string; size?: number; before?: number } = {}) =>
  html`<w:p><w:pPr><w:spacing w:before="${style.before ?? 0}" w:after="60"/></w:pPr><w:r><w:rPr>${
    style.bold && html`<w:b/>`
  }${style.colour && html`<w:color w:val="${style.colour}"/>`}<w:sz w:val="${style.size ?? 22}"/></w:rPr><w:t xml:space="preserve">${officeText(text)}</w:t></w:r></w:p>`;

const xml = (markup: Markup) => strToU8(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${markup.html}`);

function wordFile({ title, messages }: Transcript): Uint8Array {
  const said = messages.flatMap(({ who, text }) => [
    paragraph(who, { bold: true, colour: "997A3D", size: 18, before: 240 }),
    ...linesOf(text).map((line) => paragraph(line.bullet ? `•  ${line.text}` : line.text, { bold: line.heading })),
  ]);
  const office = "http://schemas.openxmlformats.org";
  return zipSync({
    "[Content_Types].xml": xml(
      html`<Types xmlns="${office}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>`,
    ),
    "_rels/.rels": xml(
      html`<Relationships xmlns="${office}/package/2006/relationships"><Relationship Id="rId1" Type="${office}/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
    ),
    "word/document.xml": xml(
      html`<w:document xmlns:w="${office}/wordprocessingml/2006/main"><w:body>${paragraph("ZORV QENT", { colour: "997A3D", size: 18 })}${paragraph(title, { bold: true, size: 32 })}${paragraph(writtenAt(), { colour: "6B6357", size: 18 })}${said}${paragraph(closingWords, { colour: "6B6357", size: 16, before: 360 })}<w:sectPr><w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440"/></w:sectPr></w:body></w:document>`,
    ),
  });
}

/** The most that a cell holds. */
const CELL = 32_767;

const sheetFile = ({ title, messages }: Transcript): Promise<Uint8Array> => {
  const cell = (value: string, more: object = {}) => ({
    type: String,
    value: officeText(value).slice(0, CELL),
    ...more,
  });
  const heading = { fontWeight: "bold" as const };
  return writeExcelFile(
    [
      [cell("Who", heading), cell("Message", heading)],
      ...messages.map(({ who, text }) => [
        cell(who, { alignVertical: "top" }),
        cell(text, { wrap: true, alignVertical: "top" }),
      ]),
    ],
    {
      columns: [{ width: 18 }, { width: 110 }],
      sheet: title.replace(/[\\/?*[\]:']/g, " ").slice(0, 31) || "Transcript",
      stickyRowsCount: 1,
    },
  ).toBuffer();
};

export const transcriptFormats = {
  pdf: { mime: "application/pdf", write: pdfFile },
  docx: { mime: "application/vnd.openxmlformats-officedocument.wordprocessingml.document", write: wordFile },
  xlsx: { mime: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet", write: sheetFile },
};

/*
 * Writes a conversation as a PDF, a Word document or a spreadsheet, each as bytes. The first two
 * share a path: a message is parsed into chat blocks, `partsOf` makes lines and tables of each
 * block, and `piecesOf` makes text and links of each line, which the writer then lays out. The
 * spreadsheet skips that parsing and keeps the text as typed, apart from control characters, cut
 * into cells where it is too long. Callers choose a writer through `transcriptFormats`.
 */
import { strToU8, zipSync } from "fflate";
import { StandardFonts } from "pdf-lib";
import writeExcelFile from "write-excel-file/node";
import { type ChatBlock, parseChatBlocks } from "../../src/chat/markdown/chatBlocks";
import { type LinkToken, tokenizeChatLinks } from "../../src/chat/markdown/chatLinks";
import { parseInline } from "../../src/chat/markdown/inlineTokens";
import { aroundWestern, isFromRight } from "../files/lineRuns";
import { losesLetters } from "../files/printedLetters";
import { gold, type Lettering, newHousePdf, newSheets, quiet } from "../files/sheets";
import { html, type Markup } from "../markup";

/**
 * `who` is printed as it stands above the message, and `text` still has its chat markup.
 */
export interface TranscriptRow {
  who: string;
  text: string;
}

export interface Transcript {
  title: string;
  messages: TranscriptRow[];
}

/** A line of a message, or a table in it. */
type Part =
  { pieces: LinkToken[]; heading?: boolean; indented?: boolean } | { rows: LinkToken[][][]; hasHeader: boolean };

/** Readers of files take no address that isn't a whole one. */
function readable(piece: LinkToken): LinkToken {
  if (piece.kind === "text") return piece;
  const { text, href } = piece;
  // A path such as "/listings" has no host and can't be parsed alone, so its words stay as plain
  // text. Whole addresses are written in the form that `URL` gives them, with spaces encoded.
  return URL.canParse(href) ? { ...piece, href: new URL(href).href } : { kind: "text", text };
}

/** A text with its links, without the signs that chats write for emphasis. */
const piecesOf = (text: string): LinkToken[] =>
  parseInline(text).flatMap(({ kind, text: words }) =>
    kind === "mono" ? [{ kind: "text" as const, text: words }] : tokenizeChatLinks(words).map(readable),
  );

/**
 * `more` goes on every line. Blank lines stay as parts of their own: "a", an empty line and "b"
 * make three.
 */
const linesOf = (text: string, more: object = {}): Part[] =>
  text.split(/\r?\n/).map((line) => ({ pieces: piecesOf(line), ...more }));

function partsOf(block: ChatBlock): Part[] {
  switch (block.kind) {
    case "table":
      // Without rows there is nothing to draw, and the Word writer takes its number of columns
      // from the longest row.
      if (block.rows.length === 0) return [];
      return [{ rows: block.rows.map((cells) => cells.map(piecesOf)), hasHeader: block.hasHeader }];
    case "list": {
      // An ordered list that starts at 3 gives its second item "4."; without a start it counts
      // from 1.
      const sign = (at: number) => (block.ordered ? `${(block.start ?? 1) + at}.` : "•");
      // The sign is put before the item is split, so an item of two lines has it on the first
      // only, with both indented.
      return block.items.flatMap((item, at) => linesOf(`${sign(at)}  ${item}`, { indented: true }));
    }
    case "code":
      // Code goes past `piecesOf`, so its asterisks and addresses are kept as characters and not
      // read as emphasis or links.
      return block.text.split("\n").map((text) => ({ pieces: [{ kind: "text", text }], indented: true }));
    default:
      return linesOf(block.text, { heading: block.kind === "heading", indented: block.kind === "quote" });
  }
}

/** An Arabic list may begin with an English name; an English text among Arabic ones is read as ever. */
function isReadFromRight(parts: readonly Part[], message: string): boolean {
  // All words of the block are judged together, table cells included, so that its parts share one
  // direction.
  const words = parts
    .flatMap((part) => ("rows" in part ? part.rows.flat(2) : part.pieces))
    .map(({ text }) => text)
    .join(" ");
  // In a message read from the right, one Arabic letter is enough to turn a block that would be
  // read from the left by itself. A block with none stays as it is.
  return isFromRight(words) || (isFromRight(message) && /\p{Script=Arabic}/u.test(words));
}

/**
 * The zone is fixed, so the server's own doesn't matter: 22:00 UTC is written as 02:00 of the next
 * day.
 */
const writtenAt = () =>
  new Date().toLocaleString("en-GB", { timeZone: "Asia/Dubai", dateStyle: "long", timeStyle: "short" });

const closingWords =
  "Private & confidential. Prepared by the Zorv Qent desk. This transcript is no advice and no offer.";

async function pdfFile({ title, messages }: Transcript): Promise<Uint8Array> {
  const pdf = await newHousePdf(title);
  const serif = await pdf.embedFont(StandardFonts.TimesRoman);
  const strong = await pdf.embedFont(StandardFonts.TimesRomanBold);
  const reading: Lettering = { font: serif, size: 10.5, line: 15 };
  // The conversation as typed, markup included. It serves to find letters that the fonts lack, and
  // it is the text of the attached file.
  const spoken = messages.map(({ who, text }) => `${who}:\n${text}`).join("\n\n");
  const sheets = await newSheets(pdf, serif, title + spoken);
  sheets.writeSpaced("ZORV QENT", serif, 17, 7);
  sheets.space(18);
  sheets.ornament();
  sheets.space(14);
  sheets.write(title, { font: serif, size: 17, line: 23, centred: true });
  sheets.write(writtenAt(), { ...reading, size: 9, colour: quiet, centred: true });
  for (const { who, text } of messages) {
    sheets.space(14);
    // Asks for 45 points (3 × 15) before the name is written, as room for the name and the first
    // lines under it.
    sheets.keep(3 * reading.line);
    sheets.write(who, { ...reading, font: strong, size: 9, colour: gold });
    parseChatBlocks(text).forEach((block, at) => {
      // Half a line, 7.5 points, parts the blocks; the first follows the name directly.
      if (at > 0) sheets.space(reading.line / 2);
      for (const part of partsOf(block)) {
        const bold = { ...reading, font: strong };
        // Only the first row is bold, and only where the table has a header.
        if ("rows" in part) sheets.table(part.rows, (row) => (row === 0 && part.hasHeader ? bold : reading));
        else sheets.write(part.pieces, { ...(part.heading ? bold : reading), indent: part.indented ? 12 : 0 });
      }
    });
  }
  sheets.space(20);
  sheets.write(closingWords, { ...reading, size: 8, line: 12, colour: quiet, centred: true });

  // The note and the attachment belong in one branch, so that the note appears only when the file
  // is there. Both have to come before `save`.
  if (losesLetters(spoken, sheets.letters)) {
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

/**
 * Measures are those of Word's format: `size` is in half points, so 22 is 11 points, and `before`
 * is in twentieths of a point, so 240 is 12 points. `colour` is six hex digits without a "#".
 */
interface Style {
  bold?: boolean;
  colour?: string;
  size?: number;
  before?: number;
  indented?: boolean;
  fromRight?: boolean;
}

/** In a paragraph that is read from the right, office programs want to hear it of each Arabic piece, too. */
const run = (text: string, { bold, colour, size = 22, fromRight }: Style) =>
  (fromRight ? aroundWestern(text) : [text]).map(
    (part, at) =>
      html`<w:r><w:rPr>${bold && html`<w:b/><w:bCs/>`}${colour && html`<w:color w:val="${colour}"/>`}<w:sz w:val="${size}"/><w:szCs w:val="${size}"/>${fromRight && at % 2 === 0 && html`<w:rtl/>`}</w:rPr><w:t xml:space="preserve">${officeText(part)}</w:t></w:r>`,
  );

/**
 * Word's schema fixes the order within `w:pPr`: direction, spacing, then indent. The indent of 240
 * is 12 points, as in the PDF. Bold, colour and size have no effect here, since they belong to the
 * runs.
 */
const paragraph = (runs: Markup[], { before = 0, indented = false, fromRight }: Style = {}) =>
  html`<w:p><w:pPr>${fromRight && html`<w:bidi/>`}<w:spacing w:before="${before}" w:after="60"/>${indented && html`<w:ind w:left="240"/>`}</w:pPr>${runs}</w:p>`;

/**
 * For text without links. The style goes to both: the run takes its lettering from it, the
 * paragraph its spacing and direction.
 */
const written = (text: string, style: Style = {}) => paragraph(run(text, style), style);

/**
 * The declaration has to be the very first thing in each XML file, and `strToU8` writes the UTF-8
 * that it promises.
 */
const xml = (markup: Markup) => strToU8(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${markup.html}`);

function wordFile({ title, messages }: Transcript): Uint8Array {
  /** Office files name addresses apart from the text. */
  const addresses: string[] = [];
  // Fills `addresses` as it goes, so every call has to be made before the relationships are
  // written from that list.
  const runs = (pieces: readonly LinkToken[], style: Style) =>
    pieces.flatMap((piece) => {
      if (piece.kind === "text") return run(piece.text, style);
      // `push` returns the new length, so the first address becomes "link1". The relationships
      // below count with `at + 1` and have to give the same ids. An address that occurs twice gets
      // two entries.
      const id = `link${addresses.push(piece.href)}`;
      return html`<w:hyperlink r:id="${id}">${run(piece.text, { ...style, colour: "997A3D" })}</w:hyperlink>`;
    });
  // Lines above, below and between the rows, none between columns. Four eighths make them half a
  // point thick.
  const edges = ["top", "bottom", "insideH"].map((edge) => html`<w:${edge} w:val="single" w:sz="4" w:color="D1C4A8"/>`);
  const partOf = (part: Part, before: number, fromRight: boolean) => {
    if (!("rows" in part)) {
      const style = { before, bold: part.heading, indented: part.indented, fromRight };
      return paragraph(runs(part.pieces, style), style);
    }
    // Word requires a paragraph in every cell, so an empty cell gets one, too.
    const cell = (pieces: LinkToken[], bold: boolean) =>
      html`<w:tc><w:tcPr><w:tcW w:w="0" w:type="auto"/></w:tcPr>${paragraph(runs(pieces, { bold, fromRight }), { fromRight })}</w:tc>`;
    const rows = part.rows.map(
      (cells, at) => html`<w:tr>${cells.map((pieces) => cell(pieces, at === 0 && part.hasHeader))}</w:tr>`,
    );
    // Rows may differ in length: with rows of two and three cells the grid has three columns.
    const columns = Array.from(
      { length: Math.max(...part.rows.map(({ length }) => length)) },
      () => html`<w:gridCol/>`,
    );
    // The width of 5000 is in fiftieths of a percent, thus the full 100. `w:bidiVisual` puts the
    // first column on the right. The empty paragraph at the end keeps Word from joining this table
    // to one that follows directly.
    return html`<w:tbl><w:tblPr>${fromRight && html`<w:bidiVisual/>`}<w:tblW w:w="5000" w:type="pct"/><w:tblBorders>${edges}</w:tblBorders></w:tblPr><w:tblGrid>${columns}</w:tblGrid>${rows}</w:tbl>${paragraph([])}`;
  };
  // Has to be built before the files are zipped: the relationships are written ahead of the
  // document there, and `addresses` is complete only once all messages have gone through `runs`.
  const said = messages.flatMap(({ who, text }) => [
    written(who, { bold: true, colour: "997A3D", size: 18, before: 240 }),
    ...parseChatBlocks(text).flatMap((block) => {
      const parts = partsOf(block);
      // Decided once for the block, so that a list or table doesn't change sides between its
      // parts.
      const fromRight = isReadFromRight(parts, text);
      // Only a block's first line gets the 6 points (120) above it, which keeps its further lines
      // together.
      return parts.map((part, at) => partOf(part, at === 0 ? 120 : 0, fromRight));
    }),
  ]);
  const office = "http://schemas.openxmlformats.org";
  const relations = `${office}/officeDocument/2006/relationships`;
  // The parts find each other by these paths: the root relationships lead to the document, and the
  // document's own give each link id its address. The `Override` is needed because the default for
  // "xml" wouldn't mark the document as a Word one.
  return zipSync({
    "[Content_Types].xml": xml(
      html`<Types xmlns="${office}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>`,
    ),
    "_rels/.rels": xml(
      html`<Relationships xmlns="${office}/package/2006/relationships"><Relationship Id="rId1" Type="${relations}/officeDocument" Target="word/document.xml"/></Relationships>`,
    ),
    "word/_rels/document.xml.rels": xml(
      html`<Relationships xmlns="${office}/package/2006/relationships">${addresses.map(
        (href, at) =>
          html`<Relationship Id="link${at + 1}" Type="${relations}/hyperlink" Target="${href}" TargetMode="External"/>`,
      )}</Relationships>`,
    ),
    "word/document.xml": xml(
      html`<w:document xmlns:w="${office}/wordprocessingml/2006/main" xmlns:r="${relations}"><w:body>${written("ZORV QENT", { colour: "997A3D", size: 18 })}${written(title, { bold: true, size: 32, fromRight: isFromRight(title) })}${written(writtenAt(), { colour: "6B6357", size: 18 })}${said}${written(closingWords, { colour: "6B6357", size: 16, before: 360 })}<w:sectPr><w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440"/></w:sectPr></w:body></w:document>`,
    ),
  });
}

/** As much as a cell holds. Letters that are written as two characters stay whole. */
const CELLFUL = /[\s\S]{1,32767}(?<![\uD800-\uDBFF](?=[\uDC00-\uDFFF]))/g;

const sheetFile = ({ title, messages }: Transcript): Promise<Uint8Array> => {
  // The type makes every value text, so a message that begins with "=" isn't taken for a formula.
  const cell = (value: string, more: object = {}) => ({ type: String, value, ...more });
  // `match` gives null for an empty text, and the fallback keeps that message's row. A text of
  // 40,000 plain letters makes two cells, of 32,767 and 7,233.
  const cellfuls = (text: string) => officeText(text).match(CELLFUL) ?? [""];
  const heading = { fontWeight: "bold" as const };
  // A long message runs on over several rows, with the name on the first only. Excel refuses some
  // signs in a sheet's name and more than 31 characters, so "Offer A/B" becomes "Offer A B", and
  // an empty title becomes "Transcript".
  return writeExcelFile(
    [
      [cell("Who", heading), cell("Message", heading)],
      ...messages.flatMap(({ who, text }) =>
        cellfuls(text).map((part, at) => [
          cell(at === 0 ? cellfuls(who)[0] : "", { alignVertical: "top" }),
          cell(part, { wrap: true, alignVertical: "top" }),
        ]),
      ),
    ],
    {
      columns: [{ width: 18 }, { width: 110 }],
      sheet: title.replace(/[\\/?*[\]:']/g, " ").slice(0, 31) || "Transcript",
      stickyRowsCount: 1,
    },
  ).toBuffer();
};

/**
 * `wordFile` returns its bytes directly and the other two return promises, so await each `write`.
 * A new format needs only its entry here, with a writer that takes a `Transcript`.
 */
export const transcriptFormats = {
  pdf: { mime: "application/pdf", write: pdfFile },
  docx: { mime: "application/vnd.openxmlformats-officedocument.wordprocessingml.document", write: wordFile },
  xlsx: { mime: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet", write: sheetFile },
};

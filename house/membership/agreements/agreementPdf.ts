import { StandardFonts } from "pdf-lib";
import { printableText } from "../../files/printedLetters";
import { hairline, type Lettering, newHousePdf, newSheets, paper, quiet } from "../../files/sheets";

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

/** A signature as it stands on paper: a picture of what was drawn, or the name as it was typed. */
interface WrittenSignature extends Signature {
  hand?: Uint8Array | string;
}

export interface PrintedAgreement {
  title: string;
  documentId: string;
  version: string;
  contentHash: string;
  body: AgreementBody;
  /** Given for an accepted or executed copy: the evidence appendix names them. */
  signatures?: readonly WrittenSignature[];
  /** ISO time in UTC; without one it is the last signature's, else now. */
  printedAt?: string;
}

const HAND_HEIGHT = 56;

const utcTime = (iso: string) => `${iso.slice(0, 19).replace("T", " ")} UTC`;

/** The whole agreement as a PDF, with an evidence appendix when it was signed. */
export async function agreementPdf(agreement: PrintedAgreement): Promise<Uint8Array> {
  const { title, documentId, version, contentHash, body, signatures = [] } = agreement;
  const pdf = await newHousePdf(`${title}, version ${version}`);
  const serif = await pdf.embedFont(StandardFonts.TimesRoman);
  const strong = await pdf.embedFont(StandardFonts.TimesRomanBold);
  const slanted = await pdf.embedFont(StandardFonts.TimesRomanItalic);
  const mono = await pdf.embedFont(StandardFonts.Courier);

  pdf.setSubject(documentId);
  // A signed copy is the same file however often it is printed.
  const printedAt = new Date(agreement.printedAt ?? signatures.at(-1)?.at ?? Date.now());
  pdf.setCreationDate(printedAt);
  pdf.setModificationDate(printedAt);
  pdf.setLanguage("en-GB");

  const reading: Lettering = { font: serif, size: 10.5, line: 15.5 };
  const clauseHeading: Lettering = { font: strong, size: 11, line: 18 };
  const label: Lettering = { font: slanted, size: 9.5, line: 14, colour: quiet };
  const digest: Lettering = { font: mono, size: 8, line: 14 };

  const names = signatures.flatMap(({ name, seat }) => [name, seat]);
  const sheets = await newSheets(pdf, serif, JSON.stringify([title, body, names]));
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
    for (const { name, at, seat, hand } of signatures) {
      sheets.space(16);
      sheets.keep(4 * reading.line + (hand ? HAND_HEIGHT : 0));
      sheets.record("Accepted by", name, label, { ...reading, font: strong });
      sheets.record("Time", utcTime(at), label, reading);
      sheets.record("Seat", seat, label, reading);
      if (typeof hand === "string") sheets.record("Signature", hand, label, { font: slanted, size: 20, line: 30 });
      else if (hand) sheets.picture("Signature", await pdf.embedPng(hand), HAND_HEIGHT, label);
    }
    if (names.some((name) => printableText(name, sheets.letters) !== name)) {
      sheets.space(16);
      sheets.write(
        "A name above has letters that this document’s fonts lack. The attached file acceptance.json holds it exactly as it was typed.",
        { ...reading, font: slanted },
      );
    }
    const record = {
      ...{ document_id: documentId, version, content_hash: contentHash },
      signatures: signatures.map(({ hand: _hand, ...signature }) => signature),
    };
    await pdf.attach(new TextEncoder().encode(JSON.stringify(record, null, 2)), "acceptance.json", {
      mimeType: "application/json",
      description: "The record of acceptance, letter by letter",
    });
  }

  const pages = pdf.getPages();
  const western = new Set(serif.getCharacterSet());
  pages.forEach((page, index) => {
    const small = { y: 50, size: 8, font: serif, color: quiet };
    const start = { x: paper.side, y: 64 };
    page.drawLine({ start, end: { x: paper.width - paper.side, y: 64 }, thickness: 0.5, color: hairline });
    page.drawText(printableText(`${documentId}  ·  Version ${version}`, western), { x: paper.side, ...small });
    const count = `Page ${index + 1} of ${pages.length}`;
    page.drawText(count, { x: paper.width - paper.side - serif.widthOfTextAtSize(count, 8), ...small });
  });
  return pdf.save();
}

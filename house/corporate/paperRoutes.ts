/*
 * Answers three requests for a PDF. The POST route prints what the request carries, a quotation if
 * there is one and otherwise the blueprint. The two GET routes look up a record with the member's
 * seat: the agreement is sent from stored bytes, while the invoice is composed anew at each
 * request. What is composed here first becomes a list of `PrintedLine`s for `printPaper` to lay
 * out, and every PDF leaves through `sendPdf`.
 */
import type { FastifyReply } from "fastify";
import { briefToMarkdown } from "../../src/corporate/export/briefToMarkdown";
import { asList, asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import { toHouseTime } from "../../src/ui/formats/houseTime";
import { formatMinorAmount } from "../../src/ui/formats/moneyText";
import { deskName } from "../accounts";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { dealPaperBytes } from "../vault/dealPapers";
import { findDocument } from "../vault/documents";
import { saveAs, sendFile } from "../vault/sendFile";
import { type PrintedLine, printPaper } from "./printedPaper";
import { payments, quotes } from "./quotes";

/** A blueprint's document line by line; its title is printed by itself. */
const blueprintLines = (blueprint: ReplyRecord): PrintedLine[] =>
  briefToMarkdown(blueprint)
    .split("\n")
    .slice(1)
    .filter((line) => line.trim() && line !== "---")
    .map((written) => {
      // The kind is read from the trimmed line, but `written` is kept because its indent tells a
      // detail from plain text.
      const line = written.trim();
      // Only a line that is bold from end to end is a label. “**Vans** and **boats**” has
      // asterisks inside, matches neither this pattern nor the next, and ends as plain text
      // without them.
      const [, label] = /^\*\*([^*]+)\*\*$/.exec(line) ?? [];
      if (label) return { text: label, kind: "label" };
      // The second character may not be an asterisk, so a line that opens in bold isn't taken for
      // a note. “*By May*” becomes the note “By May”.
      const [, note] = /^\*([^*].*)\*$/.exec(line) ?? [];
      if (note) return { text: note, kind: "note" };
      if (line.startsWith("## ")) return { text: line.slice(3), kind: "heading" };
      if (line.startsWith("- ")) return { text: line.slice(2), kind: "bullet" };
      // Three leading spaces make a detail; a line without a kind gets the ordinary lettering.
      return { text: line.replaceAll("**", ""), kind: written.startsWith("   ") ? "detail" : undefined };
    });

/** A quotation as its card shows it. */
function quotationLines(quote: ReplyRecord): PrintedLine[] {
  // Amounts are in minor units: 100,000 in CHF is printed as “CHF 1,000.00”.
  const money = (amount: unknown) => formatMinorAmount(asNumber(amount), asText(quote.currency));
  // Serves both the line items and the schedule, which differ only in the field that holds their
  // text.
  const rows = (list: unknown, name: string): PrintedLine[] =>
    asList(list)
      .map(asRecord)
      .map((each) => ({ text: asText(each[name]), amount: money(each.amount_minor) }));
  // The tax may come under either name, and `vat_minor` wins if both are there. With neither it is
  // 0, and the subtotal and tax rows are left out.
  const tax = asNumber(quote.vat_minor) ?? asNumber(quote.tax_minor) ?? 0;
  const total = asNumber(quote.total_minor) ?? 0;
  // A missing subtotal is worked out from the total: 105,000 less 5,000 gives 100,000.
  const taxed: PrintedLine[] = [
    { text: "SUBTOTAL", amount: money(quote.subtotal_minor ?? total - tax) },
    { text: asText(quote.tax_label) || "VAT", amount: money(tax) },
  ];
  // Any other terms, or none, are printed as milestone-based.
  const isInAdvance = quote.terms === "full_advance";
  // The order is that of the paper: items, tax, total, terms, schedule. The total is named after
  // the tax label whenever there is one, as in “VAT 5% incl.”, even if the tax is 0.
  return [
    ...rows(quote.line_items, "description"),
    ...(tax > 0 ? taxed : []),
    { text: quote.tax_label ? `${quote.tax_label} incl.` : "TOTAL", amount: money(total), kind: "total" },
    { text: isInAdvance ? "FULL PAYMENT IN ADVANCE" : "MILESTONE-BASED PAYMENT", kind: "label" },
    ...rows(quote.schedule, "label"),
  ];
}

/**
 * Adds the extension, so callers pass the bare name. Without a disposition the choice is left to
 * `saveAs`.
 */
const sendPdf = (reply: FastifyReply, name: string, bytes: Buffer, disposition?: "inline" | "attachment") =>
  sendFile(saveAs(reply, `${name}.pdf`, disposition), { bytes, mime: "application/pdf" });

/** The account to which members pay what the Private Office invoices. */
const transferTo = (invoice: string): PrintedLine[] => [
  { text: "Pay to", kind: "label" },
  { text: "Zorv Qent Private Office, First Dune Bank" },
  { text: "IBAN AE30 0331 2048 8190 7000 014, BIC FDBKAEAD" },
  { text: `Reference: ${invoice}` },
];

/** Blueprints and quotations are printed as the member's page has them, invoices and agreements from the records. */
export const corporatePaperRoutes: Routes = ({ members }, { store }) => {
  members.post("/export/blueprint", async ({ given, reply }) => {
    const { blueprint, quote } = given;
    // Required even when a quotation is to be printed; an empty record will do then.
    if (!isRecord(blueprint)) throw new Refusal(422, "There is no blueprint to print.");
    const title = asText(given.title) || "Project Blueprint";
    // Empty parts are dropped so that the dot stands only between two: “CP-1 · DRAFT”, but just
    // “CP-1” without a status.
    const caption = [given.reference, given.status].map(asText).filter(Boolean).join(" · ");
    const lines = isRecord(quote) ? quotationLines(quote) : blueprintLines(blueprint);
    const bytes = await printPaper({ title, caption, lines });
    // Only the exact word “attachment” asks for a download; any other value shows the paper
    // inline.
    return sendPdf(reply, title, bytes, given.disposition === "attachment" ? "attachment" : "inline");
  });

  members.get("/corporate/quotes/:id/pdf", async ({ seat, id, reply }) => {
    const { accepted_pdf_node_id = "" } = quotes.require(store, id, seat);
    const document = findDocument(store, accepted_pdf_node_id);
    const bytes = document && (await dealPaperBytes(store, document.file_id));
    // One refusal covers both a document that isn't found and one whose bytes are missing.
    if (!bytes) throw new Refusal(409, "There is no agreement for that quotation yet.");
    return sendPdf(reply, `Agreement ${id}`, bytes);
  });

  members.get("/corporate/payments/:id/invoice-pdf", async ({ seat, member, id, reply }) => {
    const payment = payments.require(store, id, seat);
    // A payment on which nothing has been booked may have no `paid_minor`, which counts as 0 in
    // the sums below.
    const { invoice_id, invoiced_at = "", label, currency, amount_minor, paid_minor = 0 } = payment;
    // The invoice number decides, not the status: a payment that still waits for its milestone has
    // none.
    if (!invoice_id) throw new Refusal(409, "The House hasn’t issued an invoice for that payment yet.");
    // Title and tax come from the quotation to which the payment points, looked up with the same
    // seat.
    const { title, tax_minor, tax_label } = quotes.require(store, payment.quote_id, seat);
    const money = (amount: number) => formatMinorAmount(amount, currency);
    // With 5,000 received of 105,000, the remainder is 100,000, printed as 1,000.00.
    const received: PrintedLine[] = [
      { text: "Received", amount: money(paid_minor) },
      { text: "Remaining", amount: money(amount_minor - paid_minor), kind: "total" },
    ];
    // The last three groups depend on the figures. The tax is only mentioned, since the amount
    // already contains it. What was received appears once something has been booked, and the
    // account to pay into only while something is open, so a fully paid invoice shows a remainder
    // of zero and no account.
    const lines: PrintedLine[] = [
      { text: "Billed to", kind: "label" },
      { text: `${member.name}, ${deskName(seat)}` },
      { text: "For", kind: "label" },
      { text: `${title} (quotation ${payment.quote_id})` },
      { text: label, amount: money(amount_minor), kind: "total" },
      ...(tax_minor > 0 ? [{ text: `${tax_label || "VAT"} is included.`, kind: "note" as const }] : []),
      ...(paid_minor > 0 ? received : []),
      ...(paid_minor < amount_minor ? transferTo(invoice_id) : []),
    ];
    const caption = `Issued on ${toHouseTime(invoiced_at).dateKey}`;
    return sendPdf(
      reply,
      `Invoice ${invoice_id}`,
      await printPaper({ title: `Invoice ${invoice_id}`, caption, lines }),
    );
  });
};

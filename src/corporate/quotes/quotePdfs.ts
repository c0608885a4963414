/*
 * Gets quotations and documents that the House keeps as PDFs and puts them up for preview. Both
 * preview functions give `show` the titles, a function that fetches the file and the words for a
 * failure, so the fetch is left for `show` to start. A quotation is printed from its record; any
 * other document is fetched by its path.
 */
import { fetchFromHouse } from "../../session/requests/askHouse";
import { formatCorporateServiceLabel } from "../brief/corporateServices";
import { fetchBlueprintPdfBlob, pdfFileOf } from "../export/blueprintPdf";
import type { PdfTitles, usePdfPreview } from "../export/usePdfPreview";
import type { CorporateQuote } from "./quoteRecords";

type ShowPdf = ReturnType<typeof usePdfPreview>["show"];

export const quoteTitle = ({ title, id }: CorporateQuote) => formatCorporateServiceLabel(title) || title || id;

const statusLabelOf = ({ status }: CorporateQuote) =>
  status === "accepted" ? "MANDATE ACCEPTED" : "FORMAL QUOTATION ISSUED";

/** Has the House print a quotation as it stands on screen. */
export function fetchQuotePdf(quote: CorporateQuote, disposition: "inline" | "attachment") {
  const { id, title, status, whole } = quote;
  // `whole` is the House's reply as it came, so what `readQuote` fills in, such as the "AED" for
  // an empty currency, isn't in it.
  const brief = { title, division: "Dravelin Group", workflow_stage: "submitted", status, quote: whole };
  return fetchBlueprintPdfBlob({ brief, draftId: id, status: statusLabelOf(quote), disposition });
}

export const previewQuotePdf = (show: ShowPdf, quote: CorporateQuote) =>
  show(
    { title: quoteTitle(quote), statusLabel: statusLabelOf(quote) },
    () => fetchQuotePdf(quote, "inline"),
    "Could not generate quotation PDF preview.",
  );

/** Shows a document that the House keeps: an invoice, an agreement. */
export const openServerPdf = (show: ShowPdf, path: string, titles: PdfTitles) =>
  show(
    titles,
    async () => pdfFileOf(await fetchFromHouse(path), `${titles.title || "document"}.pdf`),
    "Could not load PDF.",
  );

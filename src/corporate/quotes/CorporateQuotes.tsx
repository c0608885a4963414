/*
 * Brings the House's quotations and their payments together and gives each card the means to act
 * on them. The two books are read separately; payments are grouped by quotation and handed to the
 * `QuoteCard` they belong to. Answers and reported transfers go to the House and then refresh the
 * corporate books, from which the cards are drawn anew. PDFs share one preview dialog, whose state
 * lives here, above the cards.
 */
import { useEffect, useMemo } from "react";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { askHouse } from "../../session/requests/askHouse";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { saveFile } from "../../ui/files/saveFile";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { corporateBooks, OWN_OFFICE, refreshCorporateBooks } from "../books/corporateBooks";
import { postCorporateLocale } from "../conversation/postCorporateLocale";
import { CorporatePdfPreviewModal } from "../export/CorporatePdfPreviewModal";
import { usePdfPreview } from "../export/usePdfPreview";
import { CORPORATE_NO_ACCESS_TEXT } from "../noAccessText";
import { type QuoteActs, QuoteCard } from "./QuoteCard";
import { fetchQuotePdf, openServerPdf, previewQuotePdf, quoteTitle } from "./quotePdfs";
import { type PaymentTranche, readPayment, readQuote } from "./quoteRecords";
import styles from "./quotes.module.css";

const pathOf = (list: "quotes" | "payments", id: string, action: string) =>
  `/corporate/${list}/${encodeURIComponent(id)}/${action}`;

/**
 * One shared list for cards without tranches. A new `[]` at each rendering would count as a
 * changed prop and defeat the `memo` around `QuoteCard`.
 */
const NONE: readonly PaymentTranche[] = [];

/**
 * Sorting before grouping puts the tranches of each quotation in order: sequences 3, 2, 1 come out
 * as 1, 2, 3. `map` makes a new array first, so the sort leaves the kept answer as it was. Before
 * the payments are read the default gives an empty map.
 */
function tranchesByQuote(payments: readonly ReplyRecord[] = []) {
  const byQuote = new Map<string, PaymentTranche[]>();
  for (const payment of payments.map(readPayment).sort((one, other) => one.sequence - other.sequence)) {
    const others = byQuote.get(payment.quote_id);
    if (others) others.push(payment);
    else byQuote.set(payment.quote_id, [payment]);
  }
  return byQuote;
}

export interface CorporateQuotesProps {
  /** The quotation to bring into sight, asked for anew with each `seq`. */
  asked?: string;
  /**
   * Reaches only the card whose id is `asked`; the others get false. A new number changes that
   * card's prop even when the same quotation is asked for twice in a row.
   */
  seq?: number;
}

/** The House's quotations: to answer, to pay in tranches, and to keep as PDFs. */
export function CorporateQuotes({ asked, seq = 0 }: CorporateQuotesProps) {
  const quotes = useHouseRecords(corporateBooks.quotes, OWN_OFFICE, { anew: true });
  const payments = useHouseRecords(corporateBooks.payments, OWN_OFFICE, { anew: true });
  // Records are converted once per answer, so a quotation stays the same object while nothing new
  // has been read, and its memoized card needn't render again.
  const shown = useMemo(() => quotes.answer?.map(readQuote), [quotes.answer]);
  const tranches = useMemo(() => tranchesByQuote(payments.answer), [payments.answer]);
  const { preview, show, close } = usePdfPreview();
  // The House quotes in the currency of the member's country.
  useEffect(() => void postCorporateLocale(), []);

  // The cards get the same object as long as `show` is the same, so opening or closing the preview
  // doesn't render them all.
  const acts = useMemo<QuoteActs>(() => {
    // An accepted one takes its project on, too.
    const send = async (path: string, body: object) =>
      void (await readAgainAfter(() => askHouse(path, { body, mayBeEmpty: true }), refreshCorporateBooks));
    // `answer` and `reportTransfer` change something at the House and go through `send`, which
    // reads the books again. The PDFs change nothing, so they leave the books alone.
    return {
      answer: ({ id }, status) => send(pathOf("quotes", id, "respond"), { status }),
      reportTransfer: ({ id }) => send(pathOf("payments", id, "claim-transfer"), {}),
      preview: (quote) => void previewQuotePdf(show, quote),
      // The file is saved only once it has been fetched whole. A failure passes on to the card,
      // which shows it, whereas the previews hand their outcome to the dialog through `show`.
      download: async (quote) => {
        const { blob, filename } = await fetchQuotePdf(quote, "attachment");
        saveFile(blob, filename);
      },
      openAgreement: (quote) =>
        void openServerPdf(show, pathOf("quotes", quote.id, "pdf"), {
          title: quoteTitle(quote),
          statusLabel: "ACCEPTED AGREEMENT",
        }),
      openInvoice: ({ id, label }) =>
        void openServerPdf(show, pathOf("payments", id, "invoice-pdf"), {
          title: `Invoice · ${label || id}`,
          statusLabel: "CORPORATE INVOICE",
        }),
    };
  }, [show]);

  const reload = () => {
    // Both books are read again whichever failed, because one button serves the strips of both.
    void quotes.reload();
    void payments.reload();
  };
  // Without them an accepted quotation would look as if nothing had been paid.
  const lacksPayments = payments.error && !payments.answer && shown?.some(({ status }) => status === "accepted");

  // At most one of these lines shows, in order of weight: no access, failed quotations, loading,
  // none, missing payments. "None" comes after error and loading, so an unread list never passes
  // for an empty one. The cards below don't depend on that choice: quotations read earlier stay in
  // sight beside an error.
  return (
    <div className={styles.view}>
      <CorporatePdfPreviewModal {...preview} title={preview.title || "Formal House Quotation"} onClose={close} />
      {quotes.notAllowed ? (
        <p className={styles.line}>{CORPORATE_NO_ACCESS_TEXT}</p>
      ) : quotes.error ? (
        <ErrorStrip onRetry={reload} retryLabel="TRY AGAIN">
          YOUR QUOTES COULD NOT BE READ RIGHT NOW —
        </ErrorStrip>
      ) : !shown ? (
        <p role="status" className={styles.line}>
          LOADING…
        </p>
      ) : shown.length === 0 ? (
        <p className={styles.line}>NO QUOTES FROM THE HOUSE YET</p>
      ) : lacksPayments ? (
        <ErrorStrip onRetry={reload} retryLabel="TRY AGAIN">
          YOUR PAYMENTS COULD NOT BE READ RIGHT NOW —
        </ErrorStrip>
      ) : null}
      <SteadyRows as="div" className={styles.quotes}>
        {shown?.map((quote) => (
          <QuoteCard
            key={quote.id}
            quote={quote}
            tranches={tranches.get(quote.id) ?? NONE}
            acts={acts}
            asked={quote.id === asked && seq}
          />
        ))}
      </SteadyRows>
    </div>
  );
}

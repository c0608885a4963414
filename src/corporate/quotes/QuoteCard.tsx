/*
 * Draws one quotation with its sums, its payments and the buttons that its status allows. The card
 * holds no copy of the records: it calls the `acts` it is given and changes when new props arrive.
 * Answering, reporting a transfer and downloading share one `useAction`, so they lock each other
 * within a card and tell their outcome in the same place, while other cards stay usable. Focus is
 * kept when a change of status takes the pressed button away.
 */
import { memo, useId } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { useAction } from "../../session/actions/useAction";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { useIntoView } from "../../ui/focus/useIntoView";
import { formatMinorMoney } from "../../ui/formats/moneyText";
import { FactLine } from "../../ui/primitives/FactLine";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { humanizeStatus } from "../../ui/records/statusLabels";
import { classNames } from "../../ui/styles/classNames";
import { quoteTitle } from "./quotePdfs";
import { type CorporateQuote, type PaymentTranche, paymentStatus } from "./quoteRecords";
import styles from "./quotes.module.css";

/**
 * The three that return a promise are awaited by the card, which is busy until they settle. The
 * others return nothing, so whoever supplies them has to show their failures elsewhere.
 */
export interface QuoteActs {
  /** `answer`, `reportTransfer` and `download` fail with what the member reads. */
  answer: (quote: CorporateQuote, status: "accepted" | "declined") => Promise<void>;
  reportTransfer: (tranche: PaymentTranche) => Promise<void>;
  download: (quote: CorporateQuote) => Promise<void>;
  preview: (quote: CorporateQuote) => void;
  openAgreement: (quote: CorporateQuote) => void;
  openInvoice: (tranche: PaymentTranche) => void;
}

const HOW_TO_PAY =
  "To settle a tranche by bank transfer, use the account details the House has shared with you, then mark it as paid above. Online card payment is coming soon. The House confirms each receipt.";

/** What the member reads of a refusal without words. */
const UNSAID = "Error";

/** How a tranche stands, with what has been received of it. */
function standingOf({ status, paid_minor, amount_minor }: PaymentTranche, currency: string): string {
  // Amounts are whole minor units, and are subtracted as such before being formatted.
  const money = (amount: number) => formatMinorMoney(amount, currency);
  if (status === "claimed") return "TRANSFER REPORTED · AWAITING VERIFICATION";
  if (status !== "partially_paid") return paymentStatus(status).label;
  // With 40_000 paid of 100_000 in AED this reads "AED 400.00 OF AED 1,000.00 · REMAINING AED
  // 600.00".
  return `PARTIALLY PAID · ${money(paid_minor)} OF ${money(amount_minor)} · REMAINING ${money(amount_minor - paid_minor)}`;
}

interface TrancheProps {
  tranche: PaymentTranche;
  currency: string;
  /**
   * Belongs to the whole card: while one tranche is being reported, no other on it can be.
   */
  busy: boolean;
  onPaid: () => void;
  onInvoice: () => void;
}

/**
 * A transfer can be reported only for a tranche that is "due", so a "partially_paid" one has no
 * such button. The invoice depends on `invoice_id` alone, whatever the status, and isn't locked by
 * `busy`.
 */
function Tranche({ tranche, currency, busy, onPaid, onInvoice }: TrancheProps) {
  const { label, amount_minor, status, invoice_id } = tranche;
  return (
    <li className={styles[paymentStatus(status).tone]}>
      <span>{label}</span>
      <span className={styles.figure}>{formatMinorMoney(amount_minor, currency)}</span>
      <div className={styles.standing}>
        <div className={styles.state}>
          <FactLine>{standingOf(tranche, currency)}</FactLine>
        </div>
        {invoice_id ? (
          <WordButton quiet onClick={onInvoice}>
            INVOICE PDF
          </WordButton>
        ) : null}
        {status === "due" ? (
          <PortalButton small disabled={busy} onClick={onPaid}>
            I PAID BY TRANSFER
          </PortalButton>
        ) : null}
      </div>
    </li>
  );
}

/**
 * Tax decides the layout: without it the lines are followed by the total alone. With it a subtotal
 * comes first, worked out where the quotation has none: 105_000 less 5000 of tax gives 100_000. An
 * explicit subtotal of 0 is kept, as `??` replaces only null and undefined. A tax label changes
 * the last line, too: "VAT 5% incl." in place of "TOTAL".
 */
function Sums({ quote }: { quote: CorporateQuote }) {
  const { line_items, subtotal_minor, tax_minor, tax_label, total_minor, currency } = quote;
  // The key is needed only for the line items, which come from a list; the rows for subtotal, tax
  // and total have fixed places. The position serves as key because two items may have the same
  // description.
  const row = (label: string, amount: number, className?: string, key?: number) => (
    <div key={key} className={className}>
      <dt>{label}</dt>
      <dd className={styles.figure}>{formatMinorMoney(amount, currency)}</dd>
    </div>
  );
  return (
    <dl className={styles.sums}>
      {line_items.map(({ description, amount_minor }, at) => row(description, amount_minor, undefined, at))}
      {tax_minor > 0 ? (
        <>
          {row("SUBTOTAL", subtotal_minor ?? total_minor - tax_minor, classNames(styles.sum, styles.first))}
          {row(tax_label || "VAT", tax_minor, styles.sum)}
        </>
      ) : null}
      {row(tax_label ? `${tax_label} incl.` : "TOTAL", total_minor, classNames(styles.sum, styles.total))}
    </dl>
  );
}

interface QuoteCardProps {
  quote: CorporateQuote;
  /** In the order in which they fall due; none before the quotation is accepted. */
  tranches: readonly PaymentTranche[];
  /**
   * Has to stay the same object between renderings, or `memo` can't spare the card one.
   */
  acts: QuoteActs;
  /** The member has been led to it; another number each time. */
  asked: number | false;
}

/** One quotation: what it costs, what is paid when, and what the member can do with it. */
export const QuoteCard = memo(function QuoteCard({ quote, tranches, acts, asked }: QuoteCardProps) {
  const { id, status, terms, schedule, currency, accepted_pdf_node_id } = quote;
  const titleId = useId();
  // Joins the status of the quotation with those of its tranches, such as "accepted claimed
  // scheduled". Any of them can remove the button that was just pressed, so a change in any has to
  // count for the focus.
  const card = useFocusKept<HTMLElement>([status, ...tranches.map((tranche) => tranche.status)].join(" "));
  const inSight = useIntoView<HTMLElement>(asked);
  const { run, busy, told } = useAction();
  /** Nothing else can be pressed until the card shows what has come of it. */
  const act = (done: () => Promise<void>) =>
    run(async () => {
      // A failure leaves here as a rejection and is told by `Outcome`. On success the text is
      // empty, as the changed card or the saved file speaks for itself.
      await done();
      return "";
    }, UNSAID);
  const isAccepted = status === "accepted";
  // A claimed tranche counts as well, since the House has yet to confirm the transfer. With
  // nothing but scheduled or settled tranches left, the note on how to pay is dropped.
  const isToBePaid = tranches.some((tranche) => tranche.status === "due" || tranche.status === "claimed");
  return (
    <article
      ref={(article) => {
        // An element takes a single `ref`, and two hooks need this one, so the callback fills
        // both. It also passes on the null that React gives when the card goes. The `tabIndex` of
        // -1 lets the card take focus from code without becoming a stop for the Tab key.
        card.current = article;
        inSight.current = article;
      }}
      tabIndex={-1}
      aria-labelledby={titleId}
      className={styles.quote}
    >
      <header className={styles.head}>
        <span>FORMAL HOUSE QUOTATION · {id}</span>
        <StatusChip plain tone={isAccepted ? "green" : paymentStatus(status).tone}>
          {humanizeStatus(status)}
        </StatusChip>
      </header>
      <h2 id={titleId}>{quoteTitle(quote)}</h2>
      <Sums quote={quote} />
      <p className={styles.terms}>{terms === "full_advance" ? "FULL PAYMENT IN ADVANCE" : "MILESTONE-BASED PAYMENT"}</p>
      <ol className={styles.rail}>
        {tranches.length > 0
          ? tranches.map((tranche) => (
              <Tranche
                key={tranche.id}
                tranche={tranche}
                currency={currency}
                busy={busy}
                onPaid={() => act(() => acts.reportTransfer(tranche))}
                onInvoice={() => acts.openInvoice(tranche)}
              />
            ))
          : schedule.map(({ label, amount_minor }, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: what is only planned has no id
              <li key={at}>
                <span>{label}</span>
                <span className={styles.figure}>{formatMinorMoney(amount_minor, currency)}</span>
              </li>
            ))}
      </ol>
      <Outcome told={told} />
      <div className={styles.acts}>
        {status === "sent" ? (
          <>
            <PortalButton primary disabled={busy} onClick={() => act(() => acts.answer(quote, "accepted"))}>
              ACCEPT QUOTE
            </PortalButton>
            <WordButton disabled={busy} onClick={() => act(() => acts.answer(quote, "declined"))}>
              DECLINE
            </WordButton>
          </>
        ) : null}
        <WordButton quiet onClick={() => acts.preview(quote)}>
          PREVIEW PDF
        </WordButton>
        <WordButton quiet disabled={busy} onClick={() => act(() => acts.download(quote))}>
          DOWNLOAD PDF
        </WordButton>
        {accepted_pdf_node_id ? (
          <WordButton quiet onClick={() => acts.openAgreement(quote)}>
            ACCEPTED AGREEMENT PDF
          </WordButton>
        ) : null}
      </div>
      {isAccepted && isToBePaid ? <p className={styles.note}>{HOW_TO_PAY}</p> : null}
    </article>
  );
});

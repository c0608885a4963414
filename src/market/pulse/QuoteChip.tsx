import { asNumber } from "../../session/requests/replyFields";
import { asId, record } from "../../session/requests/replyRecords";
import { classNames } from "../../ui/styles/classNames";
import { ChangePercentCell } from "../../ui/tables/ChangePercentCell";
import styles from "./pulse.module.css";

/** What something trades at, and by how many per cent that has changed. */
export const readQuote = record({ symbol: asId, label: asId, price: asNumber, change_pct: asNumber });
export type PulseQuote = ReturnType<typeof readQuote>;

const written = (least: number, most: number) =>
  new Intl.NumberFormat("en-US", { minimumFractionDigits: least, maximumFractionDigits: most });
const whole = written(0, 0);
const hundredths = written(2, 2);
const fine = written(2, 3);

/** The smaller a price, the more of its decimals say something. */
export function formatQuotePrice(price: number | undefined): string {
  if (price === undefined) return "";
  return (price >= 1000 ? whole : price >= 10 ? hundredths : fine).format(price);
}

interface QuoteChipProps {
  quote: PulseQuote;
  /** For the tape. */
  compact?: boolean;
}

export const QuoteChip = ({ quote: { label, price, change_pct }, compact = false }: QuoteChipProps) => (
  <span className={classNames(styles.quote, compact && styles.compact)}>
    <small>{label.toUpperCase()}</small>
    <b>{formatQuotePrice(price)}</b>
    {change_pct === undefined ? null : <ChangePercentCell value={change_pct} />}
  </span>
);

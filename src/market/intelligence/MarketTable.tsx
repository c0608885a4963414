import { abbreviateNumber } from "../../ui/charts/abbreviateNumber";
import { ChangePercentCell } from "../../ui/tables/ChangePercentCell";
import { FigureTable } from "../../ui/tables/FigureTable";
import styles from "./intelligence.module.css";
import type { QuoteRow } from "./marketIntelligence";

const SPANS = ["1D", "1M", "3M"];

/** Shares and indexes with their last price and how it has moved. */
export function MarketTable({ rows }: { rows: readonly QuoteRow[] }) {
  if (rows.length === 0) return null;
  return (
    <FigureTable
      label="Shares and indexes"
      amounts
      headings={["", "LAST", ...SPANS]}
      rows={rows.map(({ symbol, label, price, changes }) => [
        <span key="name" className={styles.name} title={label}>
          <small>{symbol.toUpperCase()}</small> {label}
        </span>,
        abbreviateNumber(price),
        ...changes.map((change, at) => <ChangePercentCell key={SPANS[at]} value={change} />),
      ])}
    />
  );
}

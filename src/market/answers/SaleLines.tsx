/*
 * Lists sales from either source in one layout of day, place, rooms, plan status and price. The
 * caller passes the raw list with a map of member names, through which each value is read and then
 * formatted.
 */
import { asList, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import styles from "./MarketCards.module.css";
import { dayOf, formatAedSuffixed } from "./marketFigures";

/**
 * The first five are taken in the order received; nothing is sorted here, so the sender's order
 * decides which sales are seen.
 */
const MOST_SHOWN = 5;

interface SaleLinesProps {
  label: string;
  /**
   * Comes unchecked from the payload and is read through asList and asRecord.
   */
  sales: unknown;
  /** What a sale's members are called in this source. */
  names: { day: string; place: readonly string[]; layout: string; plan: string; price: string };
}

/** The latest sales, a line each. */
export function SaleLines({ label, sales, names }: SaleLinesProps) {
  // Takes the first of the place names that has a text, so a sale without a project shows its
  // area. When none has, the result is undefined.
  const place = (sale: ReplyRecord) => names.place.map((name) => asText(sale[name])).find(Boolean);
  return (
    <ul className={styles.sales} aria-label={label}>
      {asList(sales)
        .slice(0, MOST_SHOWN)
        .map(asRecord)
        .map((sale, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two sales may be alike, and none moves
          <li key={at}>
            <span className={styles.day}>{dayOf(sale[names.day])}</span>
            <span>
              <FactLine>{factLine([place(sale), asText(sale[names.layout])])}</FactLine>
            </span>
            <span className={styles.plan}>{asText(sale[names.plan])}</span>
            <strong>{formatAedSuffixed(sale[names.price])}</strong>
          </li>
        ))}
    </ul>
  );
}

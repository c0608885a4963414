import type { ReplyRecord } from "../../session/requests/replyFields";
import { computePropertyMetrics } from "../webResults/propertyMetrics";
import { fieldPriceLabel, listingFactChips } from "../webResults/webFields";
import { CardMetrics, hasMetrics } from "./CardMetrics";
import styles from "./ListingCard.module.css";

interface ListingFiguresProps {
  p: ReplyRecord;
  /** Stands where the price does when no figure is known. */
  unpriced: string;
}

/** What any listing card says under its title and place. Price and area stand once, among the figures if there are any. */
export function ListingFigures({ p, unpriced }: ListingFiguresProps) {
  const metrics = computePropertyMetrics(p);
  const price = fieldPriceLabel(p.fields) ?? metrics.priceDisplay ?? unpriced;
  const facts = listingFactChips(p.fields).filter(([key]) => key !== "size" || !metrics.areaDisplay);
  return (
    <>
      {hasMetrics(metrics) ? (
        <CardMetrics metrics={metrics} priceFallback={price} />
      ) : (
        <p className={styles.price}>{price}</p>
      )}
      {facts.length > 0 ? (
        <ul className={styles.facts}>
          {facts.map(([key, label]) => (
            <li key={key}>{label}</li>
          ))}
        </ul>
      ) : null}
    </>
  );
}

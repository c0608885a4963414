import type { ReplyRecord } from "../../session/replyFields";
import { computePropertyMetrics } from "../webResults/propertyMetrics";
import { fieldPriceLabel, listingFactChips } from "../webResults/webFields";
import { CardMetrics } from "./CardMetrics";
import styles from "./ListingCard.module.css";

interface ListingFiguresProps {
  p: ReplyRecord;
  /** Stands where the price does when no figure is known. */
  unpriced: string;
}

/** What any listing card says under its title and place. */
export function ListingFigures({ p, unpriced }: ListingFiguresProps) {
  const metrics = computePropertyMetrics(p);
  const price = fieldPriceLabel(p.fields) ?? metrics.priceDisplay;
  const facts = listingFactChips(p.fields);
  return (
    <>
      <p className={styles.price} data-known={price !== null}>
        {price ?? unpriced}
      </p>
      <CardMetrics metrics={metrics} priceFallback={price ?? unpriced} />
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

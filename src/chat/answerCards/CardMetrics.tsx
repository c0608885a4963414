import { Fact, Facts } from "../../ui/records/Facts";
import type { PropertyMetrics } from "../webResults/propertyMetrics";
import styles from "./ListingCard.module.css";

interface CardMetricsProps {
  metrics: PropertyMetrics | null | undefined;
  /** What is known of the price in words. */
  priceFallback?: string | null;
}

/** Whether anything is known of a listing's price and area. */
export function hasMetrics(metrics: PropertyMetrics): boolean {
  const { priceDisplay, areaDisplay, pricePerSqftDisplay, pricePerSqmDisplay } = metrics;
  return Boolean(priceDisplay || areaDisplay || pricePerSqftDisplay || pricePerSqmDisplay);
}

/** A listing's price, area and price per area, side by side. */
export function CardMetrics({ metrics, priceFallback }: CardMetricsProps) {
  if (!metrics || !hasMetrics(metrics)) return null;
  const { priceDisplay, areaDisplay, pricePerSqftDisplay, pricePerSqmDisplay } = metrics;
  return (
    <Facts className={styles.metrics}>
      <Fact label="Asking Price" figure leading={priceDisplay !== null}>
        {priceDisplay ?? (priceFallback || "On request")}
      </Fact>
      <Fact label="Area (sq ft / m²)" figure>
        {areaDisplay ? <AreaText metrics={metrics} /> : "Area not listed"}
      </Fact>
      <Fact label="Price / sq ft" figure>
        {pricePerSqftDisplay ?? "—"}
      </Fact>
      <Fact label="Price / m²" figure>
        {pricePerSqmDisplay ?? "—"}
      </Fact>
    </Facts>
  );
}

/** An area in both units, which breaks only between them. */
export function AreaText({ metrics: { sqftDisplay, sqmDisplay } }: { metrics: PropertyMetrics }) {
  return (
    <>
      <span className={styles.unbroken}>{sqftDisplay}</span> <span className={styles.unbroken}>({sqmDisplay})</span>
    </>
  );
}

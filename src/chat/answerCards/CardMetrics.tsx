import type { PropertyMetrics } from "../webResults/propertyMetrics";
import styles from "./ListingCard.module.css";

interface CardMetricsProps {
  metrics: PropertyMetrics | null | undefined;
  /** What is known of the price in words. */
  priceFallback?: string | null;
}

/** A listing's price, area and price per area, side by side. */
export function CardMetrics({ metrics, priceFallback }: CardMetricsProps) {
  if (!metrics) return null;
  const { priceDisplay, areaDisplay, pricePerSqftDisplay, pricePerSqmDisplay } = metrics;
  if (!priceDisplay && !areaDisplay && !pricePerSqftDisplay && !pricePerSqmDisplay) return null;
  return (
    <dl className={styles.metrics}>
      <div>
        <dt>Asking Price</dt>
        <dd data-known={priceDisplay !== null}>{priceDisplay ?? (priceFallback || "On request")}</dd>
      </div>
      <div>
        <dt>Area (sq ft / m²)</dt>
        <dd>{areaDisplay ? <AreaText metrics={metrics} /> : "Area not listed"}</dd>
      </div>
      <div>
        <dt>Price / sq ft</dt>
        <dd>{pricePerSqftDisplay ?? "—"}</dd>
      </div>
      <div>
        <dt>Price / m²</dt>
        <dd>{pricePerSqmDisplay ?? "—"}</dd>
      </div>
    </dl>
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

import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { normalizeInventoryAudience } from "../provenance/inventoryAudience";
import styles from "./badges.module.css";

interface ZorvListingPublicationBadgeProps {
  /** Why the House keeps it off the listings. */
  withheld?: string | null;
  /** The House owns the asset; only its own people see that. */
  isZazaDudeOwned?: boolean;
  audience?: string;
  compact?: boolean;
}

const REPRESENTED = "Published & marketed by Zorv Qent — single point of contact";

/** Whether the House markets a property. */
export function ZorvListingPublicationBadge({
  withheld,
  isZazaDudeOwned = false,
  audience = "house",
  compact = true,
}: ZorvListingPublicationBadgeProps) {
  const seen = normalizeInventoryAudience(audience);
  if (seen === "client" || seen === "investor") {
    if (withheld) return null;
    return (
      <InventoryChip tone="gold" title={REPRESENTED}>
        ZORV QENT LISTING
      </InventoryChip>
    );
  }
  if (withheld) {
    return (
      <InventoryChip tone="amber" title={withheld}>
        WITHHELD · {withheld.toUpperCase()}
      </InventoryChip>
    );
  }
  return (
    <span className={styles.publication} title={`${REPRESENTED} (does not imply Zorv Qent owns the asset)`}>
      <InventoryChip tone="green">PUBLISHED · ZORV QENT LISTING</InventoryChip>
      {seen === "house" && isZazaDudeOwned ? <InventoryChip tone="gold">ZORV QENT-OWNED</InventoryChip> : null}
      {compact ? null : <small>MARKETED BY ZORV QENT · SINGLE POINT OF CONTACT</small>}
    </span>
  );
}

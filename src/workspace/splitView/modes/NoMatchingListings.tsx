import { PortalButton } from "../../../ui/primitives/PortalButton";
import styles from "./modes.module.css";

export const NO_MATCHES =
  "No available listings match the active criteria (location, property type, bedrooms, readiness, and budget).";

/** Stands in the place of the listings while none of them passes what was asked for. */
export function NoMatchingListings({ onClear }: { onClear: () => void }) {
  return (
    <section className={styles.none}>
      <h2 className={styles.heading}>NO MATCHING INVENTORY</h2>
      <p className={styles.note}>{NO_MATCHES}</p>
      <PortalButton small onClick={onClear}>
        CLEAR FILTERS
      </PortalButton>
    </section>
  );
}

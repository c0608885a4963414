import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./ListingsPanel.module.css";

interface NoListingsProps {
  /** The House hasn't answered yet. */
  isOnTheWay: boolean;
  /** Something that the member can clear narrows the list. */
  hasFilter: boolean;
  onClear: () => void;
}

/** Stands in the list's place while there is nothing to list. */
export function NoListings({ isOnTheWay, hasFilter, onClear }: NoListingsProps) {
  if (isOnTheWay) {
    return (
      <p className={styles.waiting} role="status">
        LOADING ZORV QENT LISTINGS…
      </p>
    );
  }
  return (
    <div className={styles.nothing}>
      <p>{hasFilter ? "No listing matches these filters." : "No ZORV QENT listings are on the market right now."}</p>
      {hasFilter ? (
        <PortalButton small onClick={onClear}>
          CLEAR FILTERS
        </PortalButton>
      ) : null}
    </div>
  );
}

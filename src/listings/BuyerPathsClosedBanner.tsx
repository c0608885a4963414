import styles from "./BuyerPathsClosedBanner.module.css";
import { BUYER_PATHS_CLOSED_TEXT } from "./listingTexts";

/** Stands where a partner would write to buyers. */
export const BuyerPathsClosedBanner = () => (
  <p role="status" className={styles.banner}>
    {BUYER_PATHS_CLOSED_TEXT}
  </p>
);

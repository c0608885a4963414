import type { Ref } from "react";
import styles from "./BuyerPathsClosedBanner.module.css";
import { BUYER_PATHS_CLOSED_TEXT } from "./listingTexts";

/** Stands where a partner would write to buyers. */
export const BuyerPathsClosedBanner = ({ ref }: { ref?: Ref<HTMLParagraphElement> }) => (
  <p ref={ref} role="status" tabIndex={-1} className={styles.banner}>
    {BUYER_PATHS_CLOSED_TEXT}
  </p>
);

import { ListingBlock } from "../ListingBlock";
import styles from "./IntelligencePending.module.css";

/** Holds the place of the House's evidence while it is on its way. */
export const IntelligencePending = () => (
  <ListingBlock heading="HYDRATING QENT INSTITUTIONAL INTELLIGENCE…">
    <div className={styles.tiles} aria-hidden="true">
      <i className={styles.bar} />
      <i />
      <i />
      <i />
      <i />
    </div>
  </ListingBlock>
);

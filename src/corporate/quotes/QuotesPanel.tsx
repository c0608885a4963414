import { OfficeHead } from "../OfficeHead";
import { CorporateQuotes, type CorporateQuotesProps } from "./CorporateQuotes";
import styles from "./quotes.module.css";

/** The House's quotations beside the conversation. */
export const QuotesPanel = ({ onOpenFull, ...list }: CorporateQuotesProps & { onOpenFull?: () => void }) => (
  <>
    <div className={styles.panelHead}>
      <OfficeHead onOpenFull={onOpenFull}>Corporate · Formal House Quotations & Settlement</OfficeHead>
    </div>
    <CorporateQuotes {...list} />
  </>
);

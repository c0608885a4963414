import { formatMinorAmount } from "../formats/moneyText";
import styles from "./MinorAmount.module.css";

/** An amount that travels in hundredths, as a view's leading figure: these stand back behind the whole ones. */
export function MinorAmount({ amount, currency }: { amount: number | undefined; currency: string }) {
  const [whole, hundredths] = formatMinorAmount(amount, currency).split(".");
  return (
    <>
      {whole}
      {hundredths ? <span className={styles.hundredths}>.{hundredths}</span> : null}
    </>
  );
}

import styles from "./BrandWordmark.module.css";
import { OrnamentDivider } from "./OrnamentDivider";
import { SpacedLabel } from "./SpacedLabel";

/** The House's name in gold over an ornament, with an optional line below. */
export function BrandWordmark({ size = 30, sub }: { size?: number; sub?: string }) {
  return (
    <div className={styles.mark}>
      <div className={styles.name} style={{ fontSize: size }}>
        {"ZORV\u00a0QENT"}
      </div>
      <OrnamentDivider />
      {sub ? (
        <SpacedLabel color="var(--zq-gold-text)" style={{ textAlign: "center" }}>
          {sub}
        </SpacedLabel>
      ) : null}
    </div>
  );
}

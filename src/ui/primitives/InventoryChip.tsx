import type { CSSProperties, ReactNode } from "react";
import styles from "./InventoryChip.module.css";

const tones = new Map([
  ["gold", "var(--zq-gold)"],
  ["green", "var(--zq-green)"],
  ["blue", "var(--zq-blue)"],
  ["amber", "var(--zq-amber)"],
  ["red", "var(--zq-red-text)"],
  ["bone", "var(--zq-bone)"],
]);

interface InventoryChipProps {
  children: ReactNode;
  /** Gold, green, blue, amber, red or bone; anything else is dim. */
  tone?: string;
  title?: string;
  style?: CSSProperties;
  dataTestId?: string;
}

/** A small word about where a property comes from and how it stands, with a faint fill of its colour. */
export function InventoryChip({ children, tone = "dim", title, style, dataTestId }: InventoryChipProps) {
  const color = tones.get(tone) ?? "var(--zq-dim)";
  return (
    <span title={title} data-testid={dataTestId} className={styles.chip} style={{ color, ...style }}>
      {children}
    </span>
  );
}

import type { ReactNode } from "react";
import { PORTAL_THEME, RED_TEXT } from "../palette";
import styles from "./StatusChip.module.css";

const tones = {
  gold: PORTAL_THEME.gold,
  green: PORTAL_THEME.green,
  amber: PORTAL_THEME.amber,
  blue: PORTAL_THEME.blue,
  red: RED_TEXT,
  dim: PORTAL_THEME.dim,
};

/** A small bordered word that tells a state. An unknown tone is gold. */
export function StatusChip({ children, tone = "gold" }: { children: ReactNode; tone?: string }) {
  const color = Object.hasOwn(tones, tone) ? tones[tone as keyof typeof tones] : tones.gold;
  return (
    <span className={styles.chip} style={{ color, borderColor: `${color}44` }}>
      {children}
    </span>
  );
}

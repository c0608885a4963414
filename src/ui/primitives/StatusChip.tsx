import type { ReactNode } from "react";
import { PORTAL_THEME, RED_TEXT } from "../styles/palette";
import styles from "./StatusChip.module.css";

const tones = {
  gold: PORTAL_THEME.gold,
  green: PORTAL_THEME.green,
  amber: PORTAL_THEME.amber,
  blue: PORTAL_THEME.blue,
  red: RED_TEXT,
  dim: PORTAL_THEME.dim,
};

interface StatusChipProps {
  children: ReactNode;
  /** An unknown one is gold. */
  tone?: string;
  /** Without a border, for one of several in a line. */
  plain?: boolean;
}

/** A small bordered word that tells a state. */
export function StatusChip({ children, tone = "gold", plain = false }: StatusChipProps) {
  const color = Object.hasOwn(tones, tone) ? tones[tone as keyof typeof tones] : tones.gold;
  return (
    <span className={plain ? styles.word : styles.chip} style={{ color, borderColor: `${color}44` }}>
      {children}
    </span>
  );
}

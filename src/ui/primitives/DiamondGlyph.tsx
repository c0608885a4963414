import { PORTAL_THEME } from "../styles/palette";
import styles from "./glyphs.module.css";

/** The House's small diamond. */
export function DiamondGlyph({ size = 7, color = PORTAL_THEME.gold }: { size?: number; color?: string }) {
  return (
    <span aria-hidden="true" className={styles.diamond} style={{ width: size, height: size, background: color }} />
  );
}

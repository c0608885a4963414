import { classNames } from "../styles/classNames";
import { PORTAL_THEME } from "../styles/palette";
import { DiamondGlyph } from "./DiamondGlyph";
import styles from "./glyphs.module.css";

/** Two fading hairlines with a diamond between them. */
export function OrnamentDivider({ dim = false }: { dim?: boolean }) {
  return (
    <div aria-hidden="true" className={classNames(styles.ornament, dim && styles.ornamentDim)}>
      <DiamondGlyph size={5} color={dim ? PORTAL_THEME.goldDim : PORTAL_THEME.gold} />
    </div>
  );
}

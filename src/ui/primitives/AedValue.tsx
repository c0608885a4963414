import { PORTAL_THEME } from "../styles/palette";
import styles from "./AedValue.module.css";

interface AedValueProps {
  /** A number is written as dirhams, grouped as the member's device does it; anything else stands as it is. */
  v: number | string | null | undefined;
  color?: string;
  size?: number;
}

/** An amount in tabular figures. */
export function AedValue({ v, color = PORTAL_THEME.bone, size = 13 }: AedValueProps) {
  return (
    <span className={styles.value} style={{ color, fontSize: size }}>
      {typeof v === "number" ? `AED ${v.toLocaleString()}` : v}
    </span>
  );
}

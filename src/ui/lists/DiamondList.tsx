import { DiamondGlyph } from "../primitives/DiamondGlyph";
import styles from "./DiamondList.module.css";

interface DiamondListProps {
  items: readonly string[];
  /** The diamonds' colour. */
  color?: string;
}

/** Short points, each on its own line after the House's diamond. */
export function DiamondList({ items, color }: DiamondListProps) {
  return (
    <ul className={styles.points}>
      {items.map((item, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two points may say the same, and none moves
        <li key={at}>
          <DiamondGlyph size={5} color={color} />
          <span>{item}</span>
        </li>
      ))}
    </ul>
  );
}

import { classNames } from "../styles/classNames";
import styles from "./ChangePercentCell.module.css";

/** By how many per cent a price has moved, and which way. */
export function ChangePercentCell({ value }: { value: number | undefined }) {
  if (value === undefined) return <span className={styles.unknown}>—</span>;
  const isUp = value >= 0;
  return (
    <span className={classNames(styles.change, isUp ? styles.up : styles.down)}>
      {isUp ? "▲" : "▼"}
      {Math.abs(value).toFixed(2)}%
    </span>
  );
}

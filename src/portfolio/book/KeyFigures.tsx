import type { ReactNode } from "react";
import { classNames } from "../../ui/styles/classNames";
import styles from "./KeyFigures.module.css";

/** What a head says in figures: four in a row, two where there is no room. */
export function KeyFigures({ children, className }: { children: ReactNode; className?: string }) {
  return (
    <div className={classNames(styles.frame, className)}>
      <dl className={styles.figures}>{children}</dl>
    </div>
  );
}

interface KeyFigureProps {
  label: string;
  /** The one that the others belong to. */
  leading?: boolean;
  tone?: "green" | "red" | "dim";
  /** A line below it, or what can be done about it. */
  note?: ReactNode;
  children: ReactNode;
}

export function KeyFigure({ label, leading = false, tone, note, children }: KeyFigureProps) {
  return (
    <div>
      <dt>{label}</dt>
      <dd className={classNames(styles.figure, leading && styles.leading, tone && styles[tone])}>{children}</dd>
      {note ? <dd className={styles.note}>{note}</dd> : null}
    </div>
  );
}

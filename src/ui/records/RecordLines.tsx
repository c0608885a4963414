import type { ReactNode } from "react";
import styles from "./RecordLines.module.css";

/** What happened to a record, a line for each event. */
export function RecordLines({ children }: { children: ReactNode }) {
  return <ol className={styles.lines}>{children}</ol>;
}

interface RecordLineProps {
  /** The day, as the member reads it. */
  when: string;
  /** Below it, who did it. */
  by?: ReactNode;
  children: ReactNode;
}

export function RecordLine({ when, by, children }: RecordLineProps) {
  return (
    <li>
      <time>{when}</time>
      <div>
        {children}
        {by ? <p className={styles.by}>{by}</p> : null}
      </div>
    </li>
  );
}

import type { ReactNode } from "react";
import styles from "./ToolPanel.module.css";

/** What a conversation's head opens above its messages; it takes part of their height at most. */
export function ToolPanel({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section aria-label={label} data-tool="" className={styles.tool}>
      {children}
    </section>
  );
}

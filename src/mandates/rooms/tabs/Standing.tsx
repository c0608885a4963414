import type { ReactNode } from "react";
import styles from "./tabs.module.css";

/** How something stands with the House, as a fact's value: "Under review". */
export const Standing = ({ tone, children }: { tone?: "green" | "amber"; children: ReactNode }) => (
  <span className={styles.standing} data-tone={tone}>
    {children}
  </span>
);

import type { ReactNode } from "react";
import { useFocusWhen } from "../../ui/focus/useFocusWhen";
import styles from "./membership.module.css";

/**
 * Words that take the place of what was there before. They take the focus, so that they are read out and the Tab key
 * goes on from them.
 */
export function OutcomeText({ children }: { children: ReactNode }) {
  return (
    <div ref={useFocusWhen<HTMLDivElement>(true)} tabIndex={-1} className={styles.outcome}>
      {children}
    </div>
  );
}

import { type ReactNode, useEffect, useRef } from "react";
import styles from "./membership.module.css";

/**
 * Words that take the place of what was there before. They take the focus, so that they are read out and the Tab key
 * goes on from them.
 */
export function OutcomeText({ children }: { children: ReactNode }) {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => element.current?.focus(), []);
  return (
    <div ref={element} tabIndex={-1} className={styles.outcome}>
      {children}
    </div>
  );
}

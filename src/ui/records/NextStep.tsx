import type { ReactNode } from "react";
import { classNames } from "../styles/classNames";
import styles from "./NextStep.module.css";

interface NextStepProps {
  /** What waits for the member. */
  children: ReactNode;
  /** The button that does it: filled in the view's first one alone. */
  action?: ReactNode;
  /** Another one has the view's attention. */
  second?: boolean;
  "data-testid"?: string;
}

/** Something that waits for the member, with the button that does it. */
export function NextStep({ children, action, second = false, "data-testid": testId }: NextStepProps) {
  return (
    <div data-testid={testId} className={styles.frame}>
      <div className={classNames(styles.next, second && styles.second)}>
        <div className={styles.words}>{children}</div>
        {action ? <div className={styles.action}>{action}</div> : null}
      </div>
    </div>
  );
}

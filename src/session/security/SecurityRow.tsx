import type { ReactNode } from "react";
import { classNames } from "../../ui/styles/classNames";
import styles from "./security.module.css";

interface SecurityRowProps {
  title: ReactNode;
  /** Chips beside the title. */
  badges?: ReactNode;
  details: ReactNode;
  tone?: "current" | "alarm" | false;
  /** The row's buttons, or what stands in their place. */
  children?: ReactNode;
}

/** One device, passkey, desk or event. */
export function SecurityRow({ title, badges, details, tone, children }: SecurityRowProps) {
  return (
    <li className={classNames(styles.row, tone && styles[tone])}>
      <div className={styles.facts}>
        <div className={styles.title}>
          <span>{title}</span>
          {badges}
        </div>
        <div className={styles.details}>{details}</div>
      </div>
      {children ? <div className={styles.actions}>{children}</div> : null}
    </li>
  );
}

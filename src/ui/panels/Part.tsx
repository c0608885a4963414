import { type ReactNode, useId } from "react";
import { classNames } from "../styles/classNames";
import styles from "./Part.module.css";

interface PartProps {
  title?: ReactNode;
  /** What can be done with all of it, at the head's right end. */
  actions?: ReactNode;
  children: ReactNode;
  className?: string;
  "data-testid"?: string;
}

/** One matter of an opened record; hairlines set it apart from the next. */
export function Part({ title, actions, children, className, "data-testid": testId }: PartProps) {
  const heading = useId();
  return (
    <section
      aria-labelledby={title ? heading : undefined}
      className={classNames(styles.part, className)}
      data-testid={testId}
    >
      {title || actions ? (
        <header className={styles.head}>
          {title ? <h3 id={heading}>{title}</h3> : null}
          {actions ? <div className={styles.actions}>{actions}</div> : null}
        </header>
      ) : null}
      {children}
    </section>
  );
}

interface RecordHeadProps {
  title: ReactNode;
  /** How it stands. */
  chip?: ReactNode;
  /** What else there is to know at a glance. */
  children?: ReactNode;
}

/** What heads an opened record: its name, how it stands, and a quiet line below. */
export function RecordHead({ title, chip, children }: RecordHeadProps) {
  return (
    <header className={styles.record}>
      <h2>{title}</h2>
      {chip ? <div className={styles.chip}>{chip}</div> : null}
      {children ? <p className={styles.note}>{children}</p> : null}
    </header>
  );
}

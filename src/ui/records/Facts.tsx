import type { ReactNode } from "react";
import { unbrokenReferences } from "../primitives/FactLine";
import { asWritten } from "../styles/asWritten";
import { classNames } from "../styles/classNames";
import styles from "./Facts.module.css";

/** What is known of a thing: small labels above their values, in as many columns as fit. */
export function Facts({ className, children }: { className?: string; children: ReactNode }) {
  return <dl className={classNames(styles.facts, className)}>{children}</dl>;
}

/** The same as rows, each label beside its value. */
export function FactRows({ children }: { children: ReactNode }) {
  return <dl className={styles.rows}>{children}</dl>;
}

interface FactProps {
  label: ReactNode;
  /** The value is a number, an amount or a measure. */
  figure?: boolean;
  /** The value that matters most among its neighbours. */
  leading?: boolean;
  /** The value is long, and takes the whole line. */
  wide?: boolean;
  /** The value is copied letter by letter. */
  exact?: boolean;
  children: ReactNode;
}

export function Fact({ label, figure = false, leading = false, wide = false, exact = false, children }: FactProps) {
  const look = classNames(figure && styles.figure, leading && styles.leading);
  return (
    <div className={wide ? styles.wide : undefined}>
      <dt>{label}</dt>
      <dd {...(exact ? asWritten(look) : { className: look })}>{unbrokenReferences(children)}</dd>
    </div>
  );
}

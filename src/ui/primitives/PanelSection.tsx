import type { ReactNode } from "react";
import { classNames } from "../styles/classNames";
import { DiamondGlyph } from "./DiamondGlyph";
import styles from "./PanelSection.module.css";
import { SpacedLabel } from "./SpacedLabel";

interface PanelSectionProps {
  label?: ReactNode;
  /** Stands at the header's right end. */
  right?: ReactNode;
  /** Replaces the header's diamond. */
  left?: ReactNode;
  children?: ReactNode;
  pad?: boolean;
  tone?: "deep";
  /** Fills the parent's height; the body takes what the header leaves, and clips. */
  fill?: boolean;
}

/** A bordered section with an optional header row. */
export function PanelSection({ label, right, left, children, pad = true, tone, fill = false }: PanelSectionProps) {
  return (
    <section className={classNames(styles.section, tone === "deep" && styles.deep, fill && styles.fill)}>
      {label ? (
        <header className={styles.header}>
          {left ?? <DiamondGlyph size={5} />}
          <SpacedLabel color="var(--zq-gold-text)">{label}</SpacedLabel>
          {right ? <div className={styles.right}>{right}</div> : null}
        </header>
      ) : null}
      <div className={classNames(styles.body, pad && styles.padded)}>{children}</div>
    </section>
  );
}

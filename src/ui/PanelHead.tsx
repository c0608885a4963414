import type { ReactNode } from "react";
import styles from "./PanelHead.module.css";
import { DiamondGlyph } from "./primitives/DiamondGlyph";
import { SignGlyph, type SignName } from "./primitives/SignGlyph";

interface PanelHeadProps {
  title: ReactNode;
  /** In place of the House's diamond. */
  sign?: SignName;
  /** What it is about, in a few words beside the title. */
  note?: ReactNode;
  /** What can be done with all of it, at the right. */
  children?: ReactNode;
}

/** The line that heads a panel or a page. A place without a margin of its own says how far in with `--zq-head-inset`. */
export function PanelHead({ title, sign, note, children }: PanelHeadProps) {
  return (
    <header className={styles.head}>
      {sign ? <SignGlyph sign={sign} /> : <DiamondGlyph size={5} />}
      <h2>{title}</h2>
      {note ? <p className={styles.note}>{note}</p> : null}
      {children ? <div className={styles.actions}>{children}</div> : null}
    </header>
  );
}

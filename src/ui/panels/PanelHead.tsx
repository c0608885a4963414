import type { ReactNode } from "react";
import { DiamondGlyph } from "../primitives/DiamondGlyph";
import { SignGlyph, type SignName } from "../primitives/SignGlyph";
import { WordButton } from "../primitives/WordButton";
import { classNames } from "../styles/classNames";
import styles from "./PanelHead.module.css";

/** How many letters of the way back and the title fit beside each other in a phone's width. */
const MOST_ON_A_PHONE = 30;

interface PanelHeadProps {
  title: ReactNode;
  /** In place of the House's diamond. */
  sign?: SignName;
  /** For a record that was opened from a list: the one way back there. Where its words don't fit, only its arrow is seen. */
  back?: { label: string; onClick?: () => void };
  /** What it is about, in a few words beside the title. */
  note?: ReactNode;
  /** What can be done with all of it, at the right. */
  children?: ReactNode;
}

/** The line that heads a panel or a page. A place without a margin of its own says how far in with `--zq-head-inset`. */
export function PanelHead({ title, sign, back, note, children }: PanelHeadProps) {
  const isWordy = back && (typeof title !== "string" || back.label.length + title.length > MOST_ON_A_PHONE);
  return (
    <header className={classNames(styles.head, back && styles.record, isWordy && styles.wordy)}>
      {back ? (
        <WordButton
          quiet
          sign="arrowLeft"
          title={back.label}
          aria-label={back.label}
          className={styles.back}
          onClick={back.onClick}
        >
          <span>{back.label}</span>
        </WordButton>
      ) : sign ? (
        <SignGlyph sign={sign} />
      ) : (
        <DiamondGlyph size={5} />
      )}
      <h2>{title}</h2>
      {note ? <p className={styles.note}>{note}</p> : null}
      {children ? <div className={styles.actions}>{children}</div> : null}
    </header>
  );
}

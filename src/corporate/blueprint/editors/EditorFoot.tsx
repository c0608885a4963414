import type { ReactNode } from "react";
import { WordButton } from "../../../ui/primitives/WordButton";
import styles from "./editors.module.css";

interface EditorFootProps {
  /** Why what is typed can't be saved. */
  refusal: string | undefined;
  saveLabel?: string;
  onSave: () => void;
  onCancel: () => void;
  /** Stands before the two ways out: what adds a row. */
  children?: ReactNode;
  /** The keys that do the same. */
  hint?: string;
}

/** The last lines of every open editor. */
export function EditorFoot({ refusal, saveLabel = "SAVE", onSave, onCancel, children, hint }: EditorFootProps) {
  return (
    <>
      {refusal ? (
        <span role="alert" className={styles.refusal}>
          {refusal}
        </span>
      ) : null}
      <span className={styles.foot}>
        {children}
        <WordButton onClick={onSave}>{saveLabel}</WordButton>
        <WordButton quiet onClick={onCancel}>
          CANCEL
        </WordButton>
        {hint ? <span className={styles.hint}>{hint}</span> : null}
      </span>
    </>
  );
}

import type { ReactNode } from "react";
import styles from "./FactLine.module.css";

const BETWEEN = " · ";

/** Facts joined by this go into a `FactLine`. */
export const factLine = (facts: readonly (string | false | null | undefined)[]) => facts.filter(Boolean).join(BETWEEN);

/** Facts in a row; one that has no room goes to the next line as a whole, and no dot is left at a line's end. */
export function FactLine({ children }: { children: string }) {
  return (
    <span className={styles.line}>
      {children.split(BETWEEN).map((fact, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a fact has no other name than its place
        <span key={at} className={styles.fact}>
          {at > 0 ? <span className={styles.dot}>{BETWEEN}</span> : null}
          {unbrokenReferences(fact)}
        </span>
      ))}
    </span>
  );
}

/** Looked for from a word's first letter alone: from each of them, a word without end would take seconds. */
const HYPHENED = /((?<!\S)\S+-\S+)/;

/** A text whose references and hyphened words don't break at their hyphens: "DR-1001", "off-plan". */
export function unbrokenReferences(text: ReactNode): ReactNode {
  if (typeof text !== "string" || !HYPHENED.test(text)) return text;
  return text.split(HYPHENED).map((part, at) =>
    at % 2 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text
      <span key={at} className={styles.whole}>
        {part}
      </span>
    ) : (
      part
    ),
  );
}

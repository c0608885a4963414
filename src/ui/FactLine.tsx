import { Fragment } from "react";
import styles from "./FactLine.module.css";

const BETWEEN = "  ·  ";

/** Facts joined by this go into a `FactLine`. */
export const factLine = (facts: readonly (string | false | null | undefined)[]) => facts.filter(Boolean).join(BETWEEN);

/** Facts in a row; one that has no room goes to the next line as a whole. */
export function FactLine({ children }: { children: string }) {
  return children.split(BETWEEN).map((fact, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a fact has no other name than its place
    <Fragment key={at}>
      {at > 0 ? BETWEEN : ""}
      <span className={styles.fact}>{fact}</span>
    </Fragment>
  ));
}

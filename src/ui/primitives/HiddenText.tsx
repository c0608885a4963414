import type { ComponentProps } from "react";
import styles from "./HiddenText.module.css";

/** Words for assistive technology alone. */
export function HiddenText(text: Pick<ComponentProps<"span">, "children" | "role">) {
  return <span {...text} className={styles.hidden} />;
}

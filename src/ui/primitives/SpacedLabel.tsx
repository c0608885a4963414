import type { CSSProperties, ReactNode } from "react";
import { classNames } from "../styles/classNames";
import styles from "./SpacedLabel.module.css";

interface SpacedLabelProps {
  children: ReactNode;
  color?: string;
  style?: CSSProperties;
  /** A size up, for labels that are read rather than glanced at. */
  reading?: boolean;
}

/** Upper-case mono text, widely spaced. */
export function SpacedLabel({ children, color, style, reading = false }: SpacedLabelProps) {
  const larger = reading || (style?.textTransform !== undefined && style.textTransform !== "uppercase");
  return (
    <div className={classNames(styles.label, larger && styles.reading)} style={color ? { color, ...style } : style}>
      {children}
    </div>
  );
}

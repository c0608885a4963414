import type { ComponentPropsWithoutRef } from "react";
import { classNames } from "../styles/classNames";
import styles from "./SideScroll.module.css";

interface SideScrollProps extends ComponentPropsWithoutRef<"section"> {
  "aria-label": string;
}

/** Holds a table that may be wider than its place. It fades towards the side where more of it lies. */
export function SideScroll({ className, ...area }: SideScrollProps) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll only what has the focus
    <section {...area} tabIndex={0} className={classNames(styles.scroller, className)} />
  );
}

import type { ComponentPropsWithRef } from "react";
import { classNames } from "../styles/classNames";
import styles from "./TextLink.module.css";

/** A button that reads as a link: the quiet way to another step of the same screen. */
export function TextLink({ className, ...button }: ComponentPropsWithRef<"button">) {
  return <button type="button" {...button} className={classNames(styles.link, className)} />;
}

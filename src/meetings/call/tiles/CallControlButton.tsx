/*
 * Draws a captioned icon button and hands whatever else it is given to the native button.
 */
import type { ComponentPropsWithRef } from "react";
import { classNames } from "../../../ui/styles/classNames";
import styles from "./CallControlButton.module.css";
import { CallIcon, type CallIconName } from "./CallIcon";

interface CallControlButtonProps extends Omit<ComponentPropsWithRef<"button">, "children"> {
  icon: CallIconName;
  label: string;
  active?: boolean;
  danger?: boolean;
  /** It records now. */
  rec?: boolean;
}

/** A round button with its word below. */
export function CallControlButton(props: CallControlButtonProps) {
  // The rest is spread after `type`, which a caller may so override, but before `className`, which
  // stays the component's own.
  const { icon, label, active = false, danger = false, rec = false, title = label, ...button } = props;
  // Danger outranks recording, and recording outranks active.
  const state = danger ? styles.danger : rec ? styles.rec : active && styles.active;
  return (
    <button type="button" title={title} {...button} className={classNames(styles.control, state)}>
      <span className={styles.face}>
        <CallIcon name={icon} />
      </span>
      {label}
    </button>
  );
}

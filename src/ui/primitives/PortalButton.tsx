import type { ComponentPropsWithRef } from "react";
import { useFocusReturn } from "../focus/useFocusReturn";
import { classNames } from "../styles/classNames";
import styles from "./PortalButton.module.css";

export interface PortalButtonProps extends ComponentPropsWithRef<"button"> {
  /** The one filled button of a card or form. */
  primary?: boolean;
  small?: boolean;
  full?: boolean;
  /** For declining, withdrawing, passing and rejecting. */
  danger?: boolean;
  circular?: boolean;
  "data-testid"?: string;
}

/** The portal's button. */
export function PortalButton({
  primary = false,
  small = false,
  full = false,
  danger = false,
  circular = false,
  type = "button",
  className,
  ...button
}: PortalButtonProps) {
  const focusReturn = useFocusReturn(Boolean(button.disabled));
  return (
    <button
      {...focusReturn}
      {...button}
      type={type}
      className={classNames(
        styles.button,
        primary && styles.primary,
        small && styles.small,
        full && styles.full,
        danger && styles.danger,
        circular && styles.circular,
        className,
      )}
    />
  );
}

import type { CSSProperties } from "react";
import { PortalButton, type PortalButtonProps } from "../../ui/primitives/PortalButton";
import type { ZorvTheme } from "../../ui/styles/zorvTheme";
import styles from "./contracts.module.css";

/** The one rule for the buttons of the contract views. */
export function contractButtonStyle(theme: ZorvTheme, { primary = false, disabled = false } = {}): CSSProperties {
  return {
    color: primary ? theme.bg : theme.gold,
    background: primary ? theme.gold : "transparent",
    borderColor: primary ? theme.gold : theme.line,
    ...(disabled ? { opacity: 0.5, cursor: "not-allowed" } : {}),
  };
}

/** The portal's button in the colours of a contract view. */
export function ContractButton({ theme, ...button }: PortalButtonProps & { theme: ZorvTheme }) {
  return <PortalButton {...button} className={styles.button} style={contractButtonStyle(theme, button)} />;
}

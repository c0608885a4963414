import { PortalButton, type PortalButtonProps } from "../../ui/primitives/PortalButton";
import type { ZorvTheme } from "../../ui/zorvTheme";
import styles from "./contracts.module.css";
import { contractButtonStyle } from "./contractTheme";

/** The portal's button in the colours of a contract view. */
export function ContractButton({ theme, ...button }: PortalButtonProps & { theme: ZorvTheme }) {
  return <PortalButton {...button} className={styles.button} style={contractButtonStyle(theme, button)} />;
}

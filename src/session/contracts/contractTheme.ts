import type { CSSProperties } from "react";
import { type ZorvTheme, zorvTheme } from "../../ui/zorvTheme";

/** Gives a contract view the colours of a portal's own palette; the House's stand on every page already. */
export function contractColours(theme: ZorvTheme): CSSProperties {
  if (theme === zorvTheme) return {};
  const colours = {
    "--zq-bg": theme.bg,
    "--zq-bg2": theme.panel2,
    "--zq-panel2": theme.panel2,
    "--zq-line": theme.line,
    "--zq-line-soft": theme.lineSoft,
    "--zq-gold": theme.gold,
    "--zq-gold-dim": theme.gold,
    "--zq-bone": theme.bone,
    "--zq-mut": theme.mut,
    "--zq-dim": theme.mut,
    "--zq-amber": theme.amber,
    "--zq-green": theme.green,
    "--zq-red": theme.red,
    "--zq-red-text": theme.red,
  };
  return { ...colours, color: theme.bone };
}

/** The one rule for the buttons of the contract views. */
export function contractButtonStyle(theme: ZorvTheme, { primary = false, disabled = false } = {}): CSSProperties {
  return {
    color: primary ? theme.bg : theme.gold,
    background: primary ? theme.gold : "transparent",
    borderColor: primary ? theme.gold : theme.line,
    ...(disabled ? { opacity: 0.5, cursor: "not-allowed" } : {}),
  };
}

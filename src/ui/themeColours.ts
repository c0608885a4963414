import type { CSSProperties } from "react";
import { type ZorvTheme, zorvTheme } from "./zorvTheme";

/** Gives everything inside an element another palette; the House's own stands on every page already. */
export function themeColours(theme: ZorvTheme): CSSProperties {
  if (theme === zorvTheme) return {};
  const properties = {
    "--zq-bg": theme.bg,
    "--zq-bg2": theme.panel2,
    "--zq-panel": theme.panel,
    "--zq-panel2": theme.panel2,
    "--zq-line": theme.line,
    "--zq-line-soft": theme.lineSoft,
    "--zq-gold": theme.gold,
    "--zq-gold-hi": theme.goldHi,
    "--zq-gold-dim": theme.goldDim,
    "--zq-bone": theme.bone,
    "--zq-mut": theme.mut,
    "--zq-dim": theme.dim,
    "--zq-amber": theme.amber,
    "--zq-green": theme.green,
    "--zq-red": theme.red,
    "--zq-red-text": theme.red,
    "--zq-head": theme.fontHead,
    "--zq-ui": theme.fontUI,
    "--zq-mono": theme.fontMono,
  };
  return { ...properties, color: theme.bone };
}

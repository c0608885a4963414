import type { CSSProperties } from "react";
import { type ZorvTheme, zorvTheme } from "./zorvTheme";

/** The look's custom properties (`goldHi` is --zq-gold-hi) with these values, for everything inside an element. */
export function lookProperties(values: Record<string, string>): CSSProperties {
  const property = (name: string) => `--zq-${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`;
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [property(name), value]));
}

/** Gives everything inside an element another palette; the House's own stands on every page already. */
export function themeColours(theme: ZorvTheme): CSSProperties {
  if (theme === zorvTheme) return {};
  const { fontHead, fontUI, fontMono, ...colours } = theme;
  const others = { bg2: theme.panel2, redText: theme.red, head: fontHead, ui: fontUI, mono: fontMono };
  return { ...lookProperties({ ...colours, ...others }), color: theme.bone };
}

import type { CSSProperties } from "react";
import { PORTAL_FONTS } from "../../ui/palette";
import { lookProperties } from "../../ui/themeColours";

/** The composer's own colours: its lines stand out a little more than the portal's. */
export const COMPOSER_THEME_DEFAULTS = {
  bg: "#0B0A08",
  panel: "#141109",
  panel2: "#181410",
  line: "rgba(201,169,97,0.22)",
  lineSoft: "rgba(201,169,97,0.10)",
  gold: "#C9A961",
  goldHi: "#E8C87A",
  goldDim: "#8A7443",
  bone: "#EDE6D6",
  mut: "#9A9080",
  dim: "#7E7565",
  green: "#5CB57F",
  amber: "#D9A441",
  red: "#C4574A",
} as const;

export const COMPOSER_FONT_DEFAULTS = PORTAL_FONTS;

/** The colours of what waits in a message, and of the camera. */
export const COMPOSER_CHIP_COLOURS = { ink: "#14120e", line: "#3a352a", gold: "#a08c4a", muted: "#8a8578" } as const;

export type ComposerTheme = { readonly [Colour in keyof typeof COMPOSER_THEME_DEFAULTS]: string };
export type ComposerFonts = { readonly [Font in keyof typeof COMPOSER_FONT_DEFAULTS]: string };

export function composerTheme(tokens?: Partial<ComposerTheme>): ComposerTheme {
  return { ...COMPOSER_THEME_DEFAULTS, ...tokens };
}

export function composerFonts(tokens?: Partial<ComposerFonts>): ComposerFonts {
  return { ...COMPOSER_FONT_DEFAULTS, ...tokens };
}

/** Colours and fonts that a host may give to the composer's views. */
export interface ComposerLook {
  theme?: Partial<ComposerTheme>;
  fonts?: Partial<ComposerFonts>;
}

export function composerLook({ theme, fonts }: ComposerLook): CSSProperties {
  return lookProperties({ ...composerTheme(theme), ...composerFonts(fonts) });
}

const { ink, line, gold, muted } = COMPOSER_CHIP_COLOURS;
export const chipLook = lookProperties({ panel: ink, line, gold, mut: muted });

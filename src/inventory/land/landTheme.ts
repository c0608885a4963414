import type { CSSProperties } from "react";
import { PORTAL_THEME } from "../../ui/styles/palette";
import { lookProperties, themeColours } from "../../ui/styles/themeColours";
import { type ZorvTheme, zorvTheme } from "../../ui/styles/zorvTheme";

/** The palette of the views about development land. */
export type LandTheme = ZorvTheme & { readonly bg2: string };

export const LAND_THEME: LandTheme = { ...zorvTheme, bg2: PORTAL_THEME.bg2 };

/** Lays a host's own colours over it, for everything inside an element. */
export function landColours(theme?: Partial<LandTheme>): CSSProperties {
  if (!theme) return {};
  const colours = { ...LAND_THEME, ...theme };
  return { ...themeColours(colours), ...lookProperties({ bg2: colours.bg2 }) };
}

import { HEAD_FONT, MONO_FONT, PORTAL_THEME, UI_FONT } from "./palette";

/** The palette of the views that every portal shares: the colours and the fonts in one record. */
export interface ZorvTheme {
  readonly bg: string;
  readonly panel: string;
  readonly panel2: string;
  readonly line: string;
  readonly lineSoft: string;
  readonly gold: string;
  readonly goldHi: string;
  readonly goldDim: string;
  readonly bone: string;
  readonly mut: string;
  readonly dim: string;
  readonly green: string;
  readonly amber: string;
  readonly red: string;
  readonly fontHead: string;
  readonly fontUI: string;
  readonly fontMono: string;
}

export const zorvTheme: ZorvTheme = {
  ...PORTAL_THEME,
  fontHead: HEAD_FONT,
  fontUI: UI_FONT,
  fontMono: MONO_FONT,
};

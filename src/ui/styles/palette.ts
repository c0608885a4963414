/** The House's colours as values, for views that take a theme, charts and drawings. Style sheets use --zq-… of look.css. */
export const PORTAL_THEME = {
  bg: "#0B0A08",
  bg2: "#0F0D0A",
  panel: "#141109",
  panel2: "#181410",
  line: "rgba(201,169,97,0.16)",
  lineSoft: "rgba(201,169,97,0.08)",
  gold: "#C9A961",
  goldHi: "#E8C87A",
  goldDim: "#8A7443",
  bone: "#EDE6D6",
  mut: "#9A9080",
  dim: "#8A8170",
  green: "#5CB57F",
  amber: "#D9A441",
  red: "#C4574A",
  blue: "#7FA6C4",
} as const;

/** Red for words: the other one is for lines and marks. */
export const RED_TEXT = "#D9705F";

export const HEAD_FONT = "'Cinzel', serif";
export const UI_FONT = "'Inter', system-ui, sans-serif";
export const MONO_FONT = "'JetBrains Mono', monospace";

export const PORTAL_FONTS = { head: HEAD_FONT, ui: UI_FONT, mono: MONO_FONT } as const;

import { API_BASE_URL, GATE_URL } from "../../shell/apiAddresses";

/** The colours and fonts of the views that the other desks' apps load from this code, as values they can hand on. */
export const LIBRARY_THEME = {
  gold: "#C9A961",
  goldDim: "#8A7443",
  bone: "#EDE6D6",
  mut: "#B8AE99",
  dim: "#7A7364",
  line: "#2A2620",
  lineSoft: "#1C1A15",
  bg: "#0B0A08",
  bg2: "#141210",
  green: "#5CB57F",
  amber: "#D9A441",
} as const;

export const LIBRARY_FONTS = {
  head: "'Cinzel', Georgia, serif",
  ui: "system-ui, sans-serif",
  mono: "'JetBrains Mono', monospace",
} as const;

/** What those apps are built with: always for production, from the root of their site, with this build's addresses. */
export const LIBRARY_BUILD_ENV = {
  BASE_URL: "/",
  MODE: "production",
  PROD: true,
  DEV: false,
  SSR: false,
  ZQ_API_BASE_URL: API_BASE_URL,
  ZQ_GATE_URL: GATE_URL,
} as const;

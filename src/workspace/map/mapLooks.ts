/**
 * Turns a map mode into what the live map is drawn with: a base type, colour rules and a tilt.
 * mapLook searches one list of looks, so a new mode needs an entry there as well as its name here.
 */
export type MapMode = "dark" | "satellite" | "hybrid" | "aerial";

export interface ColourRule {
  what: "geometry" | "label text" | "label outline" | "road" | "water" | "point of interest";
  colour: string;
}

/**
 * The order matters: MAP_BACKGROUND in useLiveMap.ts takes the third rule's colour by its
 * position.
 */
export const DARK_MAP_STYLE: readonly ColourRule[] = [
  { what: "geometry", colour: "#1d1a14" },
  { what: "label text", colour: "#8a8578" },
  { what: "label outline", colour: "#14120e" },
  { what: "road", colour: "#2a2620" },
  { what: "water", colour: "#0f1a22" },
  { what: "point of interest", colour: "#211d16" },
];

export interface MapLook {
  mode: MapMode;
  label: string;
  type: "road" | "satellite" | "hybrid";
  colours: readonly ColourRule[];
  /** In degrees. */
  tilt: number;
}

const DARK: MapLook = { mode: "dark", label: "DARK MAP", type: "road", colours: DARK_MAP_STYLE, tilt: 0 };

export const MAP_LOOKS: readonly MapLook[] = [
  DARK,
  { mode: "satellite", label: "SATELLITE", type: "satellite", colours: [], tilt: 0 },
  { mode: "hybrid", label: "HYBRID", type: "hybrid", colours: [], tilt: 0 },
  { mode: "aerial", label: "45° AERIAL", type: "hybrid", colours: [], tilt: 45 },
];

/**
 * A mode without an entry gets the dark look, so callers needn't handle undefined.
 */
export const mapLook = (mode: MapMode): MapLook => MAP_LOOKS.find((look) => look.mode === mode) ?? DARK;

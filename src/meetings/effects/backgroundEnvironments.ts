export type Rgb = readonly [red: number, green: number, blue: number];

/** What a member can have behind them in a call. */
export interface BackgroundEnvironment {
  /** Also the `BackgroundMode` that selects it. */
  id: string;
  label: string;
  shortLabel: string;
  /** None for what is drawn as it is needed, and for a photograph of the member's own. */
  src?: string;
  credit: string;
  license: string;
  sourceUrl: string;
  /** The room's light, of which the person gets a little. */
  tintRgb: Rgb;
  ambientMix: number;
  /** How much of the room's light spills over the person's edge. */
  lightWrap: number;
  /** Top, middle and bottom of what stands in for a missing picture. */
  fallbackStops: readonly [top: string, middle: string, bottom: string];
}

/**
 * "none" or "off", "blur-soft", "blur", an environment's id, "replace" for the dark suite, or "custom" for a photograph
 * of the member's own.
 */
export type BackgroundMode = string;

/** A room whose picture the House has drawn itself (`scripts/drawRooms.ts`). */
const room = (
  id: string,
  about: Pick<BackgroundEnvironment, "label" | "shortLabel" | "tintRgb" | "ambientMix" | "lightWrap" | "fallbackStops">,
) => ({
  id,
  src: `/backgrounds/${id}.webp`,
  credit: "Zorv Qent",
  license: "CC0",
  sourceUrl: "",
  ...about,
});

export const CALL_BACKGROUND_ENVIRONMENTS: readonly BackgroundEnvironment[] = [
  room("penthouse-day", {
    label: "Sunlit Modern Salon",
    shortLabel: "SALON",
    tintRgb: [227, 227, 219],
    ambientMix: 0.07,
    lightWrap: 0.17,
    fallbackStops: ["#DADACD", "#7E7E77", "#43433F"],
  }),
  room("boardroom-warm", {
    label: "Executive Walnut Boardroom",
    shortLabel: "BOARDROOM",
    tintRgb: [227, 210, 196],
    ambientMix: 0.08,
    lightWrap: 0.13,
    fallbackStops: ["#907F71", "#534A41", "#2C2723"],
  }),
  room("library-dusk", {
    label: "Carved Oak Library at Dusk",
    shortLabel: "LIBRARY",
    tintRgb: [227, 186, 157],
    ambientMix: 0.1,
    lightWrap: 0.1,
    fallbackStops: ["#6C4D35", "#3E2C1F", "#211810"],
  }),
  room("minimal-studio", {
    label: "Daylight Gallery Studio",
    shortLabel: "STUDIO",
    tintRgb: [206, 215, 227],
    ambientMix: 0.07,
    lightWrap: 0.16,
    fallbackStops: ["#D9EAFF", "#7D8793", "#43484E"],
  }),
  room("terrace-twilight", {
    label: "City Skyline Lounge",
    shortLabel: "SKYLINE",
    tintRgb: [227, 221, 215],
    ambientMix: 0.08,
    lightWrap: 0.14,
    fallbackStops: ["#AEA69F", "#65605C", "#363331"],
  }),
  {
    id: "backdrop",
    label: "Dark Executive Suite",
    shortLabel: "DARK SUITE",
    credit: "Zorv Qent",
    license: "In-house procedural",
    sourceUrl: "",
    tintRgb: [201, 169, 97],
    ambientMix: 0.06,
    lightWrap: 0.08,
    fallbackStops: ["#14120E", "#0B0A08", "#050403"],
  },
];

/** The member's own photograph; its address comes with the choice. */
export const CUSTOM_BACKGROUND_ENVIRONMENT: BackgroundEnvironment = {
  id: "custom",
  label: "Custom Uploaded Environment",
  shortLabel: "+ PHOTO",
  credit: "Member upload",
  license: "Stays on this device",
  sourceUrl: "",
  tintRgb: [214, 206, 192],
  ambientMix: 0.07,
  lightWrap: 0.12,
  fallbackStops: ["#181612", "#0E0D0A", "#070605"],
};

export const BACKGROUND_ENVIRONMENT_BY_ID: ReadonlyMap<string, BackgroundEnvironment> = new Map(
  CALL_BACKGROUND_ENVIRONMENTS.map((environment) => [environment.id, environment]),
);

/** Those that are offered by their picture. */
export const IMAGE_BACKGROUND_ENVIRONMENTS = CALL_BACKGROUND_ENVIRONMENTS.filter(({ src }) => src);

/** What a mode puts behind the person, if it doesn't leave the camera's own background there. */
export function resolveBackgroundEnvironment(mode: BackgroundMode | undefined): BackgroundEnvironment | undefined {
  if (mode === "custom") return CUSTOM_BACKGROUND_ENVIRONMENT;
  return BACKGROUND_ENVIRONMENT_BY_ID.get(mode === "replace" ? "backdrop" : (mode ?? ""));
}

export const isBackgroundEnvironmentMode = (mode: BackgroundMode | undefined) =>
  resolveBackgroundEnvironment(mode) !== undefined;

export function backgroundCreditLine(mode: BackgroundMode | undefined): string {
  const { credit = "", license = "" } = resolveBackgroundEnvironment(mode) ?? {};
  return credit && license ? `${credit} — ${license}` : credit;
}

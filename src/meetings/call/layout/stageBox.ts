/** A speaker keeps the stage at least this long, and the next one must lead for a moment before taking it. */
export const STAGE_SPEAKER_HOLD_MS = 1800;
export const STAGE_CANDIDATE_MS = 350;

/** Between the small picture and the stage's edges. */
export const PIP_MARGIN_PX = 10;

/** Top or bottom, left or right. */
export type StageCorner = "tl" | "tr" | "bl" | "br";

const within = (low: number, value: number, high: number) => Math.min(high, Math.max(low, value));

/** Where the small picture of a call of two lies on the stage. */
export function pipRect(stageWidth: number, stageHeight: number, isCompact: boolean, corner: StageCorner = "br") {
  const share = isCompact ? within(96, stageWidth * 0.3, 150) : within(160, stageWidth * 0.2, 280);
  const width = Math.round(share);
  const height = Math.round(isCompact && stageHeight > stageWidth ? (width * 4) / 3 : (width * 9) / 16);
  return {
    x: corner.endsWith("l") ? PIP_MARGIN_PX : stageWidth - width - PIP_MARGIN_PX,
    y: corner.startsWith("t") ? PIP_MARGIN_PX : stageHeight - height - PIP_MARGIN_PX,
    width,
    height,
  };
}

/** The corner that the small picture goes to when it is dropped at a place. */
export const pipCornerAt = (x: number, y: number, stageWidth: number, stageHeight: number): StageCorner =>
  `${y < stageHeight / 2 ? "t" : "b"}${x < stageWidth / 2 ? "l" : "r"}`;

interface TileVideo {
  /** It shows a screen in place of a person. */
  screen?: boolean;
  sharing?: boolean;
  videoWidth?: number;
  videoHeight?: number;
  boxWidth?: number;
  boxHeight?: number;
  role?: string;
}

/** Whether a video is shown whole or fills its tile. Of an upright one on a wide stage, a face would be cut. */
export function videoFitMode(tile: TileVideo): "contain" | "cover" {
  const { screen, sharing, videoWidth = 0, videoHeight = 0, boxWidth = 0, boxHeight = 0, role } = tile;
  if (screen || sharing) return "contain";
  const isKnown = videoWidth > 0 && videoHeight > 0 && boxWidth > 0 && boxHeight > 0;
  return role === "stage" && isKnown && videoHeight > videoWidth && boxHeight <= boxWidth ? "contain" : "cover";
}

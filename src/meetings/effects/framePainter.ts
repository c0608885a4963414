import type { BackgroundEnvironment } from "./backgroundEnvironments";

/** The person is looked for in a picture of this width and height, and the mask has the same. */
export const MASK_SIZE = 256;

/** Draws what others see of a member: on the GPU, or on a plain canvas. */
export interface FramePainter {
  /** For whoever looks into how it runs. */
  readonly backend: string;
  /** The camera's picture as it is, but for the dimming. */
  plain(camera: HTMLVideoElement, dim: number): void;
  /** `scale` is below 1 where the device can't keep up. */
  blur(camera: HTMLVideoElement, dim: number, scale: number, radius: number): void;
  /** Without an image, the room's colours stand in for it. */
  replace(
    camera: HTMLVideoElement,
    dim: number,
    scale: number,
    environment: BackgroundEnvironment,
    image: HTMLImageElement | undefined,
  ): void;
  /** Takes where the person is, and the picture in which they were found. `isFirst` when nothing is known from before. */
  takeMask(mask: ImageBitmap | HTMLCanvasElement | HTMLImageElement, input: HTMLCanvasElement, isFirst: boolean): void;
  end(): void;
}

export function makeCanvas(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  return canvas;
}

/** `isRead` when its pixels are read again and again. */
export function contextOf(canvas: HTMLCanvasElement, isRead = false): CanvasRenderingContext2D {
  const context = canvas.getContext("2d", { willReadFrequently: isRead });
  if (!context) throw new Error("This browser has no canvas to draw on");
  return context;
}

export const makeContext = (width: number, height: number, isRead = false) =>
  contextOf(makeCanvas(width, height), isRead);

export const cssRgb = ([red, green, blue]: readonly number[], opacity = 1) =>
  `rgba(${red}, ${green}, ${blue}, ${opacity})`;

/** The colours of a room, where its picture isn't there. */
export function drawProceduralBackdrop(
  { fallbackStops, tintRgb }: BackgroundEnvironment,
  width: number,
  height: number,
): HTMLCanvasElement {
  const context = makeContext(width, height);
  const wall = context.createLinearGradient(0, 0, 0, height);
  for (const [index, place] of [0, 0.55, 1].entries()) wall.addColorStop(place, fallbackStops[index] ?? "");
  const light = context.createRadialGradient(width / 2, 0.4 * height, 0.1 * height, width / 2, 0.4 * height, height);
  light.addColorStop(0, cssRgb(tintRgb, 0.1));
  light.addColorStop(1, cssRgb(tintRgb, 0));
  for (const fill of [wall, light]) {
    context.fillStyle = fill;
    context.fillRect(0, 0, width, height);
  }
  return context.canvas;
}

export type Pair = readonly [x: number, y: number];

/** Which part of a picture fills a frame without stretching: its size and its start, as shares of the picture. */
export interface Crop {
  scale: Pair;
  offset: Pair;
}

export const WHOLE: Crop = { scale: [1, 1], offset: [0, 0] };

export function coverCrop(width: number, height: number, frameWidth: number, frameHeight: number): Crop {
  if (!width || !height) return WHOLE;
  const share = frameWidth / frameHeight / (width / height);
  return share < 1
    ? { scale: [share, 1], offset: [(1 - share) / 2, 0] }
    : { scale: [1, 1 / share], offset: [0, (1 - 1 / share) / 2] };
}

type Picture = HTMLVideoElement | HTMLImageElement;

const sizeOf = (picture: Picture): Pair =>
  picture instanceof HTMLVideoElement
    ? [picture.videoWidth, picture.videoHeight]
    : [picture.naturalWidth, picture.naturalHeight];

export const cropOf = (picture: Picture, frameWidth: number, frameHeight: number) =>
  coverCrop(...sizeOf(picture), frameWidth, frameHeight);

/** Fills a canvas with what the crop leaves of the picture. */
export function drawCropped(context: CanvasRenderingContext2D, picture: Picture, { scale, offset }: Crop): void {
  const [width, height] = sizeOf(picture);
  const { canvas } = context;
  const part = [offset[0] * width, offset[1] * height, scale[0] * width, scale[1] * height] as const;
  context.drawImage(picture, ...part, 0, 0, canvas.width, canvas.height);
}

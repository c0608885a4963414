const SIDE = 8;
/** Some browsers change colours by a few steps of 255, which nobody sees. */
const UNSEEN = 16;

/**
 * Whether a canvas gives back what was drawn on it. Browsers that hide what device they run on may give noise instead, or
 * a blank. During a press they ask the member first, who may allow it: so no answer is kept.
 */
export function canvasReadsTrue(): boolean {
  const canvas = document.createElement("canvas");
  canvas.width = SIDE;
  canvas.height = SIDE;
  try {
    const surface = canvas.getContext("2d", { willReadFrequently: true });
    if (!surface) return false;
    surface.fillStyle = "#fff";
    surface.fillRect(0, 0, SIDE, SIDE);
    surface.fillStyle = "#000";
    surface.fillRect(0, 0, SIDE, SIDE / 2);
    const { data } = surface.getImageData(0, 0, SIDE, SIDE);
    const drawn = (at: number) => (at % 4 === 3 || at >= data.length / 2 ? 255 : 0);
    return data.every((value, at) => Math.abs(value - drawn(at)) <= UNSEEN);
  } catch {
    return false;
  }
}

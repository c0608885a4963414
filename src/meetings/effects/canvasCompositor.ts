/*
 * Draws a camera frame with 2D canvases: either the camera alone, or the person cut out by a mask
 * and laid over a blurred or replaced background. takeMask blends each new mask into a kept one,
 * which blur and replace then use to cut out the person; before the first mask is taken they show
 * the background alone. The working canvases are made once and reused for every frame, so a step
 * that changes a context's filter or blend mode has to put it back, or set it again before the
 * next drawing.
 */
import type { BackgroundEnvironment } from "./backgroundEnvironments";
import { cropOf, drawCropped } from "./coverCrop";
import { contextOf, cssRgb, drawProceduralBackdrop, type FramePainter, MASK_SIZE, makeContext } from "./framePainter";

const MOTION_SIZE = 32;

/** Whether a canvas really blurs: some browsers take the filter and ignore it. */
export function canvasFilterSupported(): boolean {
  try {
    const context = makeContext(8, 8, true);
    if (!("filter" in context)) return false;
    context.fillStyle = "#000";
    context.fillRect(0, 0, 8, 8);
    context.filter = "blur(2px)";
    context.fillStyle = "#fff";
    context.fillRect(2, 2, 4, 4);
    context.filter = "none";
    const redAt = (x: number, y: number) => context.getImageData(x, y, 1, 1).data[0] ?? 0;
    // The white square covers 2 to 6 each way on black. Where the filter is ignored, the corner
    // stays 0 and the middle 255, so the test fails; a real blur lifts the one and lowers the
    // other.
    return redAt(0, 0) > 4 && redAt(4, 4) > 30 && redAt(4, 4) < 250;
  } catch {
    return false;
  }
}

/** How much moves in the picture, from 0 to 1, compared with the last time it was asked. */
function motionMeter() {
  const probe = makeContext(MOTION_SIZE, MOTION_SIZE, true);
  let before: number[] | undefined;
  return (input: HTMLCanvasElement): number => {
    try {
      probe.drawImage(input, 0, 0, MOTION_SIZE, MOTION_SIZE);
      const { data } = probe.getImageData(0, 0, MOTION_SIZE, MOTION_SIZE);
      // Takes the red of every fourth pixel: 32 × 32 × 4 bytes / 16 gives 256 samples.
      const now = Array.from({ length: data.length / 16 }, (_, sample) => data[16 * sample] ?? 0);
      const changed = before?.reduce((sum, value, sample) => sum + Math.abs(value - (now[sample] ?? 0)), 0);
      before = now;
      // An average change of 10 gives 0.25, and 40 or more gives 1; with nothing to compare,
      // everything counts as moved.
      return changed === undefined ? 1 : Math.min(changed / now.length / 40, 1);
    } catch {
      return 0.5;
    }
  };
}

/** Puts a person before another background without a GPU. */
export function createCanvasCompositor(canvas: HTMLCanvasElement, canFilter = canvasFilterSupported()): FramePainter {
  const { width, height } = canvas;
  const output = contextOf(canvas);
  const part = (share: number) =>
    makeContext(Math.max(Math.round(width * share), 2), Math.max(Math.round(height * share), 2));
  const background = part(1 / 2);
  const smaller = [part(1 / 2), part(1 / 4), part(1 / 8)];
  const person = makeContext(width, height);
  const mask = makeContext(MASK_SIZE, MASK_SIZE);
  const motionOf = motionMeter();
  let backdrop: { of: BackgroundEnvironment; picture: HTMLCanvasElement } | undefined;

  const fill = (context: CanvasRenderingContext2D, picture: HTMLCanvasElement) =>
    context.drawImage(picture, 0, 0, context.canvas.width, context.canvas.height);

  function drawCamera(context: CanvasRenderingContext2D, camera: HTMLVideoElement): void {
    drawCropped(context, camera, cropOf(camera, width, height));
  }

  function darken(dim: number): void {
    if (dim <= 0) return;
    output.fillStyle = cssRgb([0, 0, 0], dim);
    output.fillRect(0, 0, width, height);
  }

  function blurBackground(camera: HTMLVideoElement, radius: number): void {
    if (canFilter) {
      background.filter = `blur(${Math.max(4, Math.round(radius / 2))}px)`;
      drawCamera(background, camera);
      background.filter = "none";
      return;
    }
    // Made small and large again, a picture is blurred, too.
    const steps = smaller.slice(0, radius > 16 ? 3 : radius > 9 ? 2 : 1);
    // A radius of 12 takes two steps, to a half and then a quarter of the size, before the result
    // is enlarged into the background.
    let last: HTMLCanvasElement | undefined;
    for (const step of steps) {
      step.imageSmoothingQuality = "low";
      if (last) fill(step, last);
      else drawCamera(step, camera);
      last = step.canvas;
    }
    background.imageSmoothingQuality = "high";
    if (last) fill(background, last);
  }

  function drawPerson(camera: HTMLVideoElement, light?: BackgroundEnvironment): void {
    person.clearRect(0, 0, width, height);
    drawCamera(person, camera);
    // The tint comes before the cut: afterwards it would also colour the emptied area around the
    // person.
    if (light) {
      person.globalCompositeOperation = "soft-light";
      person.fillStyle = cssRgb(light.tintRgb, light.ambientMix * 0.65);
      person.fillRect(0, 0, width, height);
    }
    person.globalCompositeOperation = "destination-in";
    if (canFilter) person.filter = "blur(1.5px)";
    fill(person, mask.canvas);
    if (canFilter) person.filter = "none";
    // Left at destination-in, the next frame would be drawn onto a cleared canvas and vanish.
    person.globalCompositeOperation = "source-over";
  }

  function compose(behind: HTMLCanvasElement, dim: number): void {
    output.clearRect(0, 0, width, height);
    fill(output, behind);
    fill(output, person.canvas);
    darken(dim);
  }

  return {
    backend: "canvas2d",

    plain(camera, dim) {
      output.clearRect(0, 0, width, height);
      drawCamera(output, camera);
      darken(dim);
    },

    blur(camera, dim, _scale, radius) {
      blurBackground(camera, radius);
      drawPerson(camera);
      compose(background.canvas, dim);
    },

    replace(camera, dim, _scale, environment, image) {
      drawPerson(camera, environment);
      if (image) {
        drawCropped(background, image, cropOf(image, width, height));
        compose(background.canvas, dim);
        return;
      }
      // Compared by identity, so the drawn backdrop is kept until another environment object
      // comes.
      if (backdrop?.of !== environment) {
        backdrop = { of: environment, picture: drawProceduralBackdrop(environment, width, height) };
      }
      compose(backdrop.picture, dim);
    },

    takeMask(newMask, input, isFirst) {
      // The more moves, the less of the old mask stays.
      const moved = motionOf(input);
      const share = isFirst ? 1 : Math.min(1, 0.35 + 0.65 * moved);
      if (share === 1) mask.clearRect(0, 0, MASK_SIZE, MASK_SIZE);
      else {
        // Erasing this share and then adding the same share of the new mask gives a weighted mean:
        // where the old alpha was 1 and the new one is 0, a share of 0.35 leaves 0.65.
        mask.globalCompositeOperation = "destination-out";
        mask.fillStyle = cssRgb([0, 0, 0], share);
        mask.fillRect(0, 0, MASK_SIZE, MASK_SIZE);
      }
      mask.globalCompositeOperation = "lighter";
      mask.globalAlpha = share;
      mask.drawImage(newMask, 0, 0, MASK_SIZE, MASK_SIZE);
      mask.globalAlpha = 1;
    },

    end() {},
  };
}

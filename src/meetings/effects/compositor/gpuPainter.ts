import { cropOf, drawCropped, WHOLE } from "../coverCrop";
import { drawProceduralBackdrop, type FramePainter, makeContext } from "../framePainter";
import { createGpuCompositor } from "./gpuCompositor";

const WHITE = [1, 1, 1] as const;

/** Draws a member's picture with the GPU; none where that can't be. */
export function createGpuPainter(canvas: HTMLCanvasElement): FramePainter | undefined {
  const { width, height } = canvas;
  const first = createGpuCompositor(canvas, width, height);
  if (!first) return undefined;
  let gpu = first;
  /** What stands in the scene's texture. */
  let scene: unknown;

  // The GPU is taken from all pages when its driver starts anew, or the device wakes up.
  const onLost = (event: Event) => event.preventDefault();
  const onRestored = () => {
    gpu = createGpuCompositor(canvas, width, height) ?? gpu;
    scene = undefined;
  };
  canvas.addEventListener("webglcontextlost", onLost);
  canvas.addEventListener("webglcontextrestored", onRestored);

  const cropCamera = (camera: HTMLVideoElement) => {
    const crop = cropOf(camera, width, height);
    return { crop, camScale: crop.scale, camOffset: crop.offset, bgScale: WHOLE.scale, bgOffset: WHOLE.offset };
  };

  /** In the output's size, for a member's photograph may be larger than a texture, or lie on its side. */
  function fitted(image: HTMLImageElement): HTMLCanvasElement {
    const context = makeContext(width, height);
    context.imageSmoothingQuality = "high";
    drawCropped(context, image, cropOf(image, width, height));
    return context.canvas;
  }

  return {
    backend: "webgl2",

    plain(camera, dim) {
      gpu.uploadCam(camera);
      gpu.plain(dim, cropOf(camera, width, height));
    },

    blur(camera, dim, scale, radius) {
      const { crop, ...crops } = cropCamera(camera);
      const half = (size: number) => Math.max(16, Math.round((size / 2) * scale));
      gpu.uploadCam(camera);
      const blurred = gpu.blurCam(half(width), half(height), radius, radius > 16 ? 3 : 2, crop);
      gpu.composite(scale, blurred, true, { ...crops, tint: WHITE, ambient: 0, wrap: 0, dim });
    },

    replace(camera, dim, scale, environment, image) {
      const { crop: _crop, ...crops } = cropCamera(camera);
      gpu.uploadCam(camera);
      if (scene !== (image ?? environment)) {
        scene = image ?? environment;
        gpu.uploadScene(image ? fitted(image) : drawProceduralBackdrop(environment, width, height));
      }
      const [red, green, blue] = environment.tintRgb;
      const tint = [red / 255, green / 255, blue / 255] as const;
      const { ambientMix: ambient, lightWrap: wrap } = environment;
      gpu.composite(scale, gpu.sceneTex(), false, { ...crops, tint, ambient, wrap, dim });
    },

    takeMask: (mask, input) => gpu.pushMask(mask, input),

    end() {
      canvas.removeEventListener("webglcontextlost", onLost);
      canvas.removeEventListener("webglcontextrestored", onRestored);
      gpu.destroy();
    },
  };
}

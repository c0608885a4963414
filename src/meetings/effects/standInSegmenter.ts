import type { Results, ResultsListener } from "@mediapipe/selfie_segmentation";
import { makeContext } from "./framePainter";

/** In tests: finds somebody in the left half of every picture, and does as it is told otherwise. */
export function standInSegmenter(orders: { initialize?: () => Promise<void>; send?: () => Promise<void> } = {}) {
  const made: { isClosed: boolean }[] = [];
  class StandIn {
    isClosed = false;
    private tell: ResultsListener = () => {};
    constructor() {
      made.push(this);
    }
    setOptions() {}
    onResults(listener: ResultsListener) {
      this.tell = listener;
    }
    initialize = () => orders.initialize?.() ?? Promise.resolve();
    async send({ image }: { image: HTMLCanvasElement }) {
      await orders.send?.();
      const mask = makeContext(image.width, image.height);
      mask.fillStyle = "#f00";
      mask.fillRect(0, 0, image.width / 2, image.height);
      const results: Results = { image, segmentationMask: await createImageBitmap(mask.canvas) };
      if (!this.isClosed) await this.tell(results);
    }
    async close() {
      this.isClosed = true;
    }
  }
  window.SelfieSegmentation = StandIn as unknown as typeof window.SelfieSegmentation;
  return made;
}

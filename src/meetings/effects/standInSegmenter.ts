/*
 * Puts a predictable fake in place of the segmentation runtime. Each call of the mocked opener
 * makes a new fake and adds it to the returned list, so a test can count how many were opened and
 * see which were closed.
 */
import type { Results, ResultsListener, SelfieSegmentation } from "@mediapipe/selfie_segmentation";
import { vi } from "vitest";
import { makeContext } from "./framePainter";
import { openSegmenter } from "./segmenterRuntime";

/**
 * In tests that mock `segmenterRuntime.ts`: finds somebody in the left half of every picture, and does as it is told
 * otherwise.
 */
export function standInSegmenter(
  orders: { initialize?: () => Promise<void>; send?: () => Promise<void>; findsNobody?: () => boolean } = {},
) {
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
      // In a picture 160 wide, the columns 0 to 79 are filled and the rest stays transparent;
      // without the fill, the whole mask does.
      if (!orders.findsNobody?.()) mask.fillRect(0, 0, image.width / 2, image.height);
      const results: Results = { image, segmentationMask: await createImageBitmap(mask.canvas) };
      // Closing can happen while the bitmap is being made; its result is then dropped.
      if (!this.isClosed) await this.tell(results);
    }
  }
  vi.mocked(openSegmenter).mockImplementation(async () => {
    const standIn = new StandIn();
    const close = () => {
      standIn.isClosed = true;
    };
    return { segmenter: standIn as unknown as SelfieSegmentation, close };
  });
  return made;
}

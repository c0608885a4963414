import type { Results, SelfieSegmentation } from "@mediapipe/selfie_segmentation";

export const SEGMENTATION_FOLDER = "/segmentation/";

export type SegmentedPicture = Results["image"];

export interface OpenSegmenter {
  segmenter: SelfieSegmentation;
  close: () => void;
}

/**
 * Loads the segmentation runtime into a frame of its own. It never lets go of its memory and of its place on the GPU by
 * itself; with the frame, both are gone.
 */
export async function openSegmenter(): Promise<OpenSegmenter> {
  const frame = document.createElement("iframe");
  frame.hidden = true;
  await new Promise((resolve) => {
    frame.onload = resolve;
    document.body.append(frame);
  });
  try {
    const page = frame.contentWindow as Window & { SelfieSegmentation?: typeof SelfieSegmentation };
    // Without a GPU, the runtime would put an alert in the member's way.
    page.alert = (words) => {
      throw new Error(String(words));
    };
    const script = page.document.createElement("script");
    script.src = `${SEGMENTATION_FOLDER}selfie_segmentation.js`;
    await new Promise((resolve) => {
      script.onload = resolve;
      script.onerror = resolve;
      page.document.head.append(script);
    });
    if (!page.SelfieSegmentation) throw new Error("The background segmenter was not found");
    const segmenter = new page.SelfieSegmentation({
      locateFile: (path) => SEGMENTATION_FOLDER + path.split("/").at(-1),
    });
    const close = () => {
      segmenter.close().catch(() => {});
      frame.remove();
    };
    return { segmenter, close };
  } catch (failure) {
    frame.remove();
    throw failure;
  }
}

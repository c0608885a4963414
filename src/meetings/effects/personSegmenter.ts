import type { Results, SelfieSegmentation } from "@mediapipe/selfie_segmentation";

declare global {
  interface Window {
    SelfieSegmentation?: typeof SelfieSegmentation;
  }
}

export type EffectsStatus = "idle" | "loading" | "ready" | "failed";

const FOLDER = "/segmentation/";
const MODEL_INIT_TIMEOUT_MS = 25_000;
const MAX_SEGMENT_REJECTIONS = 3;
const SEGMENT_STALL_MS = 12_000;
const MAX_AUTO_RELOADS = 2;
const RELOAD_AFTER_MS = 4000;
const SEGMENT_RATE_DESKTOP = 30;
const SEGMENT_RATE_MOBILE = 24;

/** Says at once what is wrong with a deployment that lacks the model; the runtime itself would only stay silent. */
async function findModel(file: string, isFirstTry: boolean): Promise<void> {
  const path = FOLDER + file;
  // A failure may be what the browser has kept.
  const reply = await fetch(path, { cache: isFirstTry ? "force-cache" : "no-cache" });
  if (!reply.ok) throw new Error(`background model missing (${reply.status} for ${path})`);
  const start = new TextDecoder().decode((await reply.arrayBuffer()).slice(0, 4));
  if (start === "<!DO" || start === "<htm") throw new Error("background model path served HTML, not the model");
}

/** The runtime needs WebGL, and where there is none it would tell the member so with a browser's alert. */
function checkWebGl(): void {
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("webgl2") ?? canvas.getContext("webgl");
  if (!context) throw new Error("this browser has no WebGL");
  context.getExtension("WEBGL_lose_context")?.loseContext();
}

/** The runtime is a plain script that leaves its one name in the window. */
async function loadRuntime(): Promise<typeof SelfieSegmentation> {
  if (!window.SelfieSegmentation) {
    const script = document.createElement("script");
    script.src = `${FOLDER}selfie_segmentation.js`;
    await new Promise((resolve) => {
      script.onload = resolve;
      script.onerror = resolve;
      document.head.append(script);
    });
    script.remove();
  }
  if (!window.SelfieSegmentation) throw new Error("The background segmenter was not found");
  return window.SelfieSegmentation;
}

function inTime(work: Promise<void>): Promise<void> {
  return new Promise((resolve, reject) => {
    const limit = setTimeout(() => reject(new Error("background model timed out")), MODEL_INIT_TIMEOUT_MS);
    work.then(resolve, reject).finally(() => clearTimeout(limit));
  });
}

function closeQuietly(segmenter: SelfieSegmentation | undefined): void {
  try {
    segmenter?.close().catch(() => {});
  } catch {
    // It has nothing to close yet.
  }
}

function closePicture(picture: Results["image"] | undefined): void {
  if (picture instanceof ImageBitmap) picture.close();
}

interface PersonSegmenterOptions {
  isMobile: boolean;
  /** `isFirst` when nothing was known of the person before. The mask is gone once this returns. */
  onMask: (mask: Results["segmentationMask"], isFirst: boolean) => void;
  onStatus?: (status: EffectsStatus) => void;
  onError?: (error: Error) => void;
}

/** Finds the person in a camera's pictures. Its model is fetched when the first picture asks for it. */
export function createPersonSegmenter({ isMobile, onMask, onStatus, onError }: PersonSegmenterOptions) {
  let status: EffectsStatus = "idle";
  let isEnded = false;
  let segmenter: SelfieSegmentation | undefined;
  let isLoading = false;
  let loads = 0;
  let failedAt = 0;
  let rejections = 0;
  /** When the picture was sent that still has no answer. */
  let askedAt: number | undefined;
  let lastAskedAt = 0;
  let hasMask = false;
  const rate = isMobile ? SEGMENT_RATE_MOBILE : SEGMENT_RATE_DESKTOP;

  function tell(now: EffectsStatus): void {
    if (status === now) return;
    status = now;
    onStatus?.(now);
  }

  function fail(reason: unknown): void {
    if (isEnded) return;
    const failed = segmenter;
    segmenter = undefined;
    closeQuietly(failed);
    failedAt = performance.now();
    askedAt = undefined;
    hasMask = false;
    tell("failed");
    onError?.(reason instanceof Error ? reason : new Error(String(reason || "segmentation failed")));
  }

  async function load(): Promise<void> {
    isLoading = true;
    loads += 1;
    tell("loading");
    let made: SelfieSegmentation | undefined;
    try {
      await findModel(isMobile ? "selfie_segmentation_landscape.tflite" : "selfie_segmentation.tflite", loads === 1);
      checkWebGl();
      const Segmenter = await loadRuntime();
      const next = new Segmenter({ locateFile: (path) => FOLDER + path.split("/").at(-1) });
      made = next;
      next.setOptions({ modelSelection: isMobile ? 1 : 0, selfieMode: false });
      next.onResults((results) => {
        if (segmenter === next && results.segmentationMask) {
          rejections = 0;
          tell("ready");
          onMask(results.segmentationMask, !hasMask);
          hasMask = true;
        }
        // Thirty pictures a second are more than the browser would tidy away by itself.
        closePicture(results.segmentationMask);
        closePicture(results.image);
      });
      await inTime(next.initialize());
      if (isEnded) closeQuietly(next);
      else segmenter = next;
      rejections = 0;
    } catch (failure) {
      closeQuietly(made);
      fail(failure);
    } finally {
      isLoading = false;
    }
  }

  async function ask(asked: SelfieSegmentation, picture: HTMLCanvasElement): Promise<void> {
    try {
      await asked.send({ image: picture });
    } catch (rejection) {
      if (segmenter !== asked) return;
      rejections += 1;
      if (rejections >= MAX_SEGMENT_REJECTIONS) fail(rejection || "segmentation rejected");
    }
    if (segmenter === asked) askedAt = undefined;
  }

  return {
    status: () => status,

    /** To be called with every frame for which the person matters. Answers whether it is known where they are. */
    follow(drawInput: () => HTMLCanvasElement): boolean {
      const now = performance.now();
      if (status === "failed" && (loads > MAX_AUTO_RELOADS || now - failedAt <= RELOAD_AFTER_MS)) return false;
      if (!segmenter && !isLoading) void load();
      if (segmenter && askedAt === undefined && now - lastAskedAt > 1000 / rate) {
        askedAt = now;
        lastAskedAt = now;
        void ask(segmenter, drawInput());
      }
      if (askedAt !== undefined && now - askedAt > SEGMENT_STALL_MS) {
        fail(status === "ready" ? "the background stopped answering" : "no segmented frame arrived");
      }
      return hasMask;
    },

    /** Forgets what went wrong, so that the next frame begins anew. */
    retry(): void {
      loads = 0;
      rejections = 0;
      hasMask = false;
      tell("idle");
    },

    end(): void {
      isEnded = true;
      closeQuietly(segmenter);
      segmenter = undefined;
    },
  };
}

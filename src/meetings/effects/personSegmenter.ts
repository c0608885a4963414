import { type OpenSegmenter, openSegmenter, SEGMENTATION_FOLDER, type SegmentedPicture } from "./segmenterRuntime";

export type EffectsStatus = "idle" | "loading" | "ready" | "failed";

const MODEL_INIT_TIMEOUT_MS = 25_000;
const MAX_SEGMENT_REJECTIONS = 3;
const SEGMENT_STALL_MS = 12_000;
const MAX_AUTO_RELOADS = 2;
const RELOAD_AFTER_MS = 4000;
const SEGMENT_RATE_DESKTOP = 30;
const SEGMENT_RATE_MOBILE = 24;

/** Says at once what is wrong with a deployment that lacks the model; the runtime itself would only stay silent. */
async function findModel(file: string, isFirstTry: boolean): Promise<void> {
  const path = SEGMENTATION_FOLDER + file;
  // A failure may be what the browser has kept.
  const reply = await fetch(path, { cache: isFirstTry ? "force-cache" : "no-cache" });
  if (!reply.ok) throw new Error(`background model missing (${reply.status} for ${path})`);
  const start = new TextDecoder().decode((await reply.arrayBuffer()).slice(0, 4));
  if (start === "<!DO" || start === "<htm") throw new Error("background model path served HTML, not the model");
}

function inTime(work: Promise<void>): Promise<void> {
  return new Promise((resolve, reject) => {
    const limit = setTimeout(() => reject(new Error("background model timed out")), MODEL_INIT_TIMEOUT_MS);
    work.then(resolve, reject).finally(() => clearTimeout(limit));
  });
}

/** Pictures of the runtime are of its own frame, where even a bitmap is of another class. */
function closePicture(picture: SegmentedPicture | undefined): void {
  if (picture && "close" in picture) picture.close();
}

interface PersonSegmenterOptions {
  isMobile: boolean;
  /** `isFirst` when nothing was known of the person before. The mask is gone once this returns. */
  onMask: (mask: SegmentedPicture, isFirst: boolean) => void;
  onStatus?: (status: EffectsStatus) => void;
  onError?: (error: Error) => void;
}

/** Finds the person in a camera's pictures. Its model is fetched when the first picture asks for it. */
export function createPersonSegmenter({ isMobile, onMask, onStatus, onError }: PersonSegmenterOptions) {
  let status: EffectsStatus = "idle";
  let isEnded = false;
  let current: OpenSegmenter | undefined;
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
    current?.close();
    current = undefined;
    failedAt = performance.now();
    askedAt = undefined;
    hasMask = false;
    tell("failed");
    // An error of the runtime's frame is none here.
    const { message = reason || "segmentation failed" } = Object(reason);
    onError?.(reason instanceof Error ? reason : new Error(message));
  }

  async function load(): Promise<void> {
    isLoading = true;
    loads += 1;
    tell("loading");
    let opened: OpenSegmenter | undefined;
    try {
      await findModel(isMobile ? "selfie_segmentation_landscape.tflite" : "selfie_segmentation.tflite", loads === 1);
      const next = await openSegmenter();
      opened = next;
      const { segmenter } = next;
      segmenter.setOptions({ modelSelection: isMobile ? 1 : 0, selfieMode: false });
      segmenter.onResults((results) => {
        if (current === next && results.segmentationMask) {
          rejections = 0;
          tell("ready");
          onMask(results.segmentationMask, !hasMask);
          hasMask = true;
        }
        // Thirty pictures a second are more than the browser would tidy away by itself.
        closePicture(results.segmentationMask);
        closePicture(results.image);
      });
      await inTime(segmenter.initialize());
      if (isEnded) next.close();
      else current = next;
      rejections = 0;
    } catch (failure) {
      opened?.close();
      fail(failure);
    } finally {
      isLoading = false;
    }
  }

  async function ask(asked: OpenSegmenter, picture: HTMLCanvasElement): Promise<void> {
    try {
      await asked.segmenter.send({ image: picture });
    } catch (rejection) {
      if (current !== asked) return;
      rejections += 1;
      if (rejections >= MAX_SEGMENT_REJECTIONS) fail(rejection || "segmentation rejected");
    }
    if (current === asked) askedAt = undefined;
  }

  return {
    status: () => status,

    /** To be called with every frame for which the person matters. Answers whether it is known where they are. */
    follow(drawInput: () => HTMLCanvasElement): boolean {
      const now = performance.now();
      if (status === "failed" && (loads > MAX_AUTO_RELOADS || now - failedAt <= RELOAD_AFTER_MS)) return false;
      if (!current && !isLoading) void load();
      if (current && askedAt === undefined && now - lastAskedAt > 1000 / rate) {
        askedAt = now;
        lastAskedAt = now;
        void ask(current, drawInput());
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
      current?.close();
      current = undefined;
    },
  };
}

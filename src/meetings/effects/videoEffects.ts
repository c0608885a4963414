/*
 * Turns a camera track into a track captured from a canvas. A hidden video plays the camera, and
 * the draw loop reads the configuration, offers the picture to the person segmenter and has a GPU
 * or canvas painter compose the frame. Masks arrive separately through a callback and go to the
 * same painter. Drawing pace and mask quality are watched along the way, and when either falls
 * short a simpler mode is suggested to the caller. Whoever creates the effects has to stop them,
 * which ends the loop and takes the hidden video out of the page.
 */
import { canvasReadsTrue } from "../../shell/canvasReadsTrue";
import { everyFrame } from "../../shell/everyFrame";
import {
  BACKGROUND_ENVIRONMENT_BY_ID,
  type BackgroundEnvironment,
  type BackgroundMode,
  isBackgroundEnvironmentMode,
  resolveBackgroundEnvironment,
} from "./backgroundEnvironments";
import { loadBackgroundImage } from "./backgroundImages";
import { createCanvasCompositor } from "./canvasCompositor";
import { createGpuPainter } from "./compositor/gpuPainter";
import { cropOf, drawCropped } from "./coverCrop";
import { type FramePainter, MASK_SIZE, makeCanvas, makeContext } from "./framePainter";
import { watchMaskQuality } from "./maskQuality";
import { createPersonSegmenter, type EffectsStatus } from "./personSegmenter";
import { countRate, renderPace } from "./renderPace";

const EFFECTS_FRAME_RATE = 30;
const MAX_PROCESS_WIDTH = 1920;
const MAX_PROCESS_HEIGHT = 1080;
/**
 * A dim of 1 is cut to this, so the picture doesn't go out entirely black.
 */
const MAX_DIM = 0.85;
const QUALITY_SIZE = 64;
const BLUR_RADIUS_BY_MODE: ReadonlyMap<BackgroundMode, number> = new Map([
  ["blur-soft", 10],
  ["blur", 24],
]);

export interface VideoEffectsConfig {
  mode: BackgroundMode;
  /** How much darker the whole picture gets, from 0 to 1. */
  dim: number;
  /** The address of the member's own photograph, for the mode "custom". */
  customSrc?: string;
  /** Counts at the start alone. */
  forceCanvas2d?: boolean;
}

export interface VideoEffectsOptions {
  sourceTrack: MediaStreamTrack;
  /** Asked for each frame, so that a change shows at once. */
  getConfig: () => VideoEffectsConfig | undefined;
  onStatus?: (status: EffectsStatus) => void;
  onError?: (error: Error) => void;
  /** The mode can't be kept up. Nothing changes until the caller puts the one that is suggested into the configuration. */
  onQualityFallback?: (mode: BackgroundMode, reason: string) => void;
}

export interface VideoEffectsHandle {
  outputTrack: MediaStreamTrack;
  stop: () => void;
  retry: () => void;
  status: () => EffectsStatus;
}

export interface VideoEffectsMetrics {
  fps: number;
  segFps: number;
  backend: string;
  mode: BackgroundMode;
  hasMask: boolean;
  scale: number;
  uncertainEma: number;
  flickerEma: number;
  lastResultAt: number;
}

/**
 * Three values stand for no effect, the empty one included.
 */
const isEffect = (mode: BackgroundMode) => mode !== "" && mode !== "none" && mode !== "off";

/**
 * Fits the camera's size into the limits, keeping its shape and never enlarging it: 3840 by 2160
 * gets the scale 0.5 and becomes 1920 by 1080, while 1080 by 1920 gets 0.5625 and becomes 608 by
 * 1080. The defaults stand in for a size that isn't given, and the ones after the rounding for a
 * size of 0.
 */
function processSize(track: MediaStreamTrack): [width: number, height: number] {
  const { width = 1280, height = 720 } = track.getSettings();
  const scale = Math.min(1, MAX_PROCESS_WIDTH / width, MAX_PROCESS_HEIGHT / height);
  return [Math.round(width * scale) || 1280, Math.round(height * scale) || 720];
}

/** Plays the camera where nobody sees it; browsers hold back a video that isn't in the page. */
function playHidden(track: MediaStreamTrack): HTMLVideoElement {
  const video = document.createElement("video");
  Object.assign(video, { muted: true, playsInline: true, autoplay: true, srcObject: new MediaStream([track]) });
  video.setAttribute("aria-hidden", "true");
  video.style.cssText = "position:fixed;left:-4px;top:0;width:2px;height:2px;opacity:0;pointer-events:none";
  document.body.append(video);
  // A refused start isn't reported; draw waits until the video has a frame to show.
  video.play().catch(() => {});
  return video;
}

/**
 * Returns the canvas along with its painter, because the stream must be captured from the very
 * canvas that is painted on.
 */
function createPainter(width: number, height: number, withoutGpu: boolean): [HTMLCanvasElement, FramePainter] {
  const canvas = makeCanvas(width, height);
  const painter = withoutGpu ? undefined : createGpuPainter(canvas);
  if (painter) return [canvas, painter];
  // One that was asked for the GPU gives no other context.
  const plain = makeCanvas(width, height);
  return [plain, createCanvasCompositor(plain)];
}

/**
 * Gives a camera's picture with the person before another background, or with the room behind them blurred. Until it is
 * known where the person is, and whenever that fails, the camera's own picture goes out.
 */
export function createVideoEffects(options: VideoEffectsOptions): VideoEffectsHandle {
  const { sourceTrack, getConfig, onStatus, onError, onQualityFallback } = options;
  // Checked before anything is created, so a browser that is turned away has nothing to clean up.
  if (!("captureStream" in HTMLCanvasElement.prototype && canvasReadsTrue()))
    throw new Error("This browser can't send a drawn picture");
  const readConfig = () => getConfig() ?? { mode: "none", dim: 0 };
  const [width, height] = processSize(sourceTrack);
  const [canvas, painter] = createPainter(width, height, readConfig().forceCanvas2d === true);
  const outputTrack = canvas.captureStream(EFFECTS_FRAME_RATE).getVideoTracks()[0] as MediaStreamTrack;

  const camera = playHidden(sourceTrack);
  const input = makeContext(MASK_SIZE, MASK_SIZE, true);
  const probe = makeContext(QUALITY_SIZE, QUALITY_SIZE, true);
  const pace = renderPace();
  const quality = watchMaskQuality();
  const frames = countRate();
  const results = countRate();
  let isRunning = true;
  let drawnAt = 0;
  let lastResultAt = 0;
  let hasMask = false;
  let lastMode: BackgroundMode = "";
  // The mode suggested last, kept so that the same suggestion isn't repeated.
  let lastFallback: BackgroundMode = "";
  let background: { key: string; image?: HTMLImageElement } = { key: "" };

  // Passes a suggestion on once. Both records are cleared before the caller hears of it, so the
  // next judgement doesn't rest on what led to this one. A different mode still gets through:
  // after "blur-soft", a device that stays too slow leads to "none".
  function suggest(mode: BackgroundMode, reason: string): void {
    if (!onQualityFallback || mode === lastFallback) return;
    lastFallback = mode;
    quality.forgetBadResults();
    pace.forgetHopelessSeconds();
    onQualityFallback(mode, reason);
  }

  function readSmall(picture: CanvasImageSource): Uint8ClampedArray {
    // A mask can be transparent in places, and the picture read before it would show through
    // there.
    probe.clearRect(0, 0, QUALITY_SIZE, QUALITY_SIZE);
    probe.drawImage(picture, 0, 0, QUALITY_SIZE, QUALITY_SIZE);
    return probe.getImageData(0, 0, QUALITY_SIZE, QUALITY_SIZE).data;
  }

  const segmenter = createPersonSegmenter({
    isMobile: /Android|iPhone|iPad|iPod|Mobile/i.test(navigator.userAgent),
    onStatus,
    onError,
    onMask(mask, isFirst) {
      lastResultAt = Date.now();
      results.add(performance.now());
      painter.takeMask(mask, input.canvas, isFirst);
      // With the member's own room behind them, an unsure edge hardly shows; a camera that is off shows nobody at all.
      if (!sourceTrack.enabled || !isBackgroundEnvironmentMode(readConfig().mode)) return quality.forgetBadResults();
      const reason = quality.judge(readSmall(mask), readSmall(input.canvas));
      if (reason) suggest("blur-soft", reason);
    },
  });

  function drawInput(): HTMLCanvasElement {
    drawCropped(input, camera, cropOf(camera, width, height));
    return input.canvas;
  }

  /** The picture behind the person, once it is there. */
  function backgroundImage({ mode, customSrc }: VideoEffectsConfig): HTMLImageElement | undefined {
    // The address is part of the key, so another photograph is loaded although the mode stays
    // "custom".
    const key = mode === "custom" ? `custom:${customSrc}` : mode;
    if (background.key !== key) {
      const chosen: typeof background = { key };
      // The key is kept before loading begins, so the frames drawn meanwhile don't load the same
      // picture again. It stays after a failure too, which prevents a new attempt with each frame.
      background = chosen;
      const src = mode === "custom" ? customSrc : resolveBackgroundEnvironment(mode)?.src;
      loadBackgroundImage(src).then(
        (image) => {
          // Written to the object of this choice: a picture that arrives after another was chosen
          // can't replace the newer one.
          chosen.image = image;
        },
        () => {},
      );
    }
    return background.image;
  }

  function drawEffect(config: VideoEffectsConfig, dim: number): void {
    // Asked for before it is known whether there is a mask, so the picture can load while the
    // segmenter gets ready.
    const image = backgroundImage(config);
    hasMask = segmenter.follow(drawInput);
    const radius = BLUR_RADIUS_BY_MODE.get(config.mode);
    if (!hasMask) painter.plain(camera, dim);
    else if (radius !== undefined) painter.blur(camera, dim, pace.scale, radius * pace.scale);
    else {
      // A mode that resolves to no environment takes the one of "backdrop".
      const environment = resolveBackgroundEnvironment(config.mode) ?? BACKGROUND_ENVIRONMENT_BY_ID.get("backdrop");
      painter.replace(camera, dim, pace.scale, environment as BackgroundEnvironment, image);
    }
  }

  function draw(): void {
    const now = performance.now();
    const config = readConfig();
    const { mode } = config;
    if (mode !== lastMode) {
      lastMode = mode;
      // Taking up the suggested mode keeps the memory of it; choosing any other one clears it, so
      // the same suggestion can be made again.
      if (mode !== lastFallback) lastFallback = "";
    }
    // The limit is 33.3 - 1.5 = 31.8 ms. On a screen with 60 frames a second, every second tick
    // comes after about 33.3 ms; without the margin, one at 33.2 would be passed over and the next
    // drawn only after 50.
    if (now - drawnAt < 1000 / EFFECTS_FRAME_RATE - 1.5) return;
    // Leaves drawnAt alone, so the next tick tries again at once.
    if (camera.readyState < HTMLMediaElement.HAVE_CURRENT_DATA || !camera.videoWidth) return;
    drawnAt = now;

    const dim = Math.min(Math.max(config.dim, 0), MAX_DIM);
    if (isEffect(mode)) drawEffect(config, dim);
    else painter.plain(camera, dim);

    pace.frameTook(performance.now() - now);
    if (!frames.add(now)) return;
    // The plain picture, chosen or after a failure, doesn't count as an effect that the device has
    // to keep up with.
    if (pace.secondEnded(frames.rate, isEffect(mode) && segmenter.status() !== "failed")) {
      suggest(isBackgroundEnvironmentMode(mode) ? "blur-soft" : "none", "low device frame rate");
    }
  }

  // Started last, since draw needs the segmenter, the painter and the counters above.
  const endFrames = everyFrame(draw);

  const metrics = (): VideoEffectsMetrics => ({
    fps: frames.rate,
    segFps: results.rate,
    backend: painter.backend,
    mode: readConfig().mode,
    hasMask,
    scale: pace.scale,
    uncertainEma: Number(quality.uncertainEma.toFixed(3)),
    flickerEma: Number(quality.flickerEma.toFixed(4)),
    lastResultAt,
  });

  return {
    outputTrack: Object.assign(outputTrack, { __zqFxMetrics: metrics }),
    status: segmenter.status,

    retry() {
      // After a retry, a suggestion made earlier may be made again.
      lastFallback = "";
      segmenter.retry();
    },

    stop() {
      // Makes a second call harmless.
      if (!isRunning) return;
      isRunning = false;
      // Drawing ends first, so no frame is drawn with a segmenter or painter that has already
      // ended.
      endFrames();
      outputTrack.stop();
      segmenter.end();
      painter.end();
      camera.pause();
      // Lets go of the stream without stopping the source track, which stays the caller's.
      camera.srcObject = null;
      camera.remove();
    },
  };
}

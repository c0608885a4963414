export const RENDER_SCALE_STEPS = [1, 0.75, 0.55] as const;
const SLOW_FRAME_RATE = 18;
const FALLBACK_FRAME_RATE = 14;

/** How many of something came in the last full second. */
export function countRate() {
  let since = performance.now();
  let count = 0;
  let rate = 0;
  return {
    get rate() {
      return rate;
    },
    /** Counts one more; whether a second has just ended with it. */
    add(now: number): boolean {
      count += 1;
      if (now - since <= 1000) return false;
      rate = Math.round((count * 1000) / (now - since));
      since = now;
      count = 0;
      return true;
    },
  };
}

/** Draws coarser where the device can't keep up, and finer again once it can. */
export function renderPace() {
  let step = 0;
  let slowSeconds = 0;
  let hopelessSeconds = 0;
  let frameMs = 16;
  const last = RENDER_SCALE_STEPS.length - 1;

  return {
    get scale() {
      return RENDER_SCALE_STEPS[step] ?? 1;
    },

    frameTook(ms: number): void {
      frameMs = 0.9 * frameMs + 0.1 * ms;
    },

    /** Takes a second's frame rate; whether the effect is too much for the device even at its coarsest. */
    secondEnded(rate: number, hasEffect: boolean): boolean {
      if (rate > 0 && rate < SLOW_FRAME_RATE) {
        slowSeconds += 1;
        if (slowSeconds >= 2 && step < last) {
          step += 1;
          slowSeconds = 0;
        }
      } else {
        slowSeconds = 0;
        if (rate >= 27 && frameMs < 12 && step > 0) step -= 1;
      }
      if (hasEffect && rate > 0 && rate < FALLBACK_FRAME_RATE && step === last) {
        hopelessSeconds += 1;
        return hopelessSeconds >= 3;
      }
      if (rate >= 20) hopelessSeconds = 0;
      return false;
    },

    forgetHopelessSeconds() {
      hopelessSeconds = 0;
    },
  };
}

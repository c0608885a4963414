/** The form in which speech travels to the House: mono, 16-bit little-endian samples in frames of 40 ms. */
export const PCM_TARGET_RATE = 16_000;
export const PCM_FRAME_SAMPLES = 640;
export const PCM_FRAME_BYTES = PCM_FRAME_SAMPLES * 2;

/** The root mean square of a frame's samples, from 0 to 1. */
export function pcm16FrameRms(frame: ArrayBuffer): number {
  const samples = new Int16Array(frame, 0, Math.floor(frame.byteLength / 2));
  if (samples.length === 0) return 0;
  return Math.sqrt(samples.reduce((sum, sample) => sum + (sample / 32768) ** 2, 0) / samples.length);
}

export interface ResamplerSettings {
  inputRate: number;
  targetRate: number;
  frameSamples: number;
  /** Level reports for each second of sound, at most one for so many samples. */
  reportsPerSecond: number;
  shortestReport: number;
  barCount: number;
}

/** The settings for sound at the rate that an audio context names; some name none. */
export function resamplerSettings(rate: number, shortestReport: number): ResamplerSettings {
  return {
    inputRate: rate > 0 ? rate : 48_000,
    targetRate: PCM_TARGET_RATE,
    frameSamples: PCM_FRAME_SAMPLES,
    reportsPerSecond: 15,
    shortestReport,
    barCount: 24,
  };
}

export interface LevelReport {
  /** Of the samples since the last report, which lie between -1 and 1. */
  rms: number;
  /** Heights from 3 to 40, the oldest first. */
  bars: number[];
}

/**
 * Turns blocks of samples into PCM frames and level reports. The audio thread runs a copy made from this function's own
 * text, so it must not use anything from outside itself.
 */
export function pcm16Resampler(
  settings: ResamplerSettings,
  onFrame: (frame: ArrayBuffer) => void,
  onLevels: (report: LevelReport) => void,
) {
  const { inputRate, targetRate, frameSamples, barCount } = settings;
  const ratio = inputRate / targetRate;
  const reportSamples = Math.max(settings.shortestReport, Math.round(inputRate / settings.reportsPerSecond));
  /** Where the next sample is read, from the start of the next block. */
  let position = 0;
  let frame = new DataView(new ArrayBuffer(frameSamples * 2));
  let filled = 0;
  let measured = 0;
  let squares = 0;
  const barSquares = new Float64Array(barCount);
  const barSamples = new Uint32Array(barCount);

  const report = () => {
    const rms = Math.sqrt(squares / measured);
    const bars = Array.from(barSquares, (sum, bar) => {
      const count = barSamples[bar];
      const level = count ? Math.sqrt(sum / count) : rms;
      return Math.min(40, Math.max(3, Math.round(Math.min(1, level * 5.5) ** 0.65 * 40)));
    });
    measured = 0;
    squares = 0;
    barSquares.fill(0);
    barSamples.fill(0);
    onLevels({ rms, bars });
  };

  const measure = (block: Float32Array) => {
    for (let at = 0; at < block.length; at += 1) {
      const square = (block[at] ?? 0) ** 2;
      const bar = Math.min(barCount - 1, Math.floor(((measured + at) / reportSamples) * barCount));
      squares += square;
      barSquares[bar] = (barSquares[bar] ?? 0) + square;
      barSamples[bar] = (barSamples[bar] ?? 0) + 1;
    }
    measured += block.length;
    if (measured >= reportSamples) report();
  };

  return {
    take(block: Float32Array): void {
      measure(block);
      for (; position < block.length; position += ratio) {
        const left = Math.floor(position);
        const from = block[left] ?? 0;
        const to = block[left + 1] ?? from;
        const sample = Math.min(1, Math.max(-1, from + (to - from) * (position - left)));
        frame.setInt16(filled * 2, Math.round(sample * (sample < 0 ? 32768 : 32767)), true);
        filled += 1;
        if (filled < frameSamples) continue;
        const { buffer } = frame;
        frame = new DataView(new ArrayBuffer(frameSamples * 2));
        filled = 0;
        onFrame(buffer);
      }
      position -= block.length;
    },

    /** Hands over the frame that isn't full yet. */
    flushTail(): void {
      const tail = frame.buffer.slice(0, filled * 2);
      filled = 0;
      if (tail.byteLength > 0) onFrame(tail);
    },
  };
}

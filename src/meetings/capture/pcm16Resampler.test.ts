/*
 * Feeds generated sound to the resampler in blocks and checks the samples, frames and level
 * reports that come out. The shared helper also flushes the tail, so a test sees the last samples
 * even if they fill no frame. The last test stands apart and reads the header of a sound file.
 */
import { expect, test } from "vitest";
import { type LevelReport, pcm16Resampler, resamplerSettings } from "./pcm16Resampler";
import { encodePcm16ChunksToWavBlob } from "./wavFile";

/** What comes of samples that arrive in blocks of one size. */
function resample(rate: number, samples: Float32Array, blockSize = 128) {
  const frames: Int16Array[] = [];
  const reports: LevelReport[] = [];
  const resampler = pcm16Resampler(
    resamplerSettings(rate, 128),
    (frame) => frames.push(new Int16Array(frame)),
    (report) => reports.push(report),
  );
  for (let at = 0; at < samples.length; at += blockSize) resampler.take(samples.subarray(at, at + blockSize));
  // Counted before the flush, or a tail would pass for a full frame.
  const full = frames.length;
  resampler.flushTail();
  return { frames, full, reports, sound: frames.flatMap((frame) => [...frame]) };
}

const tone = (rate: number, hertz: number, seconds: number) =>
  Float32Array.from({ length: rate * seconds }, (_, at) => 0.5 * Math.sin((2 * Math.PI * hertz * at) / rate));

// Samples beyond 1 or -1 are clamped, and each sign has its own scale: 0.5 * 32767 is 16383.5 and
// rounds to 16384, while -0.5 * 32768 is exactly -16384.
test.each([
  [1, 32767],
  [-1, -32768],
  [7, 32767],
  [-7, -32768],
  [0.5, 16384],
  [-0.5, -16384],
  [0, 0],
])("a sample of %s becomes %s", (sample, expected) => {
  expect(resample(16_000, new Float32Array(640).fill(sample)).sound).toEqual(Array(640).fill(expected));
});

test.each([48_000, 44_100, 16_000, 8000])("a second at %s Hz becomes 25 frames of the same tone", (rate) => {
  const { full, sound } = resample(rate, tone(rate, 440, 1));
  expect(full).toBe(25);
  const wanted = tone(16_000, 440, 1);
  // At 8000 Hz the tone moves by up to 0.17 between input samples, so a value held for half a step
  // at a block's end is off by up to 0.09.
  const farthest = Math.max(
    ...sound.slice(0, 16_000).map((sample, at) => Math.abs(sample / 32768 - (wanted[at] ?? 0))),
  );
  // Between two blocks nothing is interpolated.
  expect(farthest).toBeLessThan(0.1);
});

test("levels are told fifteen times a second, with the bars in the order of the sound", () => {
  // A report covers 48000 / 15 = 3200 samples, so sound that starts at sample 1600 fills the last
  // 12 of the 24 bars.
  const half = new Float32Array(3200).fill(0.5, 1600);
  const { reports } = resample(48_000, Float32Array.from([...half, ...new Float32Array(48_000 - 3200)]));
  expect(reports).toHaveLength(15);
  const [first, second] = reports;
  expect(first?.rms).toBeCloseTo(Math.sqrt(0.125));
  expect(first?.bars).toEqual([...Array(12).fill(3), ...Array(12).fill(40)]);
  expect(second).toEqual({ rms: 0, bars: Array(24).fill(3) });
});

test("frames are wrapped into a sound file that says how long it is", async () => {
  const file = encodePcm16ChunksToWavBlob([new ArrayBuffer(1280), new Uint8Array(new ArrayBuffer(640)).fill(7)]);
  const header = new DataView(await file.arrayBuffer());
  expect(file.type).toBe("audio/wav");
  expect(file.size).toBe(1964);
  expect([4, 24, 28, 40].map((at) => header.getUint32(at, true))).toEqual([1956, 16_000, 32_000, 1920]);
  expect(header.getUint8(1963)).toBe(7);
});

import { readFileSync } from "node:fs";
import { resolve } from "node:path";

/**
 * What the House can say, each kept as sound: espeak-ng's "en-gb" voice with 160 words a minute, as µ-law bytes at
 * 8000 Hz.
 */
export const sentences = {
  greeting: "Good day. What can the House find for you?",
  home: "I have recorded that for the real estate desk. It looks for homes that fit, and shows them to you.",
  sale: "With pleasure. Write to me what you would like to sell, and I draft it for you to confirm.",
  thanks: "With pleasure. The House is here when you need it.",
  other: "I have heard you. Tell me what home you are looking for, or write to me for everything else.",
};
export type Sentence = keyof typeof sentences;

/** Samples for each one that is kept: pages play 24000 Hz. */
const FINER = 3;

function readSample(byte: number): number {
  const bits = ~byte & 0xff;
  const size = (((bits & 0x0f) << 3) + 0x84) << ((bits & 0x70) >> 4);
  return bits & 0x80 ? 0x84 - size : size - 0x84;
}

/** A sentence as pages play it: mono 16-bit samples at 24000 Hz. */
export function speechOf(sentence: Sentence): Buffer {
  const kept = readFileSync(resolve(import.meta.dirname, `liveVoiceSounds/${sentence}.ulaw`));
  const speech = Buffer.alloc(kept.length * FINER * 2);
  let last = 0;
  for (const [at, byte] of kept.entries()) {
    const next = readSample(byte);
    for (let step = 1; step <= FINER; step += 1) {
      speech.writeInt16LE(Math.round(last + ((next - last) * step) / FINER), (at * FINER + step - 1) * 2);
    }
    last = next;
  }
  return speech;
}

/** How long speech lasts, in milliseconds. */
export const lengthOf = (speech: Buffer) => speech.length / 2 / 24;

/*
 * Makes hummed WAV recordings on demand, so that a voice note is kept only as a file id holding
 * its length.
 */
import { chance } from "../chance";
import type { Content } from "../vault/pictures";

const RATE = 8000;

/** Stands for a recording of so many seconds, which is made when somebody listens. */
export const voiceNoteFile = (seconds: number) => `voice ${seconds}`;

/** Somebody hums in syllables: a mono recording of 8 bits. */
function hum(seconds: number): Buffer {
  // The seed depends on the length alone.
  const random = chance(`voice ${seconds}`);
  // In unsigned 8-bit sound 128 is silence, so gaps need no writing.
  const samples = Buffer.alloc(seconds * RATE, 128);
  for (let from = 0; from < samples.length; ) {
    const length = Math.round(RATE * (0.12 + random() * 0.2));
    const pitch = 110 + random() * 70;
    for (let at = 0; at < length && from + at < samples.length; at += 1) {
      const angle = (2 * Math.PI * pitch * at) / RATE;
      // Swells from 0 to 40 and back, so syllables start and end softly. With the overtone the
      // swing stays under 60, well inside a byte.
      const loudness = Math.sin((Math.PI * at) / length) * 40;
      samples[from + at] = 128 + Math.round(loudness * (Math.sin(angle) + 0.5 * Math.sin(2 * angle)));
    }
    from += length + Math.round(RATE * random() * 0.1);
  }
  const head = Buffer.alloc(44);
  head.write("RIFF", 0);
  // Two seconds are 16,000 samples, giving 16,036 here.
  head.writeUInt32LE(36 + samples.length, 4);
  head.write("WAVEfmt ", 8);
  head.writeUInt32LE(16, 16);
  head.writeUInt16LE(1, 20);
  head.writeUInt16LE(1, 22);
  head.writeUInt32LE(RATE, 24);
  head.writeUInt32LE(RATE, 28);
  head.writeUInt16LE(1, 32);
  head.writeUInt16LE(8, 34);
  head.write("data", 36);
  head.writeUInt32LE(samples.length, 40);
  return Buffer.concat([head, samples]);
}

export function recordedNote(fileId: string): Content | undefined {
  // Takes whole seconds only; other ids yield undefined.
  const seconds = /^voice (\d+)$/.exec(fileId)?.[1];
  return seconds ? { bytes: hum(Number(seconds)), mime: "audio/wav" } : undefined;
}

/*
 * Puts a 44-byte header before the chunks, which are joined in the given order without conversion:
 * they must already hold 16-bit mono samples at the given rate.
 */
import { PCM_TARGET_RATE } from "./pcm16Resampler";

const HEADER_BYTES = 44;

/** Wraps PCM frames into a sound file. */
export function encodePcm16ChunksToWavBlob(
  chunks: readonly (ArrayBuffer | ArrayBufferView<ArrayBuffer>)[],
  sampleRate = PCM_TARGET_RATE,
): Blob {
  const dataBytes = chunks.reduce((bytes, chunk) => bytes + chunk.byteLength, 0);
  const header = new DataView(new ArrayBuffer(HEADER_BYTES));
  const text = (at: number, letters: string) => {
    for (let index = 0; index < letters.length; index += 1) header.setUint8(at + index, letters.charCodeAt(index));
  };
  text(0, "RIFF");
  // Counts only what follows this field, so not the first 8 bytes: 1920 bytes of sound give 1956.
  header.setUint32(4, HEADER_BYTES - 8 + dataBytes, true);
  text(8, "WAVEfmt ");
  header.setUint32(16, 16, true);
  // PCM, one channel.
  header.setUint16(20, 1, true);
  header.setUint16(22, 1, true);
  header.setUint32(24, sampleRate, true);
  // Bytes for each second, at two bytes a sample.
  header.setUint32(28, sampleRate * 2, true);
  header.setUint16(32, 2, true);
  header.setUint16(34, 16, true);
  text(36, "data");
  header.setUint32(40, dataBytes, true);
  return new Blob([header, ...chunks], { type: "audio/wav" });
}

/*
 * Records two seconds of looped noise from an audio graph in place of a microphone, then decodes
 * the file to check its length, loudness and size.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { recordSpeech } from "./compressedRecording";

test("a minute of speech gets through a slow line in a few seconds, and can still be heard", async () => {
  // Without a press a page makes no sound.
  await userEvent.click(document.body);
  const context = new AudioContext();
  const noise = context.createBuffer(1, context.sampleRate, context.sampleRate);
  // Values spread between -0.5 and 0.5, so many lie well above the 0.1 looked for below.
  noise.copyToChannel(
    Float32Array.from({ length: noise.length }, () => Math.random() - 0.5),
    0,
  );
  const speaker = new AudioBufferSourceNode(context, { buffer: noise, loop: true });
  const microphone = context.createMediaStreamDestination();
  speaker.connect(microphone);
  speaker.start();

  const recording = recordSpeech(microphone.stream);
  await new Promise((resolve) => setTimeout(resolve, 2000));
  const file = await recording.finish();
  const heard = await context.decodeAudioData(await file.arrayBuffer());
  await context.close();
  expect(heard.duration).toBeGreaterThan(1.5);
  expect(heard.getChannelData(0).some((sample) => Math.abs(sample) > 0.1)).toBe(true);
  // Scaled to a minute: 24,000 bits a second make 180,000 bytes and 32,000 make 240,000, which
  // leaves room for the container.
  expect((60 * file.size) / heard.duration).toBeLessThan(300_000);
});

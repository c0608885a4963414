import { CaptureFailure } from "../capture/pcm16Capture";

const DENIED =
  "Microphone permission was denied. Enable microphone access in your browser or system settings to dictate.";
const UNAVAILABLE = "Microphone access is unavailable. Check your audio input settings and try again.";

/** What to tell a member whose microphone could not be had. */
export const microphoneRefusal = (failure: unknown): string =>
  failure instanceof CaptureFailure && failure.code === "mic_denied" ? DENIED : UNAVAILABLE;

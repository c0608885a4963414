/*
 * Decides whether a recogniser that has ended is begun again, after what delay and with what
 * message. Fatal errors stop it, lost connections are retried ever more slowly up to a limit, and
 * any other end, with or without an error, restarts it quickly.
 */
import { FATAL_RECOGNITION_ERRORS, MAX_TRANSCRIPT_NETWORK_ERRORS } from "./transcriptionLimits";

const MESSAGES: Readonly<Record<string, string>> = {
  "not-allowed": "Transcription needs microphone permission for this site.",
  "service-not-allowed": "Transcription needs microphone permission for this site.",
  "audio-capture": "No microphone is available for transcription.",
  "language-not-supported": "That spoken language isn't supported for live transcription.",
};

export const transcriptionErrorMessage = (code: string) => MESSAGES[code] ?? "Transcription stopped.";

/** What to do when the browser's recogniser has ended: it does so by itself after every silence. */
export function transcriptionRestartPolicy(
  lastError: string | undefined,
  networkErrors = 0,
): { action: "stop" | "restart"; delay: number; message: string } {
  if (lastError && FATAL_RECOGNITION_ERRORS.includes(lastError)) {
    return { action: "stop", delay: 0, message: transcriptionErrorMessage(lastError) };
  }
  if (lastError !== "network") return { action: "restart", delay: 250, message: "" };
  // Counts 0 to 5 still restart, so the seventh lost connection in a row is the one that stops it.
  if (networkErrors >= MAX_TRANSCRIPT_NETWORK_ERRORS) {
    const message = "Transcription lost its connection — tap TRANSCRIBE to resume.";
    return { action: "stop", delay: 0, message };
  }
  // The delay doubles from 500 to 1000, 2000 and 4000 ms, then stays at 8000: a count of 5 would
  // give 16,000.
  return { action: "restart", delay: Math.min(500 * 2 ** networkErrors, 8000), message: "Transcription reconnecting…" };
}

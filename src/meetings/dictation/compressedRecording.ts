import { isDesktopShell } from "../../shell/desktopShell";
import { checkIsIOS } from "../../shell/deviceTests";

export interface SpeechRecording {
  /** Ends it, unless it has ended with its microphone, and gives the file. */
  finish(): Promise<Blob>;
  stop(): void;
}

/** Records speech as a small file: up to a minute of it has to travel in a few seconds. */
export function recordSpeech(stream: MediaStream): SpeechRecording {
  const types =
    checkIsIOS() || isDesktopShell()
      ? ["audio/mp4", "audio/aac", "audio/webm"]
      : ["audio/webm;codecs=opus", "audio/webm", "audio/mp4"];
  const mimeType = types.find((type) => MediaRecorder.isTypeSupported(type));
  const recorder = new MediaRecorder(stream, {
    mimeType,
    // Enough to understand words by. Apple's encoder for MP4 refuses less than 32.
    audioBitsPerSecond: mimeType?.startsWith("audio/webm") ? 24_000 : 32_000,
  });
  const pieces: Blob[] = [];
  const ended = new Promise((resolve) => recorder.addEventListener("stop", resolve));
  recorder.addEventListener("dataavailable", ({ data }) => pieces.push(data));
  recorder.start(200);

  const stop = () => {
    if (recorder.state !== "inactive") recorder.stop();
  };
  return {
    stop,
    finish: async () => {
      stop();
      await ended;
      return new Blob(pieces, { type: (recorder.mimeType || types[0])?.replace(/;.*/, "") });
    },
  };
}

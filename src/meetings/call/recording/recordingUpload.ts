/** How a call is recorded: one picture of all its videos, encoded at these rates. */
export const RECORDING_CANVAS_WIDTH = 1280;
export const RECORDING_CANVAS_HEIGHT = 720;
export const RECORDER_VIDEO_BITRATE = 1_200_000;
export const RECORDER_AUDIO_BITRATE = 96_000;

/** What was recorded goes to the House whenever this much has come together. */
export const RECORDING_PART_BYTES = 6 * 1024 * 1024;

/** One id names all parts of a recording. */
export function newRecordingUploadId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(12));
  return `rec-${Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("")}`;
}

export const recordingPartFileName = (index: number) => `part-${String(index).padStart(5, "0")}.webm`;

export const recordingProgressText = (saved: number) => `● Recording — ${saved} part${saved === 1 ? "" : "s"} saved`;

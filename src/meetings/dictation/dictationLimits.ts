/** How long dictation waits and how much it keeps. */

export const DICTATION_PING_MS = 25_000;
export const DICTATION_WARMUP_GAP_MS = 15_000;
export const DICTATION_IDLE_CLOSE_MS = 180_000;
export const DICTATION_HIDDEN_IDLE_CLOSE_MS = 30_000;
/** The House ends a socket soon after this; one that rests is replaced earlier than one that is about to be used. */
export const DICTATION_IDLE_ROTATE_MS = 210_000;
export const DICTATION_START_ROTATE_MS = 220_000;
export const DICTATION_RECONNECT_BACKOFF_MS = [500, 1000, 2000, 5000, 15_000] as const;

/** Speech held for a socket that isn't ready yet: four seconds. */
export const DICTATION_PENDING_PCM_MAX_BYTES = 16_000 * 2 * 4;
/** With more than this waiting to be sent, the line is too slow for live speech. */
export const DICTATION_WS_BUFFERED_MAX_BYTES = 512 * 1024;
/** Speech kept on the device in case the socket gives up: a minute. */
export const DICTATION_LOCAL_PCM_MAX_BYTES = 16_000 * 2 * 60;

export const DICTATION_LONGEST_MS = 60_000;
/** How long the next words may take after the member has stopped. */
export const DICTATION_FINAL_WAIT_MS = 3800;
/** A microphone that never gets louder than this is muted. */
export const SILENT_RMS = 0.004;
/** No recording with a word in it is smaller, in bytes. */
export const SMALLEST_RECORDING = 100;

/** What the devices in a call tell each other: whether they transcribe, and what is written in the call's chat. */
export const TRANSCRIBE_DATA_KIND = "transcribe";
export const CHAT_DATA_KIND = "chat";

/** While transcription runs, it is announced again for whoever has joined since. */
export const TRANSCRIBE_ANNOUNCE_MS = 15_000;

/** Errors of the browser's recogniser after which it is no use to begin again. */
export const FATAL_RECOGNITION_ERRORS: readonly string[] = [
  "not-allowed",
  "service-not-allowed",
  "audio-capture",
  "language-not-supported",
];

/** A recogniser without a result for this long has stalled, and is begun anew. */
export const TRANSCRIPT_STALL_MS = 45_000;
/** It is also begun anew after so many lost connections in a row. */
export const MAX_TRANSCRIPT_NETWORK_ERRORS = 6;

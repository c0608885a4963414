/** How the call's sentences about a failed screen share begin. */
const SCREEN_SHARE_FAILURE_PREFIXES = [
  "Screen sharing is blocked",
  "Screen sharing isn't available",
  "The screen could not be captured",
  "Screen share could not start",
];

/** Whether a status says that sharing the screen failed: the next attempt takes it away, and leaves any other. */
export const isScreenShareErrorText = (status: unknown): boolean =>
  typeof status === "string" && SCREEN_SHARE_FAILURE_PREFIXES.some((beginning) => status.startsWith(beginning));
